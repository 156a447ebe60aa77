/*
 * Plans a flier's round trips from its roost and what happens on the way. Roost::read turns the
 * settings into ranges that are already held in order. roost_trip lets a Circuit lay leg after
 * leg, outward first and then back, each starting where the last one ended. trip_length measures
 * the route, trip_feathers spreads the feathers over its steps, feather_due says when the next one
 * falls, and roost_seat chooses the place to land.
 */
#include "rules/creatures/roost_rules.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "core/lists.h"
#include "core/numbers.h"
#include "rules/creatures/npc_rules.h"

using std::numbers::pi;

namespace {

constexpr double TRIP_TURN = 1.4;  // radians between two legs

RoostRules::Span span_of(const Value& pair, const RoostRules::Span& otherwise) {
    const Value::Array& ends = pair.items();
    // Both ends are at least 1 and never reversed: [4, 2] becomes 4 to 4. The fallback goes
    // through the same limits.
    const int low = std::max(1, ends.size() == 2 ? ends[0].as_int<int>() : otherwise.low);
    return {low, std::max(low, ends.size() == 2 ? ends[1].as_int<int>() : otherwise.high)};
}

// Brings an angle into -pi up to but not including pi, so that a turn goes the short way round:
// 3.5 becomes about -2.78.
double wrapped(double angle) { return Numbers::positive_modulo(angle + pi, 2 * pi) - pi; }
double angle_to(const Cell& from, const Cell& to) { return std::atan2(to.y - from.y, to.x - from.x); }
double distance(const Cell& a, const Cell& b) { return std::hypot(a.x - b.x, a.y - b.y); }

// One leg after the other, each a little off the last one's heading.
class Circuit {
public:
    Circuit(const AreaGrid& grid, const Cell& from, const Cell& home, const RoamRules::Ways& hops, Random& random)
        : _grid(grid), _home(home), _hops(hops), _random(random), _at(from), _sense(random.chance(0.5) ? 1 : -1) {
        const int x = static_cast<int>(random.whole(0, grid.width - 1));
        const Cell aim{x, static_cast<int>(random.whole(0, grid.height - 1)), from.layer};
        // An aim on or right beside the start gives no useful direction, so the heading is drawn
        // freely instead.
        _heading = distance(from, aim) <= 1 ? random.real(0, 2 * pi) : angle_to(from, aim);
    }

    // Within one longest hop of home, so no further leg is needed before the landing.
    bool is_home() const { return distance(_at, _home) <= _hops.far; }

    std::optional<Cell> leg(bool outward) {
        constexpr int TRIES = 12;
        for (int i = 0; i < TRIES; ++i) {
            // The last three tries may turn wider, up to 2.24 radians, to get out of a tight
            // corner.
            const double limit = i < 9 ? TRIP_TURN : TRIP_TURN * 1.6;
            const double turn = Numbers::hold_between(wrapped(_turn(outward, i)), -limit, limit);
            // Each failed try shortens the hop by 5 percent of its draw: a draw of 10 is 8 on the
            // fifth try and 4.5 on the twelfth.
            const double hop = static_cast<double>(_random.whole(_hops.near, _hops.far)) * (1 - 0.05 * i);
            const auto along = [&](double share) { return static_cast<int>(Numbers::round_half_away(share * hop)); };
            const Cell cell = _at + Step{along(std::cos(_heading + turn)), along(std::sin(_heading + turn))};
            if (distance(_at, cell) < 2 || cell.same_spot(_home) || !RoamRules::flier_may_end(_grid, cell, {}))
                continue;
            // Taken from the rounded cell rather than the planned angle, and before _at moves, or
            // the next leg would start from a wrong heading.
            _heading = angle_to(_at, cell);
            return _at = cell;
        }
        return std::nullopt;
    }

private:
    double _turn(bool outward, int tries) {
        if (outward) {
            const double spread = TRIP_TURN * (0.5 + 0.1 * tries);
            // _sense is fixed for the whole circuit, so the outward legs lean to one side and the
            // trip bends round. The spread grows from 0.7 with each try.
            return _sense * 0.35 + _random.real(-spread, spread);
        }
        const double home = Numbers::hold_between(wrapped(angle_to(_at, _home) - _heading), -TRIP_TURN, TRIP_TURN);
        // Aims at home as far as one turn allows; the scatter grows from 0.25 to 3.0 over the
        // twelve tries, before leg limits the sum.
        return home + _random.real(-0.25, 0.25) * (1 + tries);
    }

    const AreaGrid& _grid;
    const Cell _home;
    const RoamRules::Ways& _hops;
    Random& _random;
    Cell _at;
    int _sense;
    double _heading = 0;
};

}  // namespace

std::optional<RoostRules::Roost> RoostRules::Roost::read(const Value& roams) {
    const Value& block = roams["roost"];
    if (!block.is_object()) return std::nullopt;
    Roost roost;
    if (const Value::Array& sit = block["sitSec"].items(); sit.size() == 2) {
        roost.sit_low_sec = sit[0].as_real();
        roost.sit_high_sec = sit[1].as_real();
    }
    // The limits stand outside the branch so that they hold for the defaults as well. The low end
    // goes first because the high end is measured against it.
    roost.sit_low_sec = std::max(0.5, roost.sit_low_sec);
    roost.sit_high_sec = std::max(roost.sit_low_sec, roost.sit_high_sec);
    roost.legs = span_of(block["goals"], roost.legs);
    if (const Value& row = block["feathers"]; int_of(row, "kw") > 0) {
        Feathers feathers;
        feathers.kw = int_of<int>(row, "kw");
        feathers.per_trip = span_of(row["perTrip"], feathers.per_trip);
        feathers.first_within = span_of(row["firstWithin"], feathers.first_within);
        feathers.max = std::max(1, int_of<int>(row, "max", 1));
        roost.feathers = feathers;
    }
    return roost;
}

RoostRules::Route RoostRules::roost_trip(const AreaGrid& grid, const Cell& from, const Cell& home,
                                         const RoamRules::Ways& hops, int legs, Random& random) {
    Circuit circuit(grid, from, home, hops, random);
    Route route;
    legs = std::max(1, legs);
    for (int i = 0; i < legs; ++i) {
        // An odd count gives the extra leg to the way out: 5 legs are 3 out and 2 back.
        const bool outward = i < (legs + 1) / 2;
        if (!outward && circuit.is_home()) break;
        const std::optional<Cell> next = circuit.leg(outward);
        // A leg that cannot be laid ends the route early, so the route may be shorter than asked,
        // or empty.
        if (!next) break;
        route.push_back(*next);
    }
    return route;
}

int RoostRules::trip_length(const Cell& from, const Route& route, const Cell& home) {
    int length = 0;
    Cell at = from;
    // exchange hands over the old place while at moves on to the next one. The flight from the
    // last goal to home is added at the end.
    for (const Cell& next : route) length += chebyshev(std::exchange(at, next), next);
    return length + chebyshev(at, home);
}

std::vector<int> RoostRules::trip_feathers(const Feathers& feathers, int steps, Random& random) {
    constexpr int GAP = 3, HOME = 3;  // steps after the first one, and before the end
    const int more = feathers.per_trip.roll(random) - 1;
    std::vector<int> plan{feathers.first_within.roll(random)};
    // The steps between are cut into equal slots, one feather in each. With 30 steps, the first
    // feather at 4 and 3 more, low is 7 and span 21, so the slots are 7 to 13, 14 to 20 and 21 to
    // 27. On a short trip span is still at least more, and the plan may run past the end.
    const int low = plan.front() + GAP, span = std::max(more, steps - HOME - low + 1);
    for (int i = 0; i < more; ++i) {
        const int begin = low + span * i / more, end = low + span * (i + 1) / more - 1;
        plan.push_back(std::max(plan.back() + 1, static_cast<int>(random.whole(begin, std::max(begin, end)))));
    }
    return plan;
}

bool RoostRules::feather_due(int flown, const std::vector<int>& plan, std::optional<int> cells_to_seat) {
    if (plan.empty()) return false;
    // The second test empties the plan in time: with 3 feathers left and the seat 3 cells away,
    // one is due now whatever the plan says.
    return flown >= plan.front() || (cells_to_seat && *cells_to_seat <= static_cast<int>(plan.size()));
}

std::optional<Cell> RoostRules::roost_seat(const AreaGrid& grid, const Cell& roost, const Cell& at,
                                           const Occupancy& occupied, Random& random) {
    std::vector<Cell> seats, free;
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) {
            const Cell seat = roost + Step{dx, dy};
            if (seat == roost || !NpcRules::may_stand(grid, seat, {})) continue;
            seats.push_back(seat);
            // The flier's own cell counts as free, since it may be the one standing there.
            if (seat == at || !occupied.anyone_at(seat)) free.push_back(seat);
        }
    if (seats.empty()) return std::nullopt;
    if (holds(free, at)) return at;
    // When all seats are taken, one of them is picked anyway, so no answer means only that nobody
    // could stand around the roost.
    return random.pick(free.empty() ? seats : free);
}
