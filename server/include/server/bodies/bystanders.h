// Who stands where, for all that looks for bodies around a cell: spells, blows, towers and creatures.
#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;

class Bystanders {
public:
    explicit Bystanders(AreaServer& area) : _area(area) {}

    // Creatures and players within so many cells, in order of arrival.
    std::vector<ComplexItem*> around(const Cell& centre, int radius);
    void look_again() { _is_seen = false; }  // they may have moved

private:
    struct Place {
        std::size_t order = 0;
        ComplexItem* body = nullptr;
    };
    void _look();

    AreaServer& _area;
    bool _is_seen = false;
    std::int64_t _comings = -1;  // when it last looked
    std::unordered_map<Cell, std::vector<Place>> _squares;
};
