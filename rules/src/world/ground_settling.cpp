/*
 * Settles what a planned change of the ground means for those who are on it. recheck moves bodies
 * that lose their footing and refuses the plan if there is no room or if a player would be cut off
 * from the doors. judge_again does only this part again while grid, labels and protection still
 * fit the plan, and otherwise plans anew. thing_fate tells what becomes of a thing on the cells it
 * covers.
 */
#include "rules/world/ground_settling.h"

#include <algorithm>

#include "rules/bodies/swim_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

// Whoever rests on a thing stays there, as long as the thing can.
bool may_stay(const AreaGrid& before, const AreaGrid& after, const Cell& cell) {
    return after.is_walkable(cell) || (!before.is_walkable(cell) && GroundTypes::is_passable(after.ground_at(cell)));
}

}  // namespace

GroundEditRules::Plan GroundEditRules::recheck(const Context& context, Plan plan) {
    if (!plan.ok()) return plan;
    const AreaGrid& after = *plan.after_grid;
    // Without door labels no cell could match one, so the search then takes any free cell.
    const bool no_doors = plan.door_labels.empty();
    const auto refuse = [](std::string_view reason) {
        Plan refused;
        refused.reason = reason;
        return refused;
    };
    CellSet changed, given;
    for (const Change& change : plan.cells) changed.insert(change.cell);

    plan.moves.clear();
    std::vector<Cell> stands;  // where each body is in the end
    for (const Body& body : context.bodies) {
        // Comes before the `continue`, so that stands[i] belongs to context.bodies[i] in the last
        // loop.
        stands.push_back(body.cell);
        if (!changed.contains(body.cell) || may_stay(context.grid, after, body.cell)) continue;
        const auto place = [&](const CellSet& avoid) {
            return nearest_reaching(after, body.cell, *plan.after_labels, plan.door_labels, avoid, no_doors);
        };
        // Bodies are first kept apart. If two lose their ground and one cell is left, the first
        // gets it; the second finds nothing while that cell is avoided, and shares it on the next
        // try.
        std::optional<Cell> to = place(given);
        if (!to && !given.empty()) to = place({});
        // When forced, a body without room stays where it is and gets no move.
        if (!to && context.force) continue;
        if (!to) return refuse("NO_ROOM");
        plan.moves.push_back({body.id, body.cell, *to});
        stands.back() = *to;
        given.insert(*to);
    }
    if (context.force || plan.walk_same) return plan;

    // Only a player who is present and had a way to a door before can stop the plan. Somebody who
    // was shut in already doesn't.
    const LabelSet doors_before = labels_of(context.grid, *plan.before_labels, context.doors);
    for (std::size_t i = 0; i < stands.size(); ++i) {
        const Body& body = context.bodies[i];
        const bool had_a_way = doors_before.contains(label_at(context.grid, *plan.before_labels, body.cell));
        if (body.player && body.present && had_a_way &&
            !plan.door_labels.contains(label_at(after, *plan.after_labels, stands[i])))
            return refuse("WALLS_OFF");
    }
    return plan;
}

GroundEditRules::Plan GroundEditRules::judge_again(const Context& context, const Plan& plan) {
    if (!plan.ok() || !plan.want) return plan;
    // Labels that are known change with the grid and with its ways in and out.
    const bool is_same_place = plan.is_of(context.grid) && plan.before_labels == context.before_labels &&
                               std::none_of(plan.cells.begin(), plan.cells.end(), [&](const Change& change) {
                                   return context.protected_cells.contains(change.cell);
                               });
    return is_same_place ? recheck(context, plan) : GroundEditRules::plan(context, *plan.want);
}

// Portals, the map's edge and lava decide at the first such cell in the list. Of two cells with
// one deep, `deep` is 1 and the thing comes apart; with both deep, one that swims sinks or floats
// by its kind.
GroundEditRules::Fate GroundEditRules::thing_fate(const AreaGrid& grid, const std::vector<Cell>& cells,
                                                  std::string_view kind, bool swims) {
    std::size_t deep = 0;
    for (const Cell& cell : cells) {
        if (!grid.in_bounds(cell) || grid.is_portal(cell)) return Fate::APART;
        if (grid.is_lava(cell)) return Fate::BURN;
        if (grid.is_swim(cell)) ++deep;
    }
    if (deep > 0) {
        if (deep < cells.size() || !swims) return Fate::APART;
        return SwimRules::fate_of(kind) == SwimRules::SINK ? Fate::SINK : Fate::FLOAT;
    }

    const bool flat = Kinds::row(kind).flat;
    for (const Cell& cell : cells) {
        if (!GroundTypes::is_passable(grid.ground_at(cell)) || (flat && grid.is_liquid(cell))) return Fate::APART;
        const int level = grid.flat_level(cell);
        // A thing on several cells needs one flat level under all of them: levels 1, 1 and 2 break
        // it at the third. A thing on one cell may do without a flat level.
        if (cells.size() > 1 && (level == AreaGrid::LEVEL_NONE || level != grid.flat_level(cells.front())))
            return Fate::APART;
    }
    return Fate::STAY;
}
