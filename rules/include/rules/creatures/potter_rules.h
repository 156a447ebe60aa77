// Potterers: people who keep to their homes, and now and then do some small thing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/spot.h"

namespace PotterRules {

inline constexpr std::int64_t FIRST_ARRIVAL_HOLD_MS = 90'000;

// From the `potters` block of a kind.
struct Habits {
    struct Span {
        double low_sec, high_sec;
        std::int64_t roll_ms(Random& random) const;
    };
    Span rest{60, 180}, busy{3, 8};
    int walk_cells = 2, reach = 6;
    std::vector<std::string> by;  // kinds of things that they like to stand beside

    static Habits read(const Value& block);
};

enum class Mode : std::uint8_t { HOME, OUT, LINGER, BACK };
enum class Decision : std::uint8_t { WAIT, STEP, START, ARRIVED, GO_HOME, RESTED };
struct State {
    Mode mode = Mode::HOME;
    std::int64_t next_ms = 0;        // when its rest, or whatever it is busy with, is over
    std::int64_t held_until_ms = 0;  // at home
};
Decision decide(const State& state, bool has_way, bool is_home, std::int64_t now_ms);

struct SmallThing {
    enum Sort : std::uint8_t { ROUND, SPELL, STAND_BY } sort = ROUND;
    std::string kind = {};  // to stand by
};
SmallThing choose(const Habits& habits, Random& random);

// Where it may set foot: near its home, and out of everybody's way.
struct Ground {
    const AreaGrid& grid;
    Cell home;
    int reach;
    SpotSet keeps_off;  // its home excepted

    bool may_be(const Cell& cell) const;
    std::vector<Cell> path_to(const Cell& from, const Cell& goal) const;
};
SpotSet around(const std::vector<Cell>& doors);

// Nothing where no way leads.
std::optional<Cell> round_goal(const Ground& ground, int walk_cells, Random& random);
std::optional<Cell> stand_by(const Ground& ground, std::vector<Cell> things);
// So that the last step goes the way that it faces at home, wherever there is room for that.
std::vector<Cell> home_path(const Ground& ground, const Cell& at, Way faces);

}  // namespace PotterRules
