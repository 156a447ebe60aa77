#include "rules/rounds/duel_rules.h"

#include <algorithm>
#include <array>

#include "core/clock.h"
#include "rules/wire/table_reader.h"
#include "rules/world/free_cells.h"

DuelTimes DuelTimes::read(const Value& file, std::string& fault) {
    DuelTimes times;
    TableReader duel(fault, "the duels of arenaModes", file["arenaModes"]["duel"]);
    times.intro_sec = duel.amount("introSec", times.intro_sec);
    times.over_sec = duel.amount("overSec", times.over_sec);
    times.forfeit_sec = duel.amount("forfeitSec", times.forfeit_sec);
    return times;
}

std::string_view DuelRules::word_of(State state) {
    constexpr std::array<std::string_view, 5> WORDS = {"empty", "waiting", "intro", "fighting", "over"};
    return WORDS[static_cast<std::size_t>(state)];
}

std::int64_t DuelRules::timeout_ms(const Region& region) {
    constexpr double MOST_SEC = 3600;
    const double limit_sec = region.arena["timeoutSec"].real().value_or(0);
    return limit_sec > 0 ? Clock::ms_of(std::min(limit_sec, MOST_SEC)) : 0;
}

std::optional<Cell> DuelRules::outside_cell(const AreaGrid& grid, const Region& region, const Cell& from,
                                            const Occupancy& occupied, const std::vector<Region>& regions) {
    const auto is_outside = [&](const Cell& cell) {
        return !region.rect.holds(cell) && std::none_of(regions.begin(), regions.end(), [&](const Region& other) {
            return is_duel(other) && other.rect.holds(cell);
        });
    };
    return FreeCells::nearest(grid, from, [&](const Cell& cell) {
        return grid.is_walkable(cell) && !grid.is_portal(cell) && !occupied.anyone_at(cell) && is_outside(cell);
    });
}
