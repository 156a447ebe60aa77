// The bags of the dead: the director empties them, and what was inside falls around the place, nearest first. It stays
// theirs until somebody picks it up: what finds no room, or can't stay, goes back into the bag.
#pragma once

#include <cstddef>
#include <deque>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "rules/things/pickup_rules.h"
#include "rules/world/cell.h"
#include "server/feature.h"

class AreaServer;
struct GroundItem;

class BagSpills final : public Feature {
public:
    static constexpr std::size_t FALL_IN_A_TICK = 20;  // everybody hears of each

    explicit BagSpills(AreaServer& area);

    void ask(const ComplexItem& body, const std::string& death);
    void fall();
    void give_back(const std::vector<GroundItem>& cleared);  // what of it fell out of bags

    struct Falling {
        Cell from, to;
        int kw;
        AccountId of;
    };
    const std::deque<Falling>& falling() const { return _falling; }

    bool keeps_awake() const override { return !_falling.empty(); }

private:
    struct Fallen {
        AccountId who;
        Cell at;
    };
    void _spill(const Value& payload);
    void _give_back(const AccountId& whose, const EntityId& told, const std::vector<PickupRules::Group>& elements);

    AreaServer& _area;
    std::unordered_map<std::string, Fallen> _deaths;  // while the director is asked
    std::deque<Falling> _falling;
};
