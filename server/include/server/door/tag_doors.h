// Doors out of the game of tag: a player must say yes before one lets them through.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;
struct Peer;

class TagDoors {
public:
    static constexpr std::int64_t OK_MS = 30'000;

    explicit TagDoors(AreaServer& area);

    bool may_leave(const AccountId& account, const Cell& door) const;

private:
    struct Permission {
        Cell door;
        std::int64_t until_unix_ms;
    };
    void _handle_tag_portal_ok(Peer& peer, const Value& payload);

    AreaServer& _area;
    std::unordered_map<AccountId, Permission> _permissions;
};
