// Where there is room for what spells make, as the area stands right now.
#pragma once

#include <optional>
#include <string_view>

#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "rules/world/spot.h"
#include "server/spells/refusal.h"

class AreaServer;

class MakingRoom {
public:
    MakingRoom(AreaServer& area, int layer);

    bool may_stand(const Cell& cell) const;
    // Nothing when there is no such water that near, or something is in all of it.
    std::optional<Cell> water_near(std::string_view on, const Cell& from, int reach) const;
    // For the whole thing, at that cell or right around it.
    std::optional<Cell> near(std::string_view spell, std::string_view kind, const Cell& from) const;
    // Whether it would shut a door, or part the ground, where nobody takes it away again.
    bool would_shut_a_way(std::string_view kind, const Cell& at) const;

    // Why there is none.
    static Refusal refusal(std::string_view spell);

private:
    const AreaServer& _area;
    Occupancy _taken;
    SpotSet _lying;  // flat things: they take no room on land
};
