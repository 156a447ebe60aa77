// How a wizard fights who is nobody's player: one look at the ring, one thing to do. It lines up with its enemy, turns
// to it and casts. Without anything to cast it runs around it, away from the corners.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/random.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "rules/world/spot.h"

namespace FighterRules {

inline constexpr int DEFAULT_REACH = 7;

// How good one is: chances, unless they say otherwise.
struct Skill {
    double mistake = 0;    // of a step anywhere
    double stumble = 0;    // the same, while it runs away
    double dodge = 0;      // of stepping out of the enemy's sight
    double near_miss = 0;  // of a shot at somebody who is not quite in line
    double wild_cast = 0;  // of a shot wherever it looks
    std::vector<std::string> prefer = {};
    double prefer_chance = 0;
    double status_every_sec = 0;                  // before it gives the same status again
    std::optional<std::array<int, 2>> keep = {};  // how near and how far it likes its enemy
    std::int64_t start_delay_ms = 1000, think_ms = 600, step_think_ms = 600;
};

struct Enemy {
    Cell at;
    Way facing = Way::NONE;
    std::set<std::string> statuses = {};
};

// What it knows of the fight.
struct View {
    const Occupancy& occupied;
    const SpotSet& walls;  // of the sand
    CellRect arena;        // no step leaves it
    Cell at;
    Way facing = Way::NONE;
    bool is_frozen = false;
    bool is_ready = true;  // to cast
    std::vector<std::string> known = {};
    std::map<int, int> bag = {};
    std::map<std::string, std::int64_t> last_cast_ms = {};
    std::int64_t now_ms = 0;
    std::optional<Enemy> enemy = {};
    bool is_free_for_all = false;
    bool is_closing = false;  // in on this enemy, since its last cast
    int orbit = 0;            // 1: it runs around its enemy clockwise, -1: the other way, 0: neither yet
    Way last_way = Way::NONE;
    SpotSet wanted = {};  // where something lies that its spells need, when it can't cast any
};

struct Decision {
    enum What : std::uint8_t { WAIT, STEP, TURN, CAST } what = WAIT;
    std::string_view why;
    Way way = Way::NONE;
    std::string spell = {};
    std::optional<int> orbit = {};  // to be kept for the next look, as is `is_closing`
    bool is_closing = false;
};

Decision decide(const View& view, const Skill& skill, Random& random);

// Attacks straight ahead that the bag can pay for.
std::vector<std::string> affordable(const std::vector<std::string>& known, const std::map<int, int>& bag);
int reach_of(const std::vector<std::string>& spells);
// The way along which one cell is seen from the other, when they share a row, a column or a diagonal.
Way line_way(const Cell& from, const Cell& to, int reach);
int off_line(const Cell& from, const Cell& to);  // cells, until they do
bool in_sights(const Enemy& enemy, const Cell& cell, int reach);
bool is_clear(const Cell& from, const Cell& to, const SpotSet& walls);  // the line between them
bool is_corner(const Cell& cell, const CellRect& arena);

}  // namespace FighterRules
