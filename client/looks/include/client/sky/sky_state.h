// An hour's sky, as the atmosphere hands it to the backdrop.
#pragma once

#include <limits>

#include "rules/sky/sky_clock.h"

// Places are shares of the view, with y upward: what is below 0 lies below the rim.
struct SkyState {
    struct Lamp {
        Offset at{0.5, -1};
        double light = 1;
    };

    HourFrame frame;
    Lamp warm, cold;
    Offset wanderer{0.5, -1};
    double comet = -1;      // how far it has crossed, from 0 to 1; else there is none
    double band_turn = 0;   // in turns
    double star_drift = 0;  // in tiles
    SkyClock::Eclipse eclipse;
    double elapsed = 0;
    double cycle = 1440;
    double to_eclipse = std::numeric_limits<double>::infinity();  // until it begins
    double glide = 0;                                             // seconds in which things move to their new places
    double fade = 0;                                              // seconds in which colours change
};
