// What steps leave on water and mud, and who minds that the ground changes below.
#include "client/area/ground_effects.h"

#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "rules/bodies/mud_rules.h"
#include "rules/world/ground_types.h"

namespace {

// Walks a body from one kind of ground to another and counts the rings and drops that this makes,
// then changes the ground under bodies that stand still. The counters only grow, so a step is
// judged by the difference before and after it. Ground messages go through the client's hear(),
// and the bodies' height, mud and swimming are read afterwards.
constexpr int LAWN = 2, LAKE = 19;

// Finds the lowest number from 1 up that fits, so the tests follow the rules' own tables. It
// doesn't return if no number fits.
template <class Test>
int ground_that(const Test& fits) {
    int kw = 1;
    while (!fits(kw)) ++kw;
    return kw;
}
const int SHALLOWS = ground_that([](int kw) { return MudRules::is_washing(kw) && !GroundTypes::is_swim(kw); });
const int MUD = ground_that([](int kw) { return MudRules::is_muddy(kw); });
const int LAVA = ground_that([](int kw) { return GroundTypes::is_lava(kw); });

std::string row(const std::string& id, int x, int y, const char* kind = "player") {
    return Text::format(R"({"entityId": "%s", "x": %d, "y": %d, "layer": 0, "kind": "%s"})", id, x, y, kind);
}

TEST(GroundEffects, ComeFromStepsThroughWaterAndMud) {
    const struct {
        const char* what;
        int from, to;
        std::size_t rings, drops;
        // These defaults let a case name its distance or kind only where it differs from a person
        // going one cell.
        int cells = 1;
        const char* kind = "player";
    } cases[] = {
        {"over grass", LAWN, LAWN, 0, 0},
        {"past lava", LAWN, LAVA, 0, 0},
        {"into the shallows", LAWN, SHALLOWS, 2, 10},
        {"through them", SHALLOWS, SHALLOWS, 1, 0},
        {"out of them", SHALLOWS, LAWN, 1, 0},
        {"out of them into mud", SHALLOWS, MUD, 1, 0},
        {"into mud", LAWN, MUD, 1, 7},
        {"on in it", MUD, LAWN, 0, 0},
        {"from the shallows into deep water", SHALLOWS, LAKE, 3, 10},
        {"on in it", LAKE, LAKE, 1, 0},
        {"and out", LAKE, SHALLOWS, 1, 6},
        {"through a door", LAWN, SHALLOWS, 0, 0, 4},
        {"over the water", LAWN, SHALLOWS, 0, 0, 1, "pigeon"},
    };
    std::vector<int> ground(20 * 10, LAWN);
    for (std::size_t y = 0; y < std::size(cases); ++y) {
        // Each case has a row of its own: four cells of the first ground, then six of the second.
        // The walker starts at x 3, the last cell of the first, so one step crosses the border.
        std::fill_n(ground.begin() + static_cast<int>(y) * 10, 4, cases[y].from);
        std::fill_n(ground.begin() + static_cast<int>(y) * 10 + 4, 6, cases[y].to);
    }
    Visitor visitor;
    // The height must match the 200 cells of ground, twenty rows of ten.
    visitor.area().set("height", 20);
    visitor.area().set("ground", Value::array(ground));
    visitor.come();

    // A swarm that doesn't exist has made nothing.
    const auto made = [&](const EffectSwarm* swarm) { return swarm ? swarm->made() : 0; };
    WaterFx& water = *visitor.client().ground_effects->water();
    for (int y = 0; y < static_cast<int>(std::size(cases)); ++y) {
        const auto& c = cases[y];
        const std::size_t rings = made(water.rings()), drops = made(water.drops());
        visitor.update(row("walker", 3, y, c.kind));
        EXPECT_EQ(made(water.rings()), rings) << c.what << ": nobody sees how it came there";
        // The door case goes four cells at once, from x 3 to 7, and must leave no trace, as nobody
        // walked that way.
        visitor.update(row("walker", 3 + c.cells, y, c.kind));
        EXPECT_EQ(made(water.rings()) - rings, c.rings) << c.what;
        EXPECT_EQ(made(water.drops()) - drops, c.drops) << c.what;
        // The walker has to leave, or its arrival in the next row would look like a move from this
        // one.
        visitor.update("");
    }
}

TEST(Footing, HearsOfGroundThatChangesUnderABody) {
    Visitor visitor(R"({"groundLive": true})");
    visitor.area().set("ground", Value::array(std::vector<int>(120, LAWN)));
    visitor.come();
    visitor.update(row("idler", 5, 5));
    const auto* const idler = dynamic_cast<PersonNode*>(visitor.node("idler"));
    const auto turn_into = [&](int kw) {
        // The cell (5, 5), on which the idler stands, gets the new ground, and the frame lets the
        // body take notice.
        visitor.hear("ground_changed", Text::format("{\"cells\": [0, 5, 5, %d]}", kw));
        visitor.realm.frame();
    };
    turn_into(MUD);
    EXPECT_EQ(idler->mud(), 1);
    turn_into(LAWN);
    EXPECT_EQ(idler->mud(), 1) << "only steps wear it off";
    // Deep water washes the mud off, and falling in makes ten drops, as many as a step into it
    // does.
    turn_into(LAKE);
    EXPECT_TRUE(idler->swimming());
    EXPECT_EQ(idler->mud(), 0);
    EXPECT_EQ(visitor.client().ground_effects->water()->drops()->made(), 10u);
    turn_into(LAWN);
    EXPECT_FALSE(idler->swimming());
}

TEST(WorldScene, LeavesSleepersInTheirBedsWhenTheGroundMoves) {
    // The override is shared by all views, so it is set before the visitor exists and reset at the
    // end. Here the heights are read right after the message, with no frame in between.
    AreaView::threads_override = false;
    Visitor visitor(R"({"groundLive": true})");
    visitor.come();
    visitor.update(row("idler", 5, 5) + R"(, {"entityId": "sleeper", "x": 6, "y": 5, "kind": "player", "pose": "asleep",
        "poseOn": {"id": "bed", "kind": "bed", "x": 6, "y": 5, "facing": "south"}})");
    // The sleeper lies on the bed's height, not the ground's. It is compared exactly later, since
    // even a small shift would mean that the ground had moved it.
    const float bed = visitor.node("sleeper")->position().y;
    EXPECT_GT(bed, 0.2f);
    visitor.hear("ground_changed", Text::format("{\"cells\": [0, 5, 5, %d]}", LAKE));
    EXPECT_LT(visitor.node("idler")->position().y, 0);
    EXPECT_EQ(visitor.node("sleeper")->position().y, bed);
    AreaView::threads_override.reset();
}

}  // namespace
