/*
 * Chooses a brewer's next act and the cells it uses for it. decide gives one answer at a time: go
 * on with a plan already made, pick up an item, toss a fresh plan from plan_brew, or return or
 * idle. toss_cell and path_to find where to stand and how to walk there. Nothing is kept between
 * calls, so a plan goes on only if it comes back in the next Situation.
 */
#include "rules/creatures/brewer_rules.h"

#include <algorithm>
#include <tuple>

#include "rules/creatures/home_paths.h"
#include "rules/creatures/npc_rules.h"
#include "rules/spells/brew_rules.h"
#include "rules/world/free_cells.h"

namespace {

std::size_t brew_length() { return static_cast<std::size_t>(BrewRules::accident_length()); }

}  // namespace

BrewerRules::Decision BrewerRules::decide(const Situation& now, Random& random) {
    // A toss needs a distance of exactly 1, so standing on the cauldron's own cell also answers
    // RETURN, and then without the plan.
    const auto toss_from = [&](std::vector<int> plan) {
        return chebyshev(now.at, now.cauldron) == 1 ? Decision{Decision::TOSS, std::move(plan)}
                                                    : Decision{Decision::RETURN};
    };
    if (!now.plan.empty()) return toss_from(now.plan);

    const std::size_t held = now.pouch.size();
    const auto item = held < POUCH_CAP ? nearest(now.items, now.at) : std::nullopt;
    // A negative gather_to is held at 0 before the cast, which would otherwise turn it into a huge
    // unsigned number.
    const bool wants_more = now.is_gathering ? held < static_cast<std::size_t>(std::max(0, now.gather_to))
                                             : held < brew_length() || now.brews_left <= 0;
    if (item && wants_more) return {Decision::GATHER, {}, *item};
    if (held >= brew_length()) {
        std::vector<int> plan = plan_brew(now.pouch, random);
        if (!plan.empty()) return toss_from(std::move(plan));
        // No order of what is held makes an accident, so one more item is fetched to widen the
        // choice.
        if (item) return {Decision::GATHER, {}, *item};
    }
    return {chebyshev(now.at, now.home) > now.home_radius + 1 ? Decision::RETURN : Decision::IDLE};
}

std::vector<int> BrewerRules::plan_brew(const std::vector<int>& pouch, Random& random) {
    if (pouch.size() < brew_length()) return {};
    struct Triple {
        std::size_t i, j, k;
    };
    std::vector<Triple> triples;
    // The indices must differ, not the values, so two equal items may share a plan. A pouch of 4
    // gives 4 * 3 * 2 = 24 ordered triples.
    for (std::size_t i = 0; i < pouch.size(); ++i)
        for (std::size_t j = 0; j < pouch.size(); ++j)
            for (std::size_t k = 0; k < pouch.size(); ++k)
                if (i != j && i != k && j != k) triples.push_back({i, j, k});
    random.shuffle(triples);
    for (const auto& [i, j, k] : triples) {
        std::vector<int> plan = {pouch[i], pouch[j], pouch[k]};
        if (BrewRules::read(plan).state == BrewRules::State::ACCIDENT) return plan;
    }
    return {};
}

std::optional<Cell> BrewerRules::nearest(const std::vector<Item>& items, const Cell& at) {
    const auto away = [&](const Item& item) {
        const Step way = item.cell - at;
        // Offsets (2, 0) and (2, 2) are both 2 away, but their squares 4 and 8 put the straight
        // one first. Row and column settle what is still equal.
        return std::tuple(chebyshev(item.cell, at), way.dx * way.dx + way.dy * way.dy, item.cell.y, item.cell.x);
    };
    const auto best =
        std::min_element(items.begin(), items.end(), [&](const Item& a, const Item& b) { return away(a) < away(b); });
    return best == items.end() ? std::nullopt : std::optional(best->cell);
}

std::optional<Cell> BrewerRules::toss_cell(const AreaGrid& grid, const Cell& home, const Cell& cauldron,
                                           const Occupancy& occupied) {
    if (chebyshev(home, cauldron) == 1 && NpcRules::may_stand(grid, home, occupied)) return home;
    for (const Step& step : FreeCells::NEIGHBOURS)
        if (NpcRules::may_stand(grid, cauldron + step, occupied)) return cauldron + step;
    return std::nullopt;
}

std::vector<Cell> BrewerRules::path_to(const AreaGrid& grid, const Cell& from, const Cell& goal, const Cell& home,
                                       int reach) {
    // The empty Occupancy lets the path run through cells where others stand now.
    return HomePaths::path_to(grid, from, goal, FreeCells::NEIGHBOURS, [&](const Cell& cell) {
        return chebyshev(cell, home) <= reach + 1 && NpcRules::may_stand(grid, cell, Occupancy());
    });
}
