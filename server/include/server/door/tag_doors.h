// Doors out of the game of tag: who is it stays, and the others must say yes first.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;
struct Peer;

class TagDoors {
public:
    static constexpr std::int64_t OK_MS = 30'000;

    explicit TagDoors(AreaServer& area);

    bool may_leave(const AccountId& account, const Cell& door) const;  // has said yes
    // Whether the door under it stays shut: then it stands where it came from, and its player hears why.
    bool turns_back(ComplexItem& body, const Cell& from);

private:
    struct Permission {
        Cell door;
        std::int64_t until_unix_ms;
    };
    void _handle_tag_portal_ok(Peer& peer, const Value& payload);

    AreaServer& _area;
    std::unordered_map<AccountId, Permission> _permissions;
};
