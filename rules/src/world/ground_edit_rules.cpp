/*
 * Decides whether a spell may change a patch of ground and what the world would look like after
 * it. plan picks the cells with cells_for, which asks result_kw for each new ground, and hands
 * them to plan_cells. That one applies the changes to a copy of the grid and compares who can
 * reach whom before and after. A refusal travels back as a Plan with a reason code, which
 * refusal_message puts into words. The grid given in the context is never changed here.
 */
#include "rules/world/ground_edit_rules.h"

#include <algorithm>
#include <array>
#include <map>

#include "rules/world/ground_settling.h"
#include "rules/world/ground_types.h"

namespace {

using namespace GroundEditRules;

// A place on the ladder: of the ground itself, else of the rung that it stands on.
std::optional<std::size_t> rung_of(const std::vector<int>& ladder, int kw) {
    // The exact ground goes first, so a ladder may name a special look on a rung of its own;
    // otherwise the look counts as its general rung.
    for (const int wanted : {kw, rung_kw(kw)}) {
        const auto rung = std::find(ladder.begin(), ladder.end(), wanted);
        if (rung != ladder.end()) return static_cast<std::size_t>(rung - ladder.begin());
    }
    return std::nullopt;
}

std::optional<int> stepped(const SpellGround& ground, int kw, const GroundLadders& ladders) {
    const auto named = ladders.find(ground.ladder);
    const std::vector<int>& ladder = named == ladders.end() ? DEFAULT_LADDERS.at("height") : named->second;
    const auto rung = rung_of(ladder, kw);
    if (!rung) return std::nullopt;
    // On a ladder of 7, 2, 26 a step of 1 from 2 gives 26, while a step of 2 leaves the ladder and
    // gives nothing. The sum is made in 64 bits so that a huge step can't wrap round into the
    // ladder.
    const std::int64_t to = static_cast<std::int64_t>(*rung) + *ground.step;
    if (*ground.step == 0 || to < 0 || to >= static_cast<std::int64_t>(ladder.size())) return std::nullopt;
    return ladder[static_cast<std::size_t>(to)];
}

std::optional<int> turned(const SpellGround& ground, int kw) {
    // An entry for the exact ground wins over one for its rung, and ground.to serves only where
    // neither exists.
    if (const auto over = ground.over.find(kw); over != ground.over.end()) return over->second;
    const int rung = rung_kw(kw);
    const auto over = ground.over.find(rung);
    if (over == ground.over.end()) return ground.to;
    // Another look of the same ground keeps its look.
    return rung_kw(over->second) == rung ? std::nullopt : std::optional(over->second);
}

std::vector<Cell> cells_of(const std::vector<Change>& changes) {
    std::vector<Cell> cells;
    for (const Change& change : changes) cells.push_back(change.cell);
    return cells;
}

Plan refused(std::string_view reason) {
    Plan plan;
    plan.reason = reason;
    return plan;
}

// Every start that could be stood on still can, and those that reached each other still do.
bool still_joined(const AreaGrid& grid, const std::vector<Cell>& starts, const ReachLabels& before,
                  const ReachLabels& after) {
    // The first start of each old group settles its new group, and later ones must match it. If
    // two starts shared group 0 and are now in 0 and 3, the answer is false. Two old groups that
    // merge are fine.
    std::map<int, int> now;  // by the group of before
    for (const Cell& start : starts) {
        const int was = label_at(grid, before, start);
        // A start that could not be stood on before has nothing to lose and can't cause a refusal.
        if (was < 0) continue;
        const int is = label_at(grid, after, start);
        if (is < 0 || now.emplace(was, is).first->second != is) return false;
    }
    return true;
}

// Once nothing stands there any more that goes away again. A way through a chest is none: what is made beside it would
// shut it for good.
Plan plan_for_later(const Context& context, const std::vector<Change>& cells) {
    AreaGrid lasting = without_things(context.grid, context.passing, context.layer);
    for (const Spot& spot : context.solid) lasting.set_soft_block(spot.on(context.layer));
    // passing and solid are not carried over, so plan_cells does not come back here for this
    // context. The labels are left out too, because they were made for the grid with its things in
    // place.
    Context later(lasting, context.layer);
    later.doors = context.doors;
    later.ways_in = context.ways_in;
    later.bodies = context.bodies;
    return plan_cells(later, cells);
}

}  // namespace

std::vector<Cell> GroundEditRules::patch_cells(const Cell& centre, int side) {
    // Compared with the squared distance, so no roots are needed. Side 3 gives a cross of 5 cells;
    // side 5 allows up to 5 and drops only the four corners, where 4 + 4 = 8, leaving 21.
    const int reach = side / 2, farthest = side <= 1 ? 0 : side == 3 ? 1 : 5;
    std::vector<Cell> cells;
    for (int dy = -reach; dy <= reach; ++dy)
        for (int dx = -reach; dx <= reach; ++dx)
            if (dx * dx + dy * dy <= farthest) cells.push_back(centre + Step{dx, dy});
    return cells;
}

// Maps every look of ground to the one that stands for it on a ladder. The order of the tests
// matters: ground to swim in gives 19 even if it would also pass the liquid test further down.
// Unknown numbers count as 2.
int GroundEditRules::rung_kw(int kw) {
    if (kw == GroundTypes::NO_GROUND) return 0;
    if (!GroundTypes::is_kw(kw)) return 2;
    if (GroundTypes::is_swim(kw)) return 19;
    if (GroundTypes::is_mountain(kw)) return 52;
    const Trigram lower = GroundTypes::lower_of(kw);
    if (GroundTypes::is_liquid(kw) && lower == Trigram::WATER) return 7;
    return lower == Trigram::HEAVEN && GroundTypes::level_of(kw) == 1 && !GroundTypes::is_ramp(kw) ? 26 : 2;
}

std::optional<int> GroundEditRules::result_kw(const SpellGround& ground, int kw, const GroundLadders& ladders) {
    std::optional<int> result;
    if (ground.step)
        result = stepped(ground, kw, ladders);
    else if (ground.to)
        result = turned(ground, kw);
    // A step takes precedence over a target ground. A result outside 0 to 64, or equal to what is
    // there, counts as no change.
    return result && *result >= 0 && *result <= 64 && *result != kw ? result : std::nullopt;
}

GroundEditRules::Found GroundEditRules::cells_for(const Context& context, const Want& want) {
    Found found;
    for (const Cell& cell : patch_cells({want.centre.x, want.centre.y, context.layer}, want.ground.side)) {
        if (!context.grid.in_bounds(cell)) continue;
        const bool is_protected = context.protected_cells.contains(cell);
        // A cell that is both protected and not allowed counts as protected only, so each refused
        // cell is counted once.
        if (is_protected || (context.allowed && !context.allowed(cell))) {
            ++(is_protected ? found.skipped_protected : found.skipped_not_allowed);
            found.refused.push_back(cell);
            continue;
        }
        const int kw = context.grid.ground_at(cell);
        const std::optional<int> result = result_kw(want.ground, kw, context.ladders);
        const bool under_caster = want.caster && want.caster->same_spot(cell);
        // Lava is never made under the caster's own feet. Such a cell is passed over without being
        // counted as refused.
        if (result && !(under_caster && GroundTypes::is_lava(*result))) found.cells.push_back({cell, *result, kw});
    }
    return found;
}

GroundEditRules::Plan GroundEditRules::plan(const Context& context, const Want& want) {
    const int side = want.ground.side;
    if (side != 1 && side != 3 && side != 5) return refused("BAD_SIZE");
    Found found = cells_for(context, want);
    // One cell that can change is enough: the refused ones are dropped and the rest goes ahead.
    // The reasons below matter only if nothing is left, and protection is named first.
    if (!found.cells.empty()) {
        Plan plan = plan_cells(context, std::move(found.cells));
        plan.want = want;
        return plan;
    }
    if (found.skipped_protected > 0) return refused("PROTECTED");
    return refused(found.skipped_not_allowed > 0 ? "NOT_HERE" : "NOTHING");
}

GroundEditRules::Plan GroundEditRules::plan_cells(const Context& context, std::vector<Change> cells) {
    if (cells.size() > MAX_CELLS_PER_CAST && !context.force) return refused("TOO_MANY");
    // The change has to hold both now and once the things standing there are gone. The check works
    // on its own copy of the cells, and its refusal ends the plan before the work below begins.
    if (!context.force && !(context.passing.empty() && context.solid.empty()))
        if (Plan later = plan_for_later(context, cells); !later.ok()) return later;
    const AreaGrid& grid = context.grid;
    const std::vector<Cell> starts = context.starts();

    Plan plan;
    plan.layer = context.layer;
    plan.grid_version = grid.version;
    plan.before_labels = context.before_labels;
    const std::size_t size = static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height);
    // Labels passed in are reused only if they have one entry per cell of a layer; otherwise they
    // are made afresh.
    if (!plan.before_labels || plan.before_labels->size() != size)
        plan.before_labels = std::make_shared<const ReachLabels>(reach_labels(grid, context.layer, starts));

    AreaGrid after = grid.copy();
    for (Change& change : cells) {
        // A from that was set by cells_for is kept; changes given directly to plan_cells get the
        // present ground.
        if (!change.from) change.from = grid.ground_at(change.cell);
        after.set_ground(change.cell, change.kw);
    }
    plan.walk_same = same_walk(grid, after, cells_of(cells));
    // If walking is unaffected, both sides share one set of labels, which saves the second search
    // and makes still_joined unnecessary.
    plan.after_labels = plan.walk_same
                            ? plan.before_labels
                            : std::make_shared<const ReachLabels>(reach_labels(after, context.layer, starts));
    plan.door_labels = labels_of(after, *plan.after_labels, context.doors);
    if (!context.force && !plan.walk_same && !still_joined(grid, starts, *plan.before_labels, *plan.after_labels))
        return refused("WALLS_OFF");
    plan.cells = std::move(cells);
    // Moved only now, since the door labels above still read this grid.
    plan.after_grid = std::make_shared<const AreaGrid>(std::move(after));
    return recheck(context, std::move(plan));
}

std::string_view GroundEditRules::refusal_message(std::string_view reason) {
    static constexpr std::array<std::array<std::string_view, 2>, 8> SENTENCES = {{
        {"BAD_SIZE", "That is too much ground at once"},
        {"TOO_MANY", "That is too much ground at once"},
        {"NOT_HERE", "The ground here can't be shaped"},
        {"PROTECTED", "That ground must stay as it is"},
        {"NOTHING", "Nothing there would change"},
        {"NO_ROOM", "Someone there would have nowhere to stand"},
        {"WALLS_OFF", "That would cut someone off from the way out"},
        {"BUSY", "The ground needs a moment to settle"},
    }};
    for (const auto& [code, sentence] : SENTENCES)
        if (code == reason) return sentence;
    // A code without a sentence, the empty one included, gets this general answer.
    return "The ground will not change";
}

double GroundEditRules::bucket_after(double level, std::int64_t elapsed_ms) {
    const double seconds = static_cast<double>(std::max<std::int64_t>(0, elapsed_ms)) / 1000;
    // A clock that runs backwards counts as no time passed, so it never drains the bucket, and a
    // long wait fills it no further than BUCKET_BURST.
    return std::min(BUCKET_BURST, level + BUCKET_REFILL_PER_SEC * seconds);
}
