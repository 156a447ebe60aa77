// When a shooting star flies, and where the planets stand.
#pragma once

#include <optional>

#include "core/value.h"
#include "rules/world/cell.h"

namespace SkyExtras {

// One piece of the table's extras: null unless both it and the extras are enabled.
const Value& piece(const Value& hour_table, std::string_view name);

struct ShootingStars {
    // Before an eclipse they come thick and fast, whatever the hour.
    struct Flurry {
        double prelude_sec = 20, gap_min_sec = 2, gap_max_sec = 4.5, stars_above = 0;
    };
    double min_sec = 20, max_sec = 60;
    double stars_above = 1.2;  // how dark it must be
    std::optional<Flurry> flurry;

    static ShootingStars read(const Value& piece);
    bool in_prelude(double to_eclipse_start_sec) const;
};

struct Planned {
    bool fire = false;  // one flies now
    double next = -1;   // in seconds, as `now`; below 0: nothing is planned
};
// `draw` is even, in [0, 1).
Planned shooting_step(const ShootingStars& rules, double now, double next, double to_eclipse_start_sec, double stars,
                      double draw);

struct Planet {
    Offset centre{0.5, 0.8}, radius{0.4, 0.1};
    double period_cycles = 4, offset_cycles = 0;

    static Planet read(const Value& row);
};
// Never below that height: its way is cut to fit.
Offset planet_at(const Planet& planet, double above_y, double elapsed_sec, double cycle_sec);

}  // namespace SkyExtras
