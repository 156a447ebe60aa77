// Roosting fliers: they sit beside their roost, fly a circuit out over the area, and lose a few feathers on the way.
#pragma once

#include <optional>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/creatures/roam_rules.h"

namespace RoostRules {

struct Span {
    int low = 0, high = 0;
    int roll(Random& random) const { return static_cast<int>(random.whole(low, high)); }
};

struct Feathers {
    int kw = 0;
    Span per_trip{2, 3};
    Span first_within{1, 3};  // steps
    int max = 1;              // on one cell
};

// From the `roost` block of how a kind roams.
struct Roost {
    double sit_low_sec = 20, sit_high_sec = 40;
    Span legs{6, 12};  // of a circuit
    std::optional<Feathers> feathers;

    static std::optional<Roost> read(const Value& roams);
};

using Route = std::vector<Cell>;

// In any direction, bending gently, and home again after half of the legs.
Route roost_trip(const AreaGrid& grid, const Cell& from, const Cell& home, const RoamRules::Ways& hops, int legs,
                 Random& random);
int trip_length(const Cell& from, const Route& route, const Cell& home);

// After which steps the feathers fall, in order.
std::vector<int> trip_feathers(const Feathers& feathers, int steps, Random& random);
// Those that are still owed fall on the way in.
bool feather_due(int flown, const std::vector<int>& plan, std::optional<int> cells_to_seat);

// Beside the roost. Who sits there already keeps the seat.
std::optional<Cell> roost_seat(const AreaGrid& grid, const Cell& roost, const Cell& at, const Occupancy& occupied,
                               Random& random);

}  // namespace RoostRules
