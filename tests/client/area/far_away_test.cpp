// An area that is far away: its answers come late, and some questions never reach it.
#include <gmock/gmock.h>

#include "client/area/visitor.h"
#include "rules/world/movement.h"
#include "scene/scene.h"

namespace {

// Measures how far bodies move from frame to frame while news and answers come late. Rows for
// others arrive unevenly and their nodes must still glide. The own body moves at once, while the
// answer handlers move a second record, the truth, by the same Movement rules and reply 300 ms
// later. Both records must agree in the end, and the corrections counted on the way show whether
// the client had guessed right.
constexpr std::int64_t ROUND_TRIP_MS = 300;

// The widest and the narrowest way that a node is seen to go in a frame.
struct Seen {
    // The least is the signed step along x, so a tug backwards makes it negative. The most is the
    // whole distance, height included. The start values lie beyond any real step, so the first
    // measured frame replaces them.
    float least = 1e9f, most = 0;
    glm::vec3 last{0};
    bool looks = false;

    void look(const EntityNode& node) {
        const glm::vec3 at = node.position();
        // The first look has nothing to compare with and just stores the place.
        if (std::exchange(looks, true)) {
            least = std::min(least, at.x - last.x);
            most = std::max(most, glm::distance(at, last));
        }
        last = at;
    }
};

struct FarAway : testing::Test {
    void come(int width) {
        // The width goes into the area's data before the hello, from which the client builds its
        // grid.
        visitor.area().set("width", width);
        visitor.come();
        visitor.client().scene->show_in(scene.root());
        scene.draws = false;
    }
    void frame() {
        // The realm goes first, so news that is due in this frame is already known when the scene
        // moves the nodes. The scene counts in seconds.
        visitor.realm.frame();
        scene.frame(TestRealm::FRAME_MS / 1000.0);
    }

    // Members are destroyed in reverse order, so the visitor, whose view is shown under this
    // scene's root, goes first.
    Scene scene;
    Visitor visitor;
};

TEST_F(FarAway, OthersWalkSmoothly) {
    // At 100 ms a cell the walker reaches x 59 within 6000 ms, the last column of this width.
    come(60);
    for (const std::int64_t step_ms : {165, 100}) {  // walking, and at a run
        Seen seen;
        for (std::int64_t ms = 0; ms < 6000; ms += TestRealm::FRAME_MS) {
            // Ten times a second, but not always in time.
            const bool comes = ms % 100 == (ms / 100 % 3 == 1 ? 40 : 0);
            const auto x = static_cast<int>(ms / step_ms);
            if (comes)
                visitor.update(Text::format(
                    "{\"entityId\": \"walker%d\", \"x\": %d, \"y\": 1, \"layer\": 0, \"kind\": \"player\"}", step_ms,
                    x));
            frame();
            // The first two seconds are left out, as the pace is still settling.
            if (ms > 2000) seen.look(*visitor.node(Text::format("walker%d", step_ms)));
        }
        // This is the share of a cell that an even walk covers in a frame: frames of 20 ms at 100
        // ms a cell would give 0.2, and allow 0.16 to 0.24.
        const float even = static_cast<float>(TestRealm::FRAME_MS) / static_cast<float>(step_ms);
        EXPECT_GT(seen.least, even * 0.8f) << step_ms;
        EXPECT_LT(seen.most, even * 1.2f) << step_ms;
        const auto& body = dynamic_cast<PersonNode&>(*visitor.node(Text::format("walker%d", step_ms)));
        EXPECT_EQ(body.running(), step_ms == 100);
    }
}

TEST_F(FarAway, TheOwnBodyAnswersAtOnceAndEndsWhereTheAreaHasIt) {
    come(30);
    ComplexItem truth = ComplexItem::player("me", "ada", {2, 2});
    int asked = 0, lost = 0;
    bool loses = false;
    visitor.realm.answers["move_intent"] = [&](const Value& intent) {
        // A lost question doesn't move the truth, so the two records part here. Questions are
        // counted in the losing round alone; every seventh is lost, which makes five in forty.
        if (loses && ++asked % 7 == 0) return ++lost, Reply::silence();
        Movement::try_move(truth, way_named(text_of(intent, "direction")), *visitor.client().area.grid);
        Reply reply{"intent_ack", Value::object({{"entityId", "me"},
                                                 {"seq", intent["seq"]},
                                                 {"x", truth.grid_position.x},
                                                 {"y", truth.grid_position.y},
                                                 {"layer", 0}})};
        // The truth has moved already, so the reply tells the place as it was when the question
        // came, not when the answer arrives.
        reply.after_ms = ROUND_TRIP_MS;
        return reply;
    };
    LocalBody& body = *visitor.client().body;
    // Both rounds use the same body and truth, so the second starts from where the first ended.
    // The corrections aren't reset, but the first round must leave them at 0.
    for (const bool losing : {false, true}) {
        loses = losing;
        Seen seen;
        for (int i = 0; i < 40; ++i) {
            const Cell before = body.record.grid_position;
            // Ten steps east and ten west, twice over, keep x between 2 and 12 while nothing is
            // lost.
            body.step(i % 20 < 10 ? Way::EAST : Way::WEST);
            EXPECT_NE(body.record.grid_position, before);
            for (int frames = 0; frames < 9; ++frames) {
                frame();
                seen.look(*body.node());
            }
        }
        // These frames let the last answers arrive, so that nothing is pending when the records
        // are compared.
        for (int i = 0; i < 50; ++i) frame();
        EXPECT_EQ(body.record.grid_position, truth.grid_position);
        EXPECT_TRUE(body.pending.empty());
        EXPECT_LT(seen.most, 0.35f);  // also where it is put right, it walks
        if (!losing) EXPECT_EQ(body.corrections, 0);
    }
    EXPECT_GT(lost, 2);
    // A lost step costs at least one correction and at most two, so one loss must not set off a
    // chain of them.
    EXPECT_GE(body.corrections, lost);
    EXPECT_LE(body.corrections, 2 * lost);
}

// A lake lies across the way, from x 8 to 12.
struct FarLake : FarAway {
    // Ground and rules must be set before come(), so they are set here and the tests start with
    // the client already in the area.
    FarLake() {
        constexpr int WIDTH = 30, HEIGHT = 12, GRASS = 2, DEEP = 19;
        Value ground = Value::array();
        for (int i = 0; i < WIDTH * HEIGHT; ++i) ground.push(i % WIDTH >= 8 && i % WIDTH <= 12 ? DEEP : GRASS);
        visitor.area().set("ground", ground);
        visitor.area().set("rules", Value::array({"jump"}));
        come(WIDTH);
    }
};

TEST_F(FarLake, TheOwnBodyJumpsAndSwimsWithoutATug) {
    ComplexItem truth = ComplexItem::player("me", "ada", {2, 2});
    const auto judge = [&](bool jumps) {
        // The handler outlives the call to judge(), so it needs its own copy of jumps. The rest
        // belongs to the test and can be referred to.
        return [&, jumps](const Value& intent) {
            const AreaGrid& grid = *visitor.client().area.grid;
            const Way way = way_named(text_of(intent, "direction"));
            jumps ? Movement::try_jump(truth, way, grid, false) : Movement::try_move(truth, way, grid);
            Reply reply{"intent_ack", Value::object({{"entityId", "me"},
                                                     {"seq", intent["seq"]},
                                                     {"x", truth.grid_position.x},
                                                     {"y", truth.grid_position.y},
                                                     {"layer", 0}})};
            reply.after_ms = ROUND_TRIP_MS;
            return reply;
        };
    };
    visitor.realm.answers["move_intent"] = judge(false);
    visitor.realm.answers["jump_intent"] = judge(true);

    LocalBody& body = *visitor.client().body;
    Seen seen;
    bool flew = false, swam = false;
    const auto watch = [&](std::int64_t for_ms) {
        for (std::int64_t ms = 0; ms < for_ms; ms += TestRealm::FRAME_MS) {
            frame();
            seen.look(*body.node());
            // The flags stay set once they are true, so a short flight or swim between two checks
            // isn't missed.
            flew |= body.node()->in_flight();
            swam |= body.node()->swimming();
        }
    };
    body.jump(Way::EAST);
    watch(600);
    EXPECT_EQ(body.record.grid_position, Cell(4, 2));
    // The jump ended at x 4, so twelve steps lead through the water and out to x 16. They follow
    // each other faster than answers come back, so several moves may be unanswered at a time.
    for (int i = 0; i < 12; ++i) {
        body.step(Way::EAST);
        watch(260);
    }
    watch(1000);
    EXPECT_TRUE(flew && swam);
    EXPECT_FALSE(body.node()->swimming());
    EXPECT_EQ(body.record.grid_position, Cell(16, 2));
    EXPECT_EQ(truth.grid_position, Cell(16, 2));
    EXPECT_EQ(body.corrections, 0);
    EXPECT_GE(seen.least, 0);
    EXPECT_LT(seen.most, 0.35f);
}

TEST_F(FarLake, OthersJumpAndSwimWithoutATug) {
    const auto row = [](int x) {
        return Text::format(R"({"entityId": "eve", "x": %d, "y": 1, "layer": 0, "kind": "player"})", x);
    };
    visitor.update(row(2));
    frame();
    auto& eve = dynamic_cast<PersonNode&>(*visitor.node("eve"));
    visitor.hear("entity_jumped", R"({"entityId": "eve", "from": {"x": 2, "y": 1}, "to": {"x": 4, "y": 1}})");
    EXPECT_TRUE(eve.in_flight());
    Seen seen;
    bool swam = false;
    for (std::int64_t ms = 0; ms < 5000; ms += TestRealm::FRAME_MS) {
        // The row stays at x 4 until 840 ms, to let the jump end. Without the lower bound of 0 the
        // first rows would say x 2 and pull her back.
        if (ms % 100 == (ms / 100 % 3 == 1 ? 40 : 0))
            visitor.update(row(4 + static_cast<int>(std::max<std::int64_t>(0, ms - 600) / 240)));
        frame();
        seen.look(eve);
        swam |= eve.swimming();
    }
    EXPECT_TRUE(swam);
    EXPECT_FALSE(eve.swimming());
    EXPECT_GE(seen.least, 0);
    EXPECT_LT(seen.most, 0.35f);
}

}  // namespace
