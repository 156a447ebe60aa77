#include "rules/bodies/escape_rules.h"

#include <limits>
#include <map>
#include <vector>

#include "rules/bodies/flight_rules.h"

bool EscapeRules::gets_away(MoveRules::Mover mover, bool has_wings, const MoveRules::Around& around,
                            const std::function<bool(const Cell&)>& will_do, std::size_t room) {
    using Level = std::optional<int>;  // of who flies
    std::vector<std::pair<Cell, Level>> reached;
    std::map<Level, CellSet> known;
    const auto reach = [&](const Cell& cell, const Level& level) {
        if (known[level].insert(cell).second) reached.emplace_back(cell, level);
    };
    reach(mover.cell, mover.flight_level);
    for (std::size_t next = 0; next < reached.size(); ++next) {
        std::tie(mover.cell, mover.flight_level) = reached[next];
        const bool flies = mover.flight_level.has_value();
        if (!flies && (will_do(mover.cell) || known[{}].size() > room)) return true;
        if (flies && FlightRules::can_land(around.grid, mover.cell)) reach(mover.cell, {});
        if (!flies && has_wings && FlightRules::can_take_off(around.grid, mover.cell, around.decks))
            reach(mover.cell, FlightRules::fly_level_at(around.grid, mover.cell));
        for (const Way way : WAYS)
            for (const MoveRules::Wish wish : {MoveRules::Wish{way}, {way, true}, {way, true, true}}) {
                const MoveRules::Move move = MoveRules::plan(mover, wish, around);
                const auto [refusal, end] =
                    MoveRules::judge(move, mover, std::numeric_limits<double>::infinity(), false, around);
                if (refusal == MoveRules::NONE) reach(end.cell, mover.flight_level);
            }
    }
    return false;
}
