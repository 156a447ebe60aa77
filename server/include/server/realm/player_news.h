// What the director tells of players and to them, through the area: looks and names, the bag, spells, unlocks, quests.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;

class PlayerNews {
public:
    explicit PlayerNews(AreaServer& area);

    // After every step on foot: whoever wades out of mud has some of it in the bag.
    void leave_mud(const ComplexItem& body, const Cell& from);

private:
    void _hide_portals(const Value& payload);
    void _relay_inventory(const Value& payload);
    void _relay_spell(const Value& payload);
    void _relay_unlock(const Value& payload);
    void _relay_quest(const Value& payload);
    void _put_back(const Value& payload);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    std::unordered_map<AccountId, std::int64_t> _mud_granted_ms;
};
