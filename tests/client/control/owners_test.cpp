// Who walks the body, who forbids it a step, who holds input back, and who is asked first when the player taps.
#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "client/control/controls.h"

namespace {

using testing::ElementsAre;

struct Owners : testing::Test {
    void SetUp() override { visitor.come(); }
    ClientMain& client() { return *visitor.realm.client; }
    Controls& controls() { return *client().controls; }

    Visitor visitor;
    std::vector<std::string> told;
};

TEST_F(Owners, HearThatTheirWalkIsOverWhoeverEndsIt) {
    // Each entry ends a walk by another road. The name beside it is what the walk's own callback
    // writes down, so a failure shows which road it was.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"another walk", [&] { controls().approach.begin({5, 5}, {}); }},
        {"a tap", [&] { controls().tap_walk.go_to({5, 5}); }},
        {"the stick", [&] { controls().steering.push_stick({50, 0}), visitor.realm.frame(); }},
        {"another mode", [&] { controls().set_mode(ControlMode::named("joystick")); }},
        {"a talk", [&] { controls().hold_back(Controls::TALK, true); }},
        {"the way out", [&] { client().forget_area(); }},
    };
    for (const auto& [what, end] : ends) {
        controls().approach.begin({8, 8}, {}, [&, name = what] { told.emplace_back(name); });
        end();
        // Taking the list out leaves it empty for the next round. One single entry means that the
        // owner heard of the end, and heard of it once.
        EXPECT_THAT(std::exchange(told, {}), ElementsAre(what));
        controls().let_go();
    }
}

TEST_F(Owners, ForbidAStepInTheOrderOfTheirNames) {
    LocalBody& body = *client().body;
    bool bars = true;
    // The carrying check is set first but asked second: the order is that of the names in
    // MoveChecks and not that of setting them. A check that returns true forbids the step.
    body.checks.set(MoveChecks::CARRYING, [&](const MoveRules::Move&) { return told.emplace_back("carrying"), false; });
    body.checks.set(MoveChecks::ARENA, [&](const MoveRules::Move& move) {
        told.push_back(Text::format("%d,%d to %d,%d", move.from.x, move.from.y, move.to.x, move.to.y));
        return bars;
    });
    const auto steps = [&] {
        const Cell from = body.record.grid_position;
        body.step(Way::EAST);
        return body.record.grid_position != from;
    };
    // The arena bars the step, so carrying is not even asked, and the body stays at (2, 2). That
    // is why the next step is told with the same two cells.
    EXPECT_FALSE(steps());
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("2,2 to 3,2"));
    bars = false;
    EXPECT_TRUE(steps());
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("2,2 to 3,2", "carrying"));

    // The update also sets the body back to (2, 2). A frozen body is held before any check is
    // asked, so told stays empty and only the log gives the reason. After 500 ms the status has
    // run out and the step goes through.
    visitor.update(R"({"entityId": "me", "x": 2, "y": 2, "layer": 0, "statuses": [{"id": "frozen", "left": 500}]})");
    EXPECT_FALSE(steps());
    EXPECT_FALSE(steps());
    EXPECT_TRUE(told.empty());
    EXPECT_TRUE(visitor.logged("intent_held reason=frozen"));
    visitor.realm.run_ms(500);
    EXPECT_TRUE(steps());
}

TEST_F(Owners, HoldInputBackEachForItself) {
    // Two reasons hold input back, and taking one away leaves the other in force. Input is free
    // only once the talk has let go as well.
    controls().hold_back(Controls::OPENING, true);
    controls().hold_back(Controls::TALK, true);
    controls().hold_back(Controls::OPENING, false);
    EXPECT_TRUE(controls().is_held_back());
    controls().tap_world({400, 200});
    EXPECT_TRUE(visitor.logged("tap_dropped path=tap_world dialogue=true modal=false"));
    controls().hold_back(Controls::TALK, false);
    EXPECT_FALSE(controls().is_held_back());
}

TEST_F(Owners, LetGoOfATapThatAPanelCovers) {
    controls().taps.set(TapTargets::HOUSE,
                        {.is_under = [](const glm::vec2&) { return true; },
                         .take = [this](const glm::vec2&) { return told.emplace_back("house"), true; }});
    // The press comes before the cover and the release after it. 100 ms of a mouse button make a
    // tap, as tapped=true in the log shows, but the cover is checked at the release, so the house
    // is not asked.
    controls().gestures.press(Gestures::LEFT_BUTTON, {400, 200}, 1000);
    controls().hold_back(Controls::COVER, true);
    controls().gestures.release(Gestures::LEFT_BUTTON, {400, 200}, 1100);
    EXPECT_TRUE(visitor.logged("tap_dropped tapped=true dialogue=false modal=true"));
    EXPECT_TRUE(told.empty());
}

// Each target says it is under the tap, so only the order and the answer of take decide.
TEST_F(Owners, AreAskedForATapPeopleFirst) {
    const auto add = [&](TapTargets::Who who, const char* name, bool takes) {
        controls().taps.set(who,
                            {.is_under = [](const glm::vec2&) { return true; },
                             .take = [this, name, takes](const glm::vec2&) { return told.emplace_back(name), takes; }});
    };
    // They are added in the reverse of the order in which they are asked. The person is asked
    // first and declines, the thing takes the tap, and so the house never hears of it.
    add(TapTargets::HOUSE, "house", true);
    add(TapTargets::THING, "thing", true);
    add(TapTargets::PERSON, "person", false);
    controls().tap_world({400, 200});
    EXPECT_THAT(told, ElementsAre("person", "thing"));
    EXPECT_TRUE(controls().tap_lands_on_thing({400, 200}));
    // The targets are the same as before, but while a talk holds input back, a tap lands on
    // nothing.
    controls().hold_back(Controls::TALK, true);
    EXPECT_FALSE(controls().tap_lands_on_thing({400, 200}));
}

}  // namespace
