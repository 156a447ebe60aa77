// Creatures that range over several areas: the realm keeps them, and each area has those that are there. They stay on
// the ground that their door opens onto, and now and then go through it.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/value.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "server/feature.h"

class AreaServer;

class Herd final : public Feature {
public:
    explicit Herd(AreaServer& area);

    void hydrate(const Value& saved);
    const std::string& own_slug() const;

    // Where one of the herd leaves for another area in its range; nothing for all others.
    std::optional<Cell> door_of(const ComplexItem& creature) const;
    bool cross(const ComplexItem& creature, const Cell& door);  // false: it stays

    std::vector<Cell> doors(int layer) const;
    // Kept until the ground changes.
    const CellSet& ground_of(const Cell& door);
    const CellSet& water_side(int layer, int cells);
    void forget_ground();

    void registered_again() override;

private:
    enum class Through : bool { NOTHING, A_DOOR };
    void _arrive(const Value& row, Through through);
    std::optional<Cell> _range_door(std::string_view kind, const Cell& near) const;
    std::optional<Cell> _place_for(const Value& row, const Cell& at, const std::optional<Cell>& door, Through through,
                                   const Occupancy& occupied);

    AreaServer& _area;
    std::map<std::string, std::string, std::less<>> _slugs;  // by area
    std::vector<Value> _crossings;                           // of which the realm may not have heard
    std::unordered_map<Cell, CellSet> _grounds;              // by door
    std::map<std::pair<int, int>, CellSet> _water_sides;     // by layer and distance
};
