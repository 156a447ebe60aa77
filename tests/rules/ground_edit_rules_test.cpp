// Shaping ground: what changes, whom it moves, and what may not happen.
#include "rules/world/ground_settling.h"

#include <gmock/gmock.h>

#include "grids.h"
#include "rules/world/ways.h"

using GroundEditRules::Body;
using GroundEditRules::Context;
using GroundEditRules::Fate;
using GroundEditRules::Plan;
using GroundEditRules::Want;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// The default door and flood start of the contexts below. It lies on the west edge, so with a
// ridge at x = 6 the west is the side that counts as joined.
constexpr Cell DOOR{0, 8};

// Ground that becomes one fixed kw, whatever was there. The default side of 3 gives a plus of five
// cells, so a test that means a single cell must pass 1.
SpellGround to(int kw, int side = 3) {
    SpellGround ground;
    ground.to = kw;
    ground.side = side;
    return ground;
}

// Ground that moves along a ladder by a number of rungs, upwards when positive. Unlike to(), it
// covers one cell unless told otherwise.
SpellGround by(int step, int side = 1) {
    SpellGround ground;
    ground.step = step;
    ground.side = side;
    return ground;
}

// Grass with a door in the west, and no other way in.
AreaGrid glade() {
    AreaGrid grid(16, 16);
    grid.set_portal(DOOR, {});
    return grid;
}

// The same with a ridge that is open at one place.
AreaGrid ridge() {
    AreaGrid grid = glade();
    // The ridge fills the column x = 6 but for y = 5, so (6, 5) is the one link between west and
    // east. Tests that close this gap rely on there being no second one.
    for (int y = 0; y < 16; ++y)
        if (y != 5) grid.set_ground({6, y}, 52);
    return grid;
}

Context at(const AreaGrid& grid, std::vector<Body> bodies = {}, std::vector<Cell> doors = {DOOR}) {
    Context context(grid);
    context.doors = std::move(doors);
    context.bodies = std::move(bodies);
    return context;
}

// Gives the targets in the order of the plan's moves, so a comparison also checks which body got
// the first choice.
std::vector<Cell> moved_to(const Plan& plan) {
    std::vector<Cell> cells;
    for (const auto& move : plan.moves) cells.push_back(move.to);
    return cells;
}

}  // namespace

TEST(GroundEditRules, GroundBecomesWhatTheSpellSays) {
    // The pairs in over replace the usual result for ground that is there already: with 7 to 19,
    // water cast on 7 gives 19 and not 7 again. The ground is looked up by its rung, which is why
    // 29 also gives 19.
    SpellGround water = to(7), deeper = to(7);
    water.over = {{7, 19}};
    // The pair 19 to 19 stops the deepening. Without a pair for it, 19 would become 7, as 2 does,
    // and the water would get shallower. 54 and 60 share that rung and so stay too.
    deeper.over = {{7, 19}, {19, 19}};
    SpellGround other_ladder = by(1), nothing;
    // An unknown ladder name falls back to the usual ladder: 2 still goes up to 26.
    other_ladder.ladder = "nobody-knows";
    // Stands for an empty result. It must be a number that is no ground, or a real change could
    // pass for none.
    constexpr int SAME = -1;
    const struct {
        const char* what;
        SpellGround ground;
        std::vector<std::pair<int, int>> results;
    } cases[] = {
        {"mountain", to(52), {{2, 52}, {52, SAME}}},
        {"water, and deeper", water, {{7, 19}, {29, 19}, {2, 7}}},
        {"no deeper than deep", deeper, {{19, SAME}, {54, SAME}, {60, SAME}, {7, 19}, {29, 19}, {47, 19}, {2, 7}}},
        {"grass", to(2), {{46, 2}, {36, 2}, {0, 2}, {52, 2}}},
        {"a hole", to(0), {{2, 0}, {0, SAME}}},
        {"up",
         by(1),
         {{0, 19},
          {19, 7},
          {7, 2},
          {2, 26},
          {26, 52},
          {52, SAME},
          {29, 2},
          {60, 7},
          {56, SAME},
          {33, SAME},
          {1, 52},
          {3, 26},
          {9, 26},
          {10, 26},
          {36, 26},
          {48, 26},
          {30, 26}}},
        {"down",
         by(-1),
         {{52, 26},
          {26, 2},
          {2, 7},
          {7, 19},
          {19, 0},
          {0, SAME},
          {29, 19},
          {60, 0},
          {56, 26},
          {15, 26},
          {1, 2},
          {3, 7},
          {48, 7}}},
        {"two at once, or not at all", by(2), {{2, 52}, {26, SAME}}},
        {"no step", by(0), {{2, SAME}}},
        {"a step on a ladder that is not there", other_ladder, {{2, 26}}},
        {"nothing", nothing, {{2, SAME}}},
        {"no such ground", to(65), {{2, SAME}}},
    };
    // The rungs run 0, 19, 7, 2, 26, 52 from the bottom up. A step counts from the rung that a
    // ground belongs to, so 60 goes up to 7 as 19 does. A step past either end gives no result
    // instead of a shorter step: two up from 26 would need a rung above 52.
    for (const auto& c : cases)
        for (const auto& [from, result] : c.results)
            EXPECT_EQ(GroundEditRules::result_kw(c.ground, from).value_or(SAME), result) << c.what << " on " << from;
    // A ladder that is there but has no rungs gives no result, unlike an unknown name, which falls
    // back.
    EXPECT_EQ(GroundEditRules::result_kw(by(1), 2, {{"height", {}}}), std::nullopt);
    EXPECT_EQ(GroundEditRules::rung_kw(43), 26);
}

TEST(GroundEditRules, ChangesThePatchAndLeavesOutWhatItMust) {
    const AreaGrid grid = glade();
    const Cell middle{8, 8};
    const auto plan = [&](const Cell& centre, const SpellGround& ground, auto change) {
        // Each case gets its own context and want, so what one change sets can't leak into the
        // next case.
        Context context = at(grid);
        Want want{centre, ground, {}};
        change(context, want);
        return GroundEditRules::plan(context, want);
    };
    using Change = std::function<void(Context&, Want&)>;
    const auto as_it_is = [](Context&, Want&) {};
    const auto with_protected = [&](Context& context, Want&) { context.protected_cells.insert(middle); };
    // Of the plus around (8, 8), only its west arm (7, 8) has x below 8, hence one cell. What lies
    // outside is left out, and the rest of the patch still changes.
    const auto west_only = [](Context& context, Want&) {
        context.allowed = [](const Cell& cell) { return cell.x < 8; };
    };
    const auto nowhere = [](Context& context, Want&) { context.allowed = [](const Cell&) { return false; }; };
    // The caster stands on the west arm of the plus. Lava leaves that cell out and changes four,
    // while a mountain takes all five, since a body can be moved off it.
    const auto beside = [](Context&, Want& want) { want.caster = Cell{7, 8}; };
    const struct {
        const char* what;
        Cell centre;
        SpellGround ground;
        Change change;
        // Side 5 is a square of 25 without its four corners, so 21. At the corner of the world a
        // quarter of it is left: 3 by 3 without one corner, so 8.
        std::size_t cells;
        // An empty reason means the plan holds. The reason for an empty patch depends on what
        // emptied it: kept cells give PROTECTED, a refusing allowed gives NOT_HERE, and the others
        // here give NOTHING.
        const char* reason;
    } cases[] = {
        {"one", middle, to(52, 1), as_it_is, 1, ""},
        {"a plus", middle, to(52, 3), as_it_is, 5, ""},
        {"a disc", middle, to(52, 5), as_it_is, 21, ""},
        {"at the corner of the world", {15, 15}, to(52, 5), as_it_is, 8, ""},
        {"no such size", middle, to(52, 4), as_it_is, 0, "BAD_SIZE"},
        {"as it is already", middle, to(2, 3), as_it_is, 0, "NOTHING"},
        {"off the world", {40, 40}, to(52, 3), as_it_is, 0, "NOTHING"},
        {"a kept cell in it", middle, to(52, 3), with_protected, 4, ""},
        {"a kept cell alone", middle, to(52, 1), with_protected, 0, "PROTECTED"},
        {"partly not here", middle, to(52, 3), west_only, 1, ""},
        {"not here", middle, to(52, 3), nowhere, 0, "NOT_HERE"},
        {"lava, but not under the caster", middle, to(36, 3), beside, 4, ""},
        {"a mountain under the caster", middle, to(52, 3), beside, 5, ""},
        {"lava under the caster alone", {7, 8}, to(30, 1), beside, 0, "NOTHING"},
    };
    for (const auto& c : cases) {
        const Plan done = plan(c.centre, c.ground, c.change);
        EXPECT_EQ(done.reason, c.reason) << c.what;
        EXPECT_EQ(done.cells.size(), c.cells) << c.what;
    }
    EXPECT_EQ(grid.version, glade().version);  // planning changes nothing
}

TEST(GroundEditRules, AListOfChangesMayBeForced) {
    const AreaGrid grid = glade();
    std::vector<GroundEditRules::Change> cells;
    // Two rows of eleven cells, x from 2 to 12, which is one more than the 21 of the largest disc.
    // Taking one away below brings the list just within the limit.
    for (int i = 0; i < 22; ++i) cells.push_back({{2 + i % 11, i / 11}, 7, {}});
    Context context = at(grid);
    EXPECT_EQ(GroundEditRules::plan_cells(context, cells).reason, "TOO_MANY");
    context.force = true;
    const Plan forced = GroundEditRules::plan_cells(context, cells);
    EXPECT_TRUE(forced.ok());
    EXPECT_EQ(forced.cells.front().from, 2);
    context.force = false;
    cells.pop_back();
    const Plan plan = GroundEditRules::plan_cells(context, cells);
    EXPECT_TRUE(plan.ok() && plan.walk_same);  // one wades through water as one walks on grass
    // Where walking stays the same, the groups of joined cells must stay the same as well.
    EXPECT_EQ(plan.after_labels, plan.before_labels);
}

TEST(GroundEditRules, DoorsStayJoined) {
    const AreaGrid grid = ridge();
    const Cell gap{6, 5};
    // The second door lies east of the ridge, so the two are joined through the gap alone.
    const Context two_doors = at(grid, {}, {DOOR, {15, 5}});
    EXPECT_EQ(GroundEditRules::plan(two_doors, {gap, to(52, 1), {}}).reason, "WALLS_OFF");
    EXPECT_EQ(GroundEditRules::plan(two_doors, {DOOR, to(0, 1), {}}).reason, "");  // a door stays open over a hole

    Context forced = two_doors;
    forced.force = true;
    const Plan plan = GroundEditRules::plan(forced, {gap, to(52, 1), {}});
    EXPECT_TRUE(plan.ok());
    // Forcing skips the refusal but still reports the split. The doors are flooded in their order,
    // so the west door opens group 0 and the east door, no longer reached from it, opens group 1.
    EXPECT_EQ(plan.door_labels, (GroundEditRules::LabelSet{0, 1}));
    // The labels in the plan must match a fresh flood of the grid as it will be, since later
    // checks build on them.
    EXPECT_EQ(*plan.after_labels, GroundEditRules::reach_labels(*plan.after_grid, 0, forced.doors));
    // The mountain is only in the plan's own after_grid. The grid that was passed in still has
    // grass in the gap.
    EXPECT_EQ(grid.ground_at(gap), 2);

    // A way in that could be stood on still can.
    Context way_in = at(grid);
    way_in.ways_in = {{12, 12}};
    // Here the way in itself becomes a mountain. In the next check its cell stays as it is but is
    // cut off from the door, and both count as walled off.
    EXPECT_EQ(GroundEditRules::plan(way_in, {{12, 12}, to(52, 1), {}}).reason, "WALLS_OFF");
    EXPECT_EQ(GroundEditRules::plan(way_in, {gap, to(52, 1), {}}).reason, "WALLS_OFF");
    // Parts that were apart may come together.
    EXPECT_EQ(GroundEditRules::plan(two_doors, {{6, 9}, to(2, 1), {}}).reason, "");
}

// A mountain stays when the tower beside it has fallen.
TEST(GroundEditRules, DoorsRelyOnNoTower) {
    // With mountains at (5, 4) and (5, 6), the tower on (5, 5) fills the last way from the west to
    // the gap. East and west are then apart already, and closing the gap parts nothing more.
    AreaGrid grid = ridge();
    const Cell tower{5, 5}, gap{6, 5};
    grid.set_soft_block(tower);
    for (const Cell& beside : {Cell(5, 4), Cell(5, 6)}) grid.set_ground(beside, 52);
    Context context = at(grid, {{"p-ada", {10, 5}, true}}, {DOOR, {15, 5}});
    EXPECT_TRUE(plan(context, {gap, to(52, 1), {}}).ok());
    // Cells in passing are judged as if nothing stood on them. The way through (5, 5) then counts
    // as open, so a mountain in the gap would break it.
    context.passing = {tower};
    EXPECT_EQ(plan(context, {gap, to(52, 1), {}}).reason, "WALLS_OFF");
}

TEST(GroundEditRules, BodiesStepAside) {
    const AreaGrid open = glade(), parted = ridge();
    // Both stand on the same cell, so the case with the two of them shows that the second doesn't
    // get the place the first took.
    const Body player{"p", {8, 8}, true}, creature{"c", {8, 8}};
    // The last flag of absent says that the player is away. Such a player is not held to be cut
    // off, while beyond, on the same cell, stops the plan.
    const Body beyond{"p", {10, 5}, true}, absent{"p", {10, 5}, true, false}, in_gap{"p", {6, 5}, true};
    const struct {
        const char* what;
        const AreaGrid& grid;
        std::vector<Body> bodies;
        Cell centre;
        SpellGround ground;
        // A mountain of side 3 covers the four straight neighbours of (8, 8), so the nearest free
        // cells are the diagonal ones, with (7, 7) first and (9, 7) next. A body on water or lava
        // stays, since those can be walked on.
        std::vector<Cell> moved;
        const char* reason;
    } cases[] = {
        {"off a mountain, to its nearest corner", open, {player}, {8, 8}, to(52), {{7, 7}}, ""},
        {"out of a hole, to the north", open, {player}, {8, 8}, to(0, 1), {{8, 7}}, ""},
        {"not out of lava or water", open, {player}, {8, 8}, to(30), {}, ""},
        {"not out of deep water", open, {player}, {8, 8}, to(19), {}, ""},
        {"creatures too", open, {creature}, {8, 8}, to(52), {{7, 7}}, ""},
        {"not to one place", open, {player, creature}, {8, 8}, to(52), {{7, 7}, {9, 7}}, ""},
        {"a player cut off", parted, {beyond}, {6, 5}, to(52, 1), {}, "WALLS_OFF"},
        {"one who is away", parted, {absent}, {6, 5}, to(52, 1), {}, ""},
        {"to the side of the door", parted, {in_gap}, {6, 5}, to(52, 1), {{5, 5}}, ""},
    };
    for (const auto& c : cases) {
        // The default context has its only door in the west. So whoever stands in the gap steps to
        // (5, 5) and not to (7, 5), which is just as near but would be cut off.
        const Plan plan = GroundEditRules::plan(at(c.grid, c.bodies), {c.centre, c.ground, {}});
        EXPECT_EQ(plan.reason, c.reason) << c.what;
        EXPECT_EQ(moved_to(plan), c.moved) << c.what;
    }

    // Somebody walked onto the patch after it was planned.
    const Plan planned = GroundEditRules::plan(at(open), {{8, 8}, to(52), {}});
    EXPECT_THAT(planned.moves, IsEmpty());
    EXPECT_TRUE(planned.is_of(open));
    EXPECT_EQ(planned.want->centre, Cell(8, 8));
    // The plan was made without bodies and has no moves. Checking it again with the player on the
    // patch works out the missing move and needs no new want.
    EXPECT_THAT(moved_to(GroundEditRules::recheck(at(open, {player}), planned)), ElementsAre(Cell(7, 7)));
    AreaGrid changed = open;
    // One edit anywhere, even far from the patch, makes the plan belong to another grid. The copy
    // leaves the first grid as it was.
    changed.set_walkable({0, 0}, false);
    EXPECT_FALSE(planned.is_of(changed));
}

TEST(GroundEditRules, NowhereToStand) {
    // The whole world is one cell, so a mountain there leaves no place at all. When forced, the
    // plan holds and the body gets no move.
    const AreaGrid rock(1, 1);
    Context context = at(rock, {{"p", {0, 0}, true}}, {});
    EXPECT_EQ(GroundEditRules::plan(context, {{0, 0}, to(52, 1), {}}).reason, "NO_ROOM");
    context.force = true;
    const Plan forced = GroundEditRules::plan(context, {{0, 0}, to(52, 1), {}});
    EXPECT_TRUE(forced.ok());
    EXPECT_THAT(forced.moves, IsEmpty());

    // With one place left, two may share it.
    const AreaGrid ledge = grid_of({"..^"});
    // Once (0, 0) is a mountain, (1, 0) is the one cell left. Sharing is better than NO_ROOM, but
    // it comes after free cells, as the case with two bodies above shows.
    const Context crowd = at(ledge, {{"a", {0, 0}}, {"b", {0, 0}}}, {});
    EXPECT_THAT(moved_to(GroundEditRules::plan(crowd, {{0, 0}, to(52, 1), {}})), ElementsAre(Cell(1, 0), Cell(1, 0)));
}

TEST(GroundEditRules, ReachFollowsTheWaysThatBodiesWalk) {
    const struct {
        const char* what;
        AreaGrid grid;
        std::vector<Cell> starts;
        // One label for each cell, row by row, so cell (x, y) is at y * width + x. A cell that no
        // start reaches has -1, even if it could be walked on.
        std::vector<int> labels;
    } cases[] = {
        {"between two things", grid_of({".T", "b."}), {{0, 0}}, {0, -1, -1, 0}},
        {"not past a wall", grid_of({".#", "b."}), {{0, 0}}, {0, -1, -1, -1}},
        {"not past a mountain", grid_of({".T", "^."}), {{0, 0}}, {0, -1, -1, -1}},
        {"by a ramp", grid_of({"./+"}), {{0, 0}}, {0, 0, 0}},
        {"not up a step", grid_of({".+"}), {{0, 0}}, {0, -1}},
        {"not from a ramp's side", grid_of({"./+", "..."}), {{0, 1}}, {0, 0, 0, 0, 0, 0}},
        {"nor over its corner", grid_of({"^/+", "..^"}), {{0, 1}}, {-1, -1, -1, 0, 0, -1}},
        {"groups count from the first that opens one",
         grid_of({".#.#."}),
         {{1, 0}, {9, 9}, {4, 0}, {0, 0}, {4, 0}},
         {1, -1, -1, -1, 0}},
        {"through a door", grid_of({".D."}), {{2, 0}}, {0, 0, 0}},
    };
    // In the case with groups, the wall at (1, 0) and the cell off the grid open no group and use
    // up no number. So (4, 0) gets 0 and (0, 0) gets 1, and naming (4, 0) again changes nothing.
    for (const auto& c : cases) EXPECT_EQ(GroundEditRules::reach_labels(c.grid, 0, c.starts), c.labels) << c.what;
    // The grid has no floor 7. The result still has one entry for each cell, so it can be indexed
    // as usual.
    EXPECT_THAT(GroundEditRules::reach_labels(AreaGrid(2, 1), 7, {{0, 0}}), ElementsAre(-1, -1));

    // One step and the flood have one rule, and every way leads back.
    const AreaGrid grid = grid_of({"./+b", "..^.", "T#.o", "~w.-"});
    for (int at = 0; at < 16; ++at)
        for (const Way way : WAYS) {
            const Cell from{at % 4, at / 4}, next = from + step_of(way);
            // Neither a blocked cell nor a refused step says anything about the flood, so both are
            // passed over.
            if (!grid.is_walkable(from) || !Ways::may_step(grid, from, way)) continue;
            const auto labels = GroundEditRules::reach_labels(grid, 0, {from});
            EXPECT_EQ(GroundEditRules::label_at(grid, labels, next), 0) << from << " to " << next;
            // Groups only make sense if steps can be taken back. Otherwise the labels would depend
            // on which end the flood began from.
            EXPECT_TRUE(Ways::may_step(grid, next, way_of(-step_of(way)))) << next << " to " << from;
        }
}

TEST(GroundEditRules, ThingsOnChangedGround) {
    const AreaGrid grid = grid_of({"..~~ww", "+l^o.D", "./+..."});
    const struct {
        const char* what;
        // All the cells that the thing covers. They are judged together: a rug with both cells in
        // deep water sinks, but with one of them on grass it comes apart.
        std::vector<Cell> cells;
        const char* kind;
        // Matters in deep water, where a chest that swims floats and a cauldron that doesn't comes
        // apart. It doesn't save a thing from lava.
        bool swims;
        Fate fate;
    } cases[] = {
        {"a chest on grass", {{0, 0}}, "chest", true, Fate::STAY},
        {"a chest in deep water", {{2, 0}}, "chest", true, Fate::FLOAT},
        {"a cauldron there", {{2, 0}}, "cauldron", false, Fate::APART},
        {"a rug there", {{2, 0}, {3, 0}}, "rug-golden-sun", true, Fate::SINK},
        {"a rug half in it", {{1, 0}, {2, 0}}, "rug-golden-sun", true, Fate::APART},
        {"a rug in shallows", {{4, 0}, {5, 0}}, "rug-golden-sun", true, Fate::APART},
        {"a chest in shallows", {{4, 0}}, "chest", true, Fate::STAY},
        {"on lava", {{1, 1}}, "chest", true, Fate::BURN},
        {"on a mountain", {{2, 1}}, "chest", true, Fate::APART},
        {"over a hole", {{3, 1}}, "chest", true, Fate::APART},
        {"in a door", {{5, 1}}, "chest", true, Fate::APART},
        {"off the world", {{6, 1}}, "chest", true, Fate::APART},
        {"over two levels", {{0, 1}, {0, 2}}, "table", true, Fate::APART},
        {"half on a ramp", {{0, 2}, {1, 2}}, "table", true, Fate::APART},
        {"small, on a ramp", {{1, 2}}, "chest", true, Fate::STAY},
        {"nothing at all", {}, "", true, Fate::STAY},
    };
    // A table needs all its cells on one level and off ramps, while a chest of one cell may stand
    // on a ramp. A thing without cells stays, so an empty list is no fault.
    for (const auto& c : cases)
        EXPECT_EQ(GroundEditRules::thing_fate(grid, c.cells, c.kind, c.swims), c.fate) << c.what;
}

TEST(GroundEditRules, TheBucketFillsWithTime) {
    const struct {
        double level;
        std::int64_t elapsed_ms;
        double after;
    } cases[] = {{0, 2000, 10}, {45, 60000, 50}, {20, -5000, 20}, {-10, 1000, -5}};
    // The bucket gains 5 for each second and stops at 50: 45 and a minute give 50, not 345. A
    // clock that runs backwards takes nothing away, and a level below zero fills up from there, so
    // -10 is -5 after a second.
    for (const auto& c : cases) EXPECT_EQ(GroundEditRules::bucket_after(c.level, c.elapsed_ms), c.after);
}
