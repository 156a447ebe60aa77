#include "rules/bodies/swim_rules.h"

#include <algorithm>

#include "rules/things/carry_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"

namespace {

Way quarter_turn_on(Way facing) {
    const auto& facings = PlacementRules::FACINGS;
    const auto at = std::find(facings.begin(), facings.end(), facing) - facings.begin();
    return facings[static_cast<std::size_t>(at + 1) % facings.size()];
}

}  // namespace

bool SwimRules::swims_at(const AreaGrid& grid, const Cell& cell, const Decks& decks) {
    return grid.is_swim(cell) && !decks.contains(cell);
}

bool SwimRules::may_jump(const AreaGrid& grid, const Cell& from, const Cell& to, bool carrying, const Decks& decks) {
    return !swims_at(grid, from, decks) && !(carrying && swims_at(grid, to, decks));
}

bool SwimRules::creature_may_enter(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    return row.swims || row.flies || row.aquatic;
}

SwimRules::Fate SwimRules::fate_of(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    if (row.flat) return SINK;
    return row.aquatic ? RELEASE : FLOAT;
}

SwimRules::CarriedFate SwimRules::carried_into(const AreaGrid& grid, const Cell& from, Way facing,
                                               std::string_view kind, const Decks& decks) {
    const Cell front = CarryRules::block_in_front(from, facing, PlacementRules::DEFAULT_FOOTPRINT);
    if (!swims_at(grid, front, decks)) return {NONE, front, Way::NONE, {}};
    if (const Fate fate = fate_of(kind); fate != FLOAT) return {fate, front, Way::NONE, {}};

    std::vector<Way> ways = {PlacementRules::facing_put_down(kind, facing)};
    if (PlacementRules::footprint_of(kind) != PlacementRules::DEFAULT_FOOTPRINT && Kinds::row(kind).turns)
        ways.push_back(quarter_turn_on(ways.front()));
    for (const Way way : ways) {
        const Way kept = PlacementRules::facing_of(kind, way);
        const Footprint size = PlacementRules::footprint_facing(kind, kept);
        const Cell anchor = CarryRules::block_in_front(from, facing, size);
        std::vector<Cell> cells = PlacementRules::cells_for(size, anchor);
        const bool fits = std::all_of(cells.begin(), cells.end(), [&](const Cell& cell) {
            return !grid.is_portal(cell) && swims_at(grid, cell, decks);
        });
        if (fits) return {FLOAT, anchor, kept, std::move(cells)};
    }
    return {REFUSED, front, Way::NONE, {}};
}
