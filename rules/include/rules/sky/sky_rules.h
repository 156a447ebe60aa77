// What the realm's sky brings: lights that gather about whoever sees night, and what falls or turns up for everybody.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/wire/content_table.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"

struct SkyThings {
    static constexpr std::string_view FILE = "ui/data/rules.json";
    static constexpr bool MAY_LACK = true;
    static SkyThings read(const Value& file, std::string& fault);

    struct Span {
        double low = 0, high = 0;
    };
    struct Light {
        int kw = 0;
        int max = 1;  // that one player has at once
        Span every_sec{13, 27};
        Span near{2, 5};  // cells from its player, where it first shows
        int leave_beyond = 9;
        double drift_chance = 0.5;
    };
    // What falls by itself now and then, and how much of it may lie at once.
    struct Fall {
        int kw = 0;
        Span every_sec;
        Span land_sec;
        int max_lying = 1;
    };

    double tick_sec = 5;
    double night_at = 0.6;     // the strength of the fireflies from which an hour is dark
    double night_slack = 0.2;  // by which the area takes an hour for night earlier
    Light fireflies{56, 6, {13, 27}, {2, 5}, 9, 0.5}, wisps{38, 3, {80, 160}, {2, 6}, 10, 0.35};
    Fall star{1, {}, {1.2, 1.2}, 1};
    double star_chance = 1.0 / 540;  // at each tick that somebody watches
    Fall hail{43, {40, 110}, {0.4, 1.6}, 9};
    Span hail_per_burst{3, 6};
    Fall lightning{51, {25, 50}, {0.25, 0.25}, 6};
    Fall change_crystal{13, {120, 120}, {}, 1};
};

namespace SkyRules {

using Span = SkyThings::Span;
enum class LightKind : std::uint8_t { FIREFLY, WISP };

inline const SkyThings& table() { return ContentTable<SkyThings>::get(); }
const SkyThings::Light& row_of(LightKind kind);

inline double roll(Random& random, const Span& span) { return random.real(span.low, span.high); }
int roll_int(Random& random, const Span& span);  // both ends included
std::int64_t roll_ms(Random& random, const Span& span_sec);

bool is_dark(double strength, double slack = 0);
std::optional<double> realm_strength(const Value& sky, std::int64_t wall_ms);  // nothing where there are no hours
bool realm_night(const Value& sky, std::int64_t wall_ms);

bool is_shallows(const AreaGrid& grid, const Cell& cell);
bool light_cell_ok(const AreaGrid& grid, const Cell& cell, LightKind kind);
std::optional<Cell> pick_light_cell(const AreaGrid& grid, const Cell& player, LightKind kind, Random& random,
                                    const std::vector<Cell>& taken);
Cell drift(const AreaGrid& grid, const Cell& light, LightKind kind, Random& random, const std::vector<Cell>& taken);
bool too_far(LightKind kind, const Cell& light, const Cell& player);

inline constexpr int TRIES_NEAR = 12, TRIES_ANYWHERE = 48;

// Where a thing can lie that came out of the sky.
bool fall_cell_ok(const AreaGrid& grid, const Cell& cell);
// On the lowest layer, within the rectangle if it has a size, where `also` says yes, too.
std::optional<Cell> pick_fall_cell(const AreaGrid& grid, Random& random, const CellRect& within,
                                   const std::function<bool(const Cell&)>& also);

bool star_falls(Random& random, bool watched, int lying);
int hail_count(Random& random, int lying);
inline bool has_room(const SkyThings::Fall& fall, int lying) { return lying < fall.max_lying; }

// One that comes every so often: 0 is a clock that has not begun. A late look makes nothing up.
struct Due {
    bool now = false;
    std::int64_t next_ms = 0;
};
Due clock_due(Random& random, const Span& every_sec, std::int64_t due_ms, std::int64_t now_ms);

}  // namespace SkyRules
