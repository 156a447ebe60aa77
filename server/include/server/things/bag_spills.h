// The bags of the dead: the director empties them, and what was inside falls around the place, nearest first.
#pragma once

#include <cstddef>
#include <deque>
#include <string>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/feature.h"

class AreaServer;

class BagSpills final : public Feature {
public:
    static constexpr std::size_t FALL_IN_A_TICK = 20;  // everybody hears of each

    explicit BagSpills(AreaServer& area);

    void ask(const ComplexItem& body, const std::string& death);
    void fall();

    struct Falling {
        Cell from, to;
        int kw;
    };
    const std::deque<Falling>& falling() const { return _falling; }

    bool keeps_awake() const override { return !_falling.empty(); }

private:
    void _spill(const Value& payload);

    AreaServer& _area;
    std::unordered_map<std::string, Cell> _places;  // by death, while the director is asked
    std::deque<Falling> _falling;
};
