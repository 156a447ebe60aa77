// The client walks through the real village with keys and taps: the area must agree with every step.
#include "client/area/entities.h"
#include "client/area/footing.h"
#include "slow_line.h"
#include "walker.h"

namespace {

struct Walking : RealRealm {
    Walking() { guests = {&walker}; }
    void enter(Walker& who) {
        who.enter();
        ASSERT_TRUE(until([&] { return who.is_in("The Village of Tev") && who.client->body->node(); }));
    }
    void wait_ms(std::int64_t ms) {
        const std::int64_t end_ms = Clock::now_ms() + ms;
        until([&] { return Clock::now_ms() >= end_ms; });
    }
    void press(std::initializer_list<Key> keys, bool down) {
        for (const Key key : keys)
            for (Guest* guest : guests) static_cast<Walker*>(guest)->key(key, down);
    }
    void hold(std::initializer_list<Key> keys, std::int64_t ms) {
        press(keys, true);
        wait_ms(ms);
        press(keys, false);
    }
    bool go_to(const Cell& cell) {
        return walker.client->controls->tap_walk.go_to(cell) && until([&] { return walker.client->me.cell == cell; });
    }
    // As if each had come through a door with it.
    void lay_on_bodies(std::initializer_list<Value> statuses) {
        const Value* status = statuses.begin();
        rewrite_accounts([&](Value& account) {
            account.set("body", Value::object({{"entityId", account["bodyId"]},
                                               {"accountId", account["id"]},
                                               {"statuses", Value::array({*status++})}}));
        });
    }

    Walker walker{director()};
};

TEST_F(Walking, AsksForNothingThatIsRefused) {
    sign_up(walker, "rowan");
    enter(walker);
    const Cell start = walker.cell();
    walker.key(Key::S, true);
    EXPECT_TRUE(until([&] { return walker.cell().y >= start.y + 4; }));
    walker.key(Key::S, false);
    for (int i = 0; i < 30; ++i) hold({i % 2 ? Key::A : Key::D}, 90);  // more often than the pace allows
    hold({Key::SHIFT_LEFT, Key::D}, 10'000);  // into trees, through the brook, until the breath is gone
    hold({Key::W, Key::A}, 1000);

    EXPECT_TRUE(go_to({24, 12})) << walker.cell();  // up the square, between the lamps
    EXPECT_TRUE(go_to({8, 17})) << walker.cell();   // up the hill, by its ramp
    EXPECT_TRUE(go_to({31, 17})) << walker.cell();  // into the pond
    EXPECT_TRUE(walker.client->footing->swims);
    EXPECT_TRUE(go_to({34, 30})) << walker.cell();
    EXPECT_TRUE(go_to(start)) << walker.cell();
    walker.key(Key::SPACE, true);
    walker.key(Key::SPACE, false);
    wait_ms(700);

    EXPECT_EQ(walker.refusals, "");
    EXPECT_EQ(walker.client->body->corrections, 0);
    EXPECT_EQ(walker.cell(), walker.client->me.cell);
}

TEST_F(Walking, LeapsAsFastAsTheButtonIsTappedOverAnUnsteadyLine) {
    walker.open_line = [](const std::string& url) {
        return std::make_unique<SlowLine>(open_socket(url), SlowLine::Delay{0, 120});
    };
    sign_up(walker, "rowan");
    enter(walker);
    LocalBody& body = *walker.client->body;
    int leaps = 0;
    for (const std::int64_t end_ms = Clock::now_ms() + 12'000; Clock::now_ms() < end_ms; wait_ms(92)) {
        const Cell from = walker.cell();
        walker.key(Key::SPACE, true);
        walker.key(Key::SPACE, false);
        if (walker.cell() == from) continue;
        ++leaps;
        body.facing = body.facing == Way::SOUTH ? Way::NORTH : Way::SOUTH;  // and back
    }
    wait_ms(500);
    EXPECT_GT(leaps, 20);
    EXPECT_EQ(walker.refusals, "");
    EXPECT_EQ(body.corrections, 0);
}

TEST_F(Walking, KeepsThePaceOfSlowAndSwiftBodies) {
    Walker swift(director());
    guests = {&walker, &swift};
    sign_up(walker, "rowan");
    sign_up(swift, "wrenny");
    lay_on_bodies({Value::object({{"id", "slowed"}, {"leftMs", 9000}, {"amount", 0.5}}),
                   Value::object({{"id", "swift"}, {"leftMs", 9000}, {"amount", 1.5}})});
    enter(walker);
    enter(swift);
    press({Key::S}, true);
    EXPECT_TRUE(until([&] { return swift.steps >= 6; }));
    press({Key::S}, false);
    EXPECT_LT(walker.steps, swift.steps - 1);
    const auto feels = [](const Walker& who) { return !who.client->body->statuses.empty(); };
    while (feels(walker) || feels(swift)) {  // they wear off on the way
        hold({Key::SHIFT_LEFT, Key::D}, 1000);
        hold({Key::W, Key::A}, 500);
        hold({Key::S, Key::A}, 500);  // else a slow machine takes them through the gate in the north
    }
    for (const Walker* who : {&walker, &swift}) {
        EXPECT_EQ(who->refusals, "");
        EXPECT_EQ(who->client->body->corrections, 0);
    }
}

// What somebody does in water and mud, as one of those sees it who are there.
class Trace {
public:
    Trace(Walker& who_sees, const EntityId& of) {
        Footing& footing = *who_sees.client->footing;
        footing.stepped.connect([this, of](const BodyStep& step) {
            const bool is_dry = step.before.wet == WaterSteps::Wet::DRY && step.now.wet == WaterSteps::Wet::DRY;
            if (step.body.entity_id != of || is_dry) return;
            steps += Text::format("%d,%d%s ", step.now.cell->x, step.now.cell->y, step.now.swims ? " swims" : "");
        });
        footing.left_print.connect([this](const MudPrint& print) {
            if (print.toward != glm::vec3(0))  // those without toes are of mud monsters
                prints += Text::format("%.1f,%.1f %.2f ", print.at.x, print.at.z, print.mud);
        });
    }
    std::string steps, prints;
};

TEST_F(Walking, LeavesTheSameTraceForOthers) {
    Walker other(director());
    guests = {&walker, &other};
    sign_up(walker, "rowan");
    sign_up(other, "wrenny");
    rewrite_accounts([x = 52](Value& account) mutable {  // at the mire
        account.set("areaId", "ember-wilds");
        account.set(
            "body",
            Value::object(
                {{"entityId", account["bodyId"]}, {"accountId", account["id"]}, {"x", x++}, {"y", 36}, {"hp", 20}}));
    });
    for (Walker* const who : {&walker, &other}) {
        who->enter();
        ASSERT_TRUE(until([&] { return who->is_in("The Ember Wilds") && who->client->body->node(); }));
    }
    const EntityId id = walker.client->me.id;
    ASSERT_TRUE(until([&] { return other.client->entities->node_of(id); }));
    wait_ms(500);
    const Trace own(walker, id), seen(other, id);
    EXPECT_TRUE(go_to({35, 36})) << walker.cell();  // through mud, a pool, and mud again
    EXPECT_TRUE(go_to({36, 32})) << walker.cell();  // over grass, which takes the mud off
    wait_ms(500);
    EXPECT_FALSE(own.steps.empty() || own.prints.empty());
    EXPECT_EQ(seen.steps, own.steps);
    EXPECT_EQ(seen.prints, own.prints);
}

}  // namespace
