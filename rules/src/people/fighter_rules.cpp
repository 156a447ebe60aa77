/*
 * Picks one action for a fighter from a snapshot of the fight: wait, turn, step or cast. With
 * spells to cast it seeks a straight or diagonal line to the enemy, faces along it and casts; with
 * none it circles the enemy and goes after wanted cells. Lower scores are better throughout, and
 * random rolls against the Skill blur the choices, so the order of the tests matters. The sense of
 * circling and the closing-in mark leave with the Decision, and the View has fields to bring them
 * back.
 */
#include "rules/people/fighter_rules.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <deque>
#include <iterator>
#include <limits>
#include <unordered_map>

#include "core/lists.h"
#include "core/numbers.h"
#include "rules/creatures/npc_rules.h"
#include "rules/spells/spells.h"
#include "rules/spells/statuses.h"

namespace {

using FighterRules::Decision;
using FighterRules::Enemy;
using FighterRules::Skill;
using FighterRules::View;

constexpr double NO_WAY = std::numeric_limits<double>::infinity();

// What makes a place a worse one to stand.
constexpr int OFF_LINE = 3, OUTSIDE_BAND = 2, IN_SIGHTS = 5, WALLED_OFF = 6, TO_DODGE = 100;

// What makes a step a worse one to run away by. The first, second to last and last are gains.
constexpr double AROUND = 4, TOO_NEAR = 3, SEEN = 8, LINED_UP = 1, CORNERED = 20, UNDONE = 10, SAME_WAY = 0.5,
                 PICKS = 14, PICKS_NEXT = 5.6;
constexpr double TO_TURN_ROUND = 12;  // so much better the other way round must be

// Serves a single decision. The view, skill and random source are held by reference and must
// outlive it.
class Fighter {
public:
    Fighter(const View& view, const Skill& skill, Random& random)
        : _view(view), _skill(skill), _random(random), _castable(FighterRules::affordable(view.known, view.bag)) {}

    Decision decide() const {
        if (_view.is_frozen) return {Decision::WAIT, "frozen"};
        if (!_view.enemy || _view.enemy->statuses.contains(std::string(Statuses::INVISIBLE))) return _await_somebody();
        return _against(*_view.enemy);
    }

private:
    // --- Steps ---

    bool _is_wall(const Cell& cell) const { return _view.walls.contains(cell); }
    // Bars a diagonal that squeezes past a wall: from (3,3) by (1,-1) it looks at (4,3) and (3,2).
    // The reverse step looks at the same two, so a path searched from either end agrees.
    bool _passes_corner(const Cell& from, const Step& step) const {
        return step.diagonal() && (_is_wall(from + Step{step.dx, 0}) || _is_wall(from + Step{0, step.dy}));
    }

    std::vector<Way> _steps() const {
        std::vector<Way> ways;
        for (const Way way : WAYS) {
            const Cell to = _view.at + step_of(way);
            const bool is_enemy = _view.enemy && to.same_spot(_view.enemy->at);
            if (_view.arena.holds(to) && !_view.occupied.anyone_at(to) && !_is_wall(to) && !is_enemy &&
                !_passes_corner(_view.at, step_of(way)))
                ways.push_back(way);
        }
        return ways;
    }

    // The first with the lowest score, which must be below the bar.
    template <class Score>
    Way _best_step(Score&& score, double bar = NO_WAY) const {
        Way best = Way::NONE;
        for (const Way way : _steps())
            if (const double its = score(_view.at + step_of(way)); its < bar) best = way, bar = its;
        return best;
    }

    Way _random_step() const {
        const std::vector<Way> ways = _steps();
        return ways.empty() ? Way::NONE : _random.pick(ways);
    }

    // --- With nobody to fight ---

    Decision _await_somebody() const {
        constexpr int NEAR = 2;
        const CellRect& arena = _view.arena;
        const Cell middle{arena.x + arena.width / 2, arena.y + arena.height / 2, _view.at.layer};
        if (chebyshev(_view.at, middle) > NEAR) {
            const Way way = _best_step([&](const Cell& cell) { return chebyshev(cell, middle); });
            if (way != Way::NONE) return {Decision::STEP, "to the middle", way};
        }
        return {Decision::WAIT, "no one in sight"};
    }

    // --- Against somebody ---

    Decision _against(const Enemy& enemy) const {
        const int reach = FighterRules::reach_of(_castable);
        const bool is_seen = _is_seen(enemy, _view.at, reach);
        Way line = FighterRules::line_way(_view.at, enemy.at, reach);
        if (_view.is_free_for_all && line != Way::NONE && !FighterRules::is_clear(_view.at, enemy.at, _view.walls))
            line = Way::NONE;

        // Rolled before the cast, so a mistake can cost even a perfect shot. With no open step the
        // decision goes on.
        if (_random.chance(_skill.mistake))
            if (const Way way = _random_step(); way != Way::NONE) return {Decision::STEP, "a mistake", way};
        // Past this point _castable has at least one spell, which the random pick in _pick_spell
        // needs.
        if (_castable.empty()) return _run_away(enemy);
        if (line != Way::NONE && _view.is_ready)
            return _view.facing == line ? _cast(line, "lined up", enemy) : Decision{Decision::TURN, "lining up", line};

        const auto score = [&](const Cell& cell) { return _score(cell, enemy, reach); };
        // TO_DODGE outweighs ordinary score differences, so a step out of the enemy's sights wins
        // if there is one. Otherwise the best of the seen cells is taken.
        if (is_seen && _random.chance(_skill.dodge)) {
            const Way way = _best_step(
                [&](const Cell& cell) { return score(cell) + (_is_seen(enemy, cell, reach) ? TO_DODGE : 0); });
            if (way != Way::NONE) return {Decision::STEP, "dodge", way};
        }
        if (_view.is_ready && chebyshev(_view.at, enemy.at) <= reach)
            if (auto hasty = _shoot_anyway(enemy)) return std::move(*hasty);
        // A ready fighter with a line has returned above, so this uses the wait for the next cast
        // to turn.
        if (line != Way::NONE)
            return _view.facing == line ? Decision{Decision::WAIT, "holding"}
                                        : Decision{Decision::TURN, "facing the line", line};
        return _line_up(enemy, score);
    }

    static bool _is_seen(const Enemy& enemy, const Cell& cell, int reach) {
        return !enemy.statuses.contains(std::string(Statuses::FROZEN)) &&
               FighterRules::in_sights(enemy, cell, reach + 1);
    }

    // Of a place to stand: the lower, the better.
    int _score(const Cell& cell, const Enemy& enemy, int reach) const {
        // Without a keep pair the wanted distance is 1 to reach. Example: keep {2, 4}, reach 5,
        // enemy at (0,0), cell (6,1). The distance 6 is two past 4 and the cell is 1 off a line,
        // so the score is 3 * 1 + 2 * 2 = 7; off a line, sights add nothing.
        const auto [near, far] = _skill.keep.value_or(std::array{1, reach});
        const int away = chebyshev(cell, enemy.at);
        const int outside = std::max(0, near - away) + std::max(0, away - std::min(far, reach));
        const double seen = _is_seen(enemy, cell, reach) ? Numbers::round_half_away(IN_SIGHTS * _skill.dodge) : 0;
        return OFF_LINE * FighterRules::off_line(cell, enemy.at) + OUTSIDE_BAND * outside + static_cast<int>(seen);
    }

    // The near miss is rolled for just when the enemy is one cell off a line. The wild shot goes
    // wherever the fighter faces. When both fail, _against carries on.
    std::optional<Decision> _shoot_anyway(const Enemy& enemy) const {
        if (FighterRules::off_line(_view.at, enemy.at) == 1 && _random.chance(_skill.near_miss)) {
            const Way way = NpcRules::heading(_view.at, enemy.at);
            return _view.facing == way ? _cast(way, "a hasty shot", enemy)
                                       : Decision{Decision::TURN, "a hasty aim", way};
        }
        if (_random.chance(_skill.wild_cast)) return _cast(_view.facing, "a wild shot", enemy);
        return std::nullopt;
    }

    // A view already closing in keeps to the way round the walls, or the fighter could be drawn
    // back to a better-scoring cell that is cut off. Otherwise a better place comes first, then
    // the way round, then waiting.
    template <class Score>
    Decision _line_up(const Enemy& enemy, Score&& score) const {
        const Decision closer{
            Decision::STEP, "closing in", _view.is_free_for_all ? _way_around_walls(enemy) : Way::NONE, {}, {}, true};
        if (_view.is_closing && closer.way != Way::NONE) return closer;
        const auto with_walls = [&](const Cell& cell) {
            const bool is_cut = _view.is_free_for_all && FighterRules::off_line(cell, enemy.at) == 0 &&
                                !FighterRules::is_clear(cell, enemy.at, _view.walls);
            return score(cell) + (is_cut ? WALLED_OFF : 0);
        };
        // The present cell's score is the bar, so an equally good step isn't taken and the fighter
        // doesn't wander.
        const Way way = _best_step(with_walls, with_walls(_view.at));
        if (way != Way::NONE) return {Decision::STEP, "to a line", way};
        return closer.way != Way::NONE ? closer : Decision{Decision::WAIT, "holding"};
    }

    // From the enemy outward, until the fighter is met.
    Way _way_around_walls(const Enemy& enemy) const {
        // Breadth-first, so away holds step counts from the enemy. The fighter's own cell is let
        // through though occupied. Once it is met at, say, 5, the cells at 4 are recorded already
        // and the search can stop.
        std::unordered_map<Spot, int> away{{enemy.at, 0}};
        for (std::deque<Cell> open{enemy.at}; !open.empty() && !away.contains(_view.at); open.pop_front())
            for (const Way way : WAYS) {
                const Cell at = open.front(), to = at + step_of(way);
                const bool has_room = to.same_spot(_view.at) || !_view.occupied.anyone_at(to);
                if (!_view.arena.holds(to) || away.contains(to) || _is_wall(to) || !has_room ||
                    _passes_corner(at, step_of(way)))
                    continue;
                away[to] = away.at(at) + 1;
                open.push_back(to);
            }
        if (!away.contains(_view.at)) return Way::NONE;
        // A step must be nearer than the present cell. Right beside the enemy none is, and the
        // answer is NONE.
        return _best_step(
            [&](const Cell& cell) {
                const auto found = away.find(cell);
                return found == away.end() ? NO_WAY : found->second;
            },
            away.at(_view.at));
    }

    // --- Spells ---

    Decision _cast(Way way, std::string_view why, const Enemy& enemy) const {
        return {Decision::CAST, why, way, _pick_spell(enemy)};
    }

    // None for its status when the enemy has that already, or has just had it.
    std::string _pick_spell(const Enemy& enemy) const {
        // A spell without a status is fair regardless. With status_every_sec at 8, a status spell
        // cast 5000 ms ago is too soon, since 5000 < 8000; 0 turns that wait off.
        const auto is_fair = [&](const std::string& spell) {
            const std::string& status = Spells::spell_of(spell).effect.status;
            if (status.empty()) return true;
            const auto last = _view.last_cast_ms.find(spell);
            const bool is_too_soon = last != _view.last_cast_ms.end() && _skill.status_every_sec > 0 &&
                                     static_cast<double>(_view.now_ms - last->second) < _skill.status_every_sec * 1000;
            return !enemy.statuses.contains(status) && !is_too_soon;
        };
        std::vector<std::string> fair;
        std::copy_if(_castable.begin(), _castable.end(), std::back_inserter(fair), is_fair);
        // Keeps the random pick below from getting an empty list.
        if (fair.empty()) fair = _castable;
        if (_random.chance(_skill.prefer_chance))
            for (const std::string& spell : _skill.prefer)
                if (holds(fair, spell)) return spell;
        return _random.pick(fair);
    }

    // --- With nothing to cast ---

    struct Flight {
        Way way = Way::NONE;
        double score = NO_WAY;
        bool picks = false;
    };

    // orbit is the sense round the enemy, 1 or -1, and 0 while undecided. A step carries it out,
    // so that a later decision can hold to the same sense.
    Decision _run_away(const Enemy& enemy) const {
        if (_random.chance(_skill.stumble))
            if (const Way way = _random_step(); way != Way::NONE)
                return {Decision::STEP, "out of spells: a stumble", way, {}, _view.orbit};
        const Flight clockwise = _flight(enemy, 1), back = _flight(enemy, -1);
        int orbit = _view.orbit;
        if (orbit == 0) {
            orbit = clockwise.score < back.score ? 1 : -1;
            if (_are_alike(clockwise.score, back.score)) orbit = _random.chance(0.5) ? 1 : -1;
        } else {
            const Flight &own = orbit > 0 ? clockwise : back, &other = orbit > 0 ? back : clockwise;
            // Own 20 against other 6 is a gap of 14, more than 12, so the fighter turns round; a
            // gap of 9 doesn't do it. An infinite own score turns it too, while two infinities
            // give NaN and leave orbit alone.
            if (own.score - other.score > TO_TURN_ROUND) orbit = -orbit;
        }
        const Flight& best = orbit > 0 ? clockwise : back;
        if (best.way == Way::NONE) return {Decision::WAIT, "out of spells"};
        return {Decision::STEP,
                best.picks ? "out of spells: to an ingredient" : "out of spells: round",
                best.way,
                {},
                orbit};
    }

    // Equality is tested first because two infinite scores subtract to NaN, which would fail the
    // tolerance test.
    static bool _are_alike(double a, double b) { return a == b || std::abs(a - b) < 1e-5 * std::max(1.0, std::abs(a)); }

    Flight _flight(const Enemy& enemy, int sense) const {
        const Step from_enemy = _view.at - enemy.at;
        const double length = std::max(1e-9, std::hypot(from_enemy.dx, from_enemy.dy));
        // The direction away from the enemy, turned a quarter and scaled to length 1. For
        // from_enemy (3,0) and sense 1 it is (0,1), so steps (0,1) and (1,1) progress by 1 and
        // (1,0) by 0.
        const double around_x = -from_enemy.dy * sense / length, around_y = from_enemy.dx * sense / length;
        Flight best;
        for (const Way way : _steps()) {
            constexpr double BACKWARDS = -0.01;
            const Step step = step_of(way);
            const Cell to = _view.at + step;
            const double progress = step.dx * around_x + step.dy * around_y;
            const bool picks = _view.wanted.contains(to);
            // Steps back round are dropped unless they land on something wanted. BACKWARDS lies
            // just under zero so that rounding can't drop a step with no progress.
            if (progress < BACKWARDS && !picks) continue;
            const double score = _danger_at(enemy, to) - AROUND * progress + _turns(way) - _gain_at(to);
            if (score < best.score) best = {way, score, picks};
        }
        return best;
    }

    double _danger_at(const Enemy& enemy, const Cell& cell) const {
        constexpr int REACH = FighterRules::DEFAULT_REACH;
        // Adds 3 for each cell nearer than REACH. Below, a seen cell pays SEEN but not LINED_UP on
        // top.
        double danger = TOO_NEAR * std::max(0, REACH - chebyshev(cell, enemy.at));
        if (FighterRules::in_sights(enemy, cell, REACH + 1))
            danger += SEEN;
        else if (FighterRules::line_way(enemy.at, cell, REACH) != Way::NONE)
            danger += LINED_UP;
        return danger + (FighterRules::is_corner(cell, _view.arena) ? CORNERED : 0);
    }

    double _turns(Way way) const {
        if (_view.last_way == Way::NONE) return 0;
        if (way == _view.last_way) return -SAME_WAY;
        return step_of(way) == -step_of(_view.last_way) ? UNDONE : 0;
    }

    double _gain_at(const Cell& cell) const {
        if (_view.wanted.contains(cell)) return PICKS;
        const bool is_next =
            std::any_of(WAYS.begin(), WAYS.end(), [&](Way way) { return _view.wanted.contains(cell + step_of(way)); });
        return is_next ? PICKS_NEXT : 0;
    }

    const View& _view;
    const Skill& _skill;
    Random& _random;
    const std::vector<std::string> _castable;
};

}  // namespace

FighterRules::Decision FighterRules::decide(const View& view, const Skill& skill, Random& random) {
    return Fighter(view, skill, random).decide();
}

// Keeps the order of known. A spell that needs nothing passes, since all_of holds for an empty
// map.
std::vector<std::string> FighterRules::affordable(const std::vector<std::string>& known,
                                                  const std::map<int, int>& bag) {
    std::vector<std::string> spells;
    for (const std::string& spell : known) {
        const auto holds_enough = [&](const auto& need) {
            const auto held = bag.find(need.first);
            return held != bag.end() && held->second >= need.second;
        };
        const std::map<int, int> needs = Spells::needs_of(spell);
        if (Spells::is_attack(spell) && Spells::spell_of(spell).delivery == Delivery::AHEAD &&
            std::all_of(needs.begin(), needs.end(), holds_enough))
            spells.push_back(spell);
    }
    return spells;
}

int FighterRules::reach_of(const std::vector<std::string>& spells) {
    int reach = 0;
    for (const std::string& spell : spells) reach = std::max(reach, Spells::spell_of(spell).effect.range.value_or(0));
    return reach > 0 ? reach : DEFAULT_REACH;
}

Way FighterRules::line_way(const Cell& from, const Cell& to, int reach) {
    return chebyshev(from, to) <= reach && off_line(from, to) == 0 ? NpcRules::heading(from, to) : Way::NONE;
}

// Zero on the eight straight and diagonal lines: (4,4) and (3,0) give 0, while (5,2) gives min(5,
// 2, 3) = 2.
int FighterRules::off_line(const Cell& from, const Cell& to) {
    const int dx = std::abs(to.x - from.x), dy = std::abs(to.y - from.y);
    return std::min({dx, dy, std::abs(dx - dy)});
}

bool FighterRules::in_sights(const Enemy& enemy, const Cell& cell, int reach) {
    // A facing of NONE must be ruled out, because line_way gives NONE for a cell off the line and
    // the two would match.
    return enemy.facing != Way::NONE && line_way(enemy.at, cell, reach) == enemy.facing;
}

// Both cells must share a line, which the callers check first; otherwise the walk could pass by to
// without meeting it. The end cells themselves aren't tested.
bool FighterRules::is_clear(const Cell& from, const Cell& to, const SpotSet& walls) {
    const Step step = step_of(NpcRules::heading(from, to));
    for (Cell cell = from + step; !walls.empty() && chebyshev(cell, to) > 0; cell = cell + step)
        if (walls.contains(cell)) return false;
    return true;
}

// The outer two rows or columns count: with x 0 and width 10, at_side holds for 0, 1, 8 and 9.
bool FighterRules::is_corner(const Cell& cell, const CellRect& arena) {
    const bool at_side = cell.x <= arena.x + 1 || cell.x >= arena.x + arena.width - 2;
    return at_side && (cell.y <= arena.y + 1 || cell.y >= arena.y + arena.height - 2);
}
