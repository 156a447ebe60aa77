// How bodies walk, run, jump and swim by the intents of their players.
#include <gtest/gtest.h>

#include "server/player.h"
#include "server/things/ground_items.h"

TEST(Intents, AreHeardOnlyFromTheBodysOwnPlayer) {
    // The fraction is there on purpose: 7.9 has to come back as 7.
    const Value good = Value::object({{"entityId", "p-ada"}, {"direction", "east"}, {"seq", 7.9}});
    // Copies the good payload and spoils one key, so a refusal can be put down to that key.
    const auto with = [&](std::string_view key, Value value) {
        Value payload = good;
        payload.set(key, std::move(value));
        return payload;
    };
    const struct {
        const char* type;
        Value payload;
        const char* answer;
    } cases[] = {
        {"move_intent", good, ""},
        {"move_intent", with("seq", "7"), "BAD_PAYLOAD"},
        {"move_intent", with("direction", nullptr), "INVALID_PAYLOAD"},
        {"fly_intent", with("direction", nullptr), "NO_FLY"},
        {"jump_intent", with("entityId", 4), "INVALID_PAYLOAD"},
        {"move_intent", with("entityId", "p-ben"), "ENTITY_NOT_OWNED"},
        {"move_intent", with("direction", "up"), "UNKNOWN_DIRECTION"},
    };
    // Each case gets its own area, which makes the first message heard the answer to this intent.
    // The order of the checks shows in the table: flying is refused as such even when the
    // direction is missing, while a walk is refused for the direction.
    for (const auto& c : cases) {
        Meadow ground({"....", "...."}, {0, 0});
        ground.say(ground.ada, c.type, c.payload);
        const Message& answer = ground.heard(ground.ada).front();
        // An error carries its word as a code, a rejection as a reason.
        EXPECT_EQ(text_of(answer.payload, answer.type == "error" ? "code" : "reason"), c.answer) << c.type;
        if (answer.type != "error" && c.payload["seq"].is_number()) EXPECT_EQ(int_of(answer.payload, "seq"), 7);
    }
    TestArea area;
    // Connected but without a hello, so even a payload that is right in itself is turned away.
    const PeerId stranger = area.connect();
    area.say(stranger, "move_intent", good);
    EXPECT_EQ(text_of(area.heard(stranger).last("error"), "code"), "NOT_HELLO");
}

TEST(Intents, AreDoneOneInATick) {
    Meadow ground({"............"}, {0, 0});
    // Nine at once are one more than the line of waiting intents takes. The ninth is refused
    // straight away, and the others are done one after the other.
    for (int i = 0; i < 9; ++i) ground.queue("move_intent", "east");
    ground.tick();
    EXPECT_EQ(text_of(ground.heard(ground.ada).last("intent_rejected"), "reason"), "TOO_FAST");
    EXPECT_EQ(int_of(ground.heard(ground.ada).last("intent_rejected"), "seq"), 9);
    // The first tick has already been run, so x is looked at before the next one.
    for (int x = 1; x <= 4; ++x, ground.tick()) EXPECT_EQ(ground.cell().x, x);
}

// Whoever floods the area comes no further than an honest walker.
TEST(Steps, KeepTheirPace) {
    std::string corridor(200, '.');
    for (const bool running : {false, true}) {
        Meadow ground({corridor}, {0, 0});
        for (int tick = 0; tick < 100; ++tick) {
            // Two in each tick are far more than the pace allows, so the limit is what the area
            // grants and not what the player asks.
            for (int i = 0; i < 2; ++i) ground.queue("move_intent", "east", running);
            ground.tick();
        }
        // A hundred ticks of 50 ms are five seconds. At 6.6 cells a second they give 33, and 4
        // more are allowed as leeway, so a walker may reach 37 and a runner 59. The lower bound
        // for running follows from the bar: 40 steps at 1.6 times the pace take about 3.8 seconds,
        // and the 1.2 seconds left give 8 walked ones, 48 together.
        const double cells = 5 * 6.6 + 4;
        EXPECT_LE(ground.cell().x, running ? cells * 1.6 : cells);
        EXPECT_GE(ground.cell().x, running ? 48 : 35) << "a run lasts for forty steps";
    }
}

TEST(Steps, SpendWhatTheyCost) {
    // A straight running step costs 0.025, a fortieth of the bar, and a diagonal one 0.035, about
    // root two times that. A jump from standing goes two cells and costs nothing; a running one
    // goes three and costs 0.075, as much as three steps. Running into water counts as swimming
    // and is free.
    const struct {
        const char *what, *direction;
        bool running;
        Cell lands;
        double stamina;
        bool ran;
    } cases[] = {
        {"move_intent", "north", false, {3, 2}, 1, false},
        {"move_intent", "north", true, {3, 2}, 0.975, true},
        {"move_intent", "northeast", true, {4, 2}, 0.965, true},
        {"jump_intent", "north", false, {3, 1}, 1, false},
        {"jump_intent", "northeast", false, {5, 1}, 1, false},
        {"move_intent", "south", true, {3, 4}, 1, false},     // swims
        {"jump_intent", "south", true, {3, 6}, 0.925, true},  // over the water
    };
    for (const auto& c : cases) {
        Meadow ground({".......", ".......", ".......", ".......", "~~~~~~~", ".......", "......."}, {3, 3});
        EXPECT_EQ(ground.ask(c.what, c.direction, c.running), "") << c.what << c.direction;
        const Value& ack = ground.heard(ground.ada).last("intent_ack");
        EXPECT_EQ(Cell(int_of(ack, "x"), int_of(ack, "y")), c.lands);
        EXPECT_EQ(real_of(ack, "stamina"), c.stamina) << c.what << c.direction;
        EXPECT_EQ(flag_of(ack, "running"), c.ran);
        // One jump message is due for a jump and none for a step, which the comparison gives as 1
        // or 0.
        EXPECT_EQ(ground.heard(ground.ada).of("entity_jumped").size(), c.what[0] == 'j');
    }
}

TEST(Steps, GoByWhatLiesOnTheBody) {
    Meadow ground({"....."}, {0, 0});
    Statuses& statuses = ground.area.doings["p-ada"].statuses;
    // An amount of 5 divides the cost of a running step: 0.025 becomes 0.005, which leaves 0.995.
    // An end of 0 does not make it run out.
    statuses.put({.id = "vigour", .ends_ms = 0, .amount = 5, .data = {}});
    EXPECT_EQ(ground.step("east", true), "");
    EXPECT_EQ(real_of(ground.heard(ground.ada).last("intent_ack"), "stamina"), 0.995);
    statuses.put({.id = "frozen", .ends_ms = Clock::now_ms() + 100, .amount = 0, .data = {}});
    EXPECT_EQ(ground.step("east"), "FROZEN");
    EXPECT_EQ(ground.cell(), Cell(1, 0));
    EXPECT_EQ(ground.step("east"), "") << "as soon as it has melted";
}

TEST(Steps, AreRefusedWithoutMoving) {
    // Northeast of the start is the wall, and two cells east lies beyond the six columns.
    Meadow ground({".....#", ".....~", "....~~"}, {4, 1});
    EXPECT_EQ(ground.step("northeast"), "BLOCKED");
    EXPECT_EQ(ground.jump("east"), "NO_JUMP") << "beyond the edge";
    EXPECT_EQ(ground.cell(), Cell(4, 1));
    EXPECT_EQ(ground.jump("west"), "");
    EXPECT_EQ(ground.jump("west"), "NO_JUMP") << "still in the air";
    // A body in the air may not jump again but may take a step. From x 2, where the jump ended,
    // this leads to x 3, and the step southeast below then ends in the water at (4, 2).
    EXPECT_EQ(ground.step("east"), "");
    ground.run_ms(2000);
    EXPECT_EQ(ground.step("southeast"), "");
    EXPECT_EQ(ground.jump("west"), "NO_JUMP") << "from the water";
    ground.area.config.jump = false;
    // Back on dry ground, and with time to land, so that the area's setting is the one reason left
    // for a refusal.
    ground.body("ada").grid_position = {2, 0};
    ground.run_ms(2000);
    EXPECT_EQ(ground.jump("west"), "NO_JUMP") << "not here";
    ground.tell("unlock_update", Value::object({{"entityId", "p-ada"}, {"key", "jump"}}));
    EXPECT_EQ(ground.jump("west"), "") << "learnt";
}

// The line can have held the first one up.
TEST(Steps, LeapAsSoonAsTheBodyHasLanded) {
    const struct {
        int after_ms;
        const char* refusal;
        int from, lands;
    } cases[] = {{250, "NO_JUMP", 2, 2}, {300, "", 2, 4}, {450, "", 4, 4}};
    // At 250 ms the second leap is refused. At 300 ms it is accepted but held until the first has
    // landed, so x is still 2 when the answer comes and 4 a little later. At 450 ms it is done at
    // once.
    for (const auto& c : cases) {
        Meadow ground({"....."}, {0, 0});
        ground.jump("east");
        // The 50 ms taken off are the tick that asking for the first jump already used.
        ground.run_ms(c.after_ms - 50);
        EXPECT_EQ(ground.jump("east"), c.refusal) << c.after_ms;
        EXPECT_EQ(ground.cell().x, c.from) << c.after_ms;
        ground.run_ms(150);
        EXPECT_EQ(ground.cell().x, c.lands) << c.after_ms;
    }
}

// The line holds some of them up, and then brings them together.
TEST(Steps, KeepTheirPaceOverALineThatHalts) {
    for (const int halts_ms : {400, 800, 1100}) {
        Meadow ground({std::string(40, '.')}, {0, 0});
        int sent = 0;
        for (int ms = 0; ms < 4000; ms += 50, ground.tick()) {
            // An intent falls due every 160 ms, a little slower than the pace allows. Six are sent
            // before the halt at 1000 ms. After the longest halt, at 2100 ms, eight come together,
            // and the line must take them all without refusing one.
            const bool comes_through = ms < 1000 || ms >= 1000 + halts_ms;
            for (; comes_through && sent * 160 <= ms; ++sent) ground.queue("move_intent", "east");
        }
        ground.run_ms(500);
        EXPECT_EQ(ground.heard(ground.ada).of("intent_rejected").size(), 0U) << halts_ms;
        // Each of them has to count as one cell, so the time lost is made up by the end.
        EXPECT_EQ(ground.cell().x, sent) << halts_ms;
    }
}

TEST(Steps, RunOnUntilTheBarIsEmpty) {
    Meadow ground({std::string(400, '.')}, {0, 0});
    // Asks for running steps until one is answered with the wanted state, and gives the number of
    // steps before that one. The limit of a hundred keeps a failure from looping without end.
    const auto run_until = [&](bool ran) {
        int steps = 0;
        for (;; ++steps, ground.run_ms(100)) {
            EXPECT_EQ(ground.step("east", true), "");
            if (flag_of(ground.heard(ground.ada).last("intent_ack"), "running") == ran || steps > 100) return steps;
        }
    };
    // A full bar pays for 40 steps at 0.025 each, so the next is the first to be walked. The
    // second call starts from that empty bar and counts walked steps while it fills.
    EXPECT_EQ(run_until(false), 40);
    EXPECT_GT(run_until(true), 30) << "a quarter of the bar must be there to run again";
}

TEST(Steps, GatherWhatLiesThere) {
    Meadow ground({"...."}, {0, 0});
    for (const int kw : {2, 52, 52, 23, 2}) ground.area.ground_items->lay({1, 0}, kw, {});
    // Without a director the step itself still succeeds, but the things stay on the ground, as a
    // grant could not be kept.
    ground.lose_director();
    EXPECT_EQ(ground.step("east"), "");
    EXPECT_EQ(ground.area.ground_items->total(), 5) << "nobody could put them into the bag";
    ground.regain_director();
    // Things are gathered on entering a cell, so she has to leave it and come back.
    ground.step("west"), ground.step("east");
    EXPECT_EQ(ground.area.ground_items->total(), 0);
    EXPECT_EQ(ground.heard(ground.ada).of("ground_item_removed").size(), 5U);
    std::vector<std::pair<int, int>> granted;
    for (const Message& grant : ground.asked().of("inventory_grant")) {
        granted.emplace_back(int_of(grant.payload, "kw"), int_of(grant.payload, "delta"));
        EXPECT_EQ(grant.payload["from"], Value::object({{"x", 1}, {"y", 0}, {"layer", 0}}));
    }
    // Things of one kind share a grant, in the order in which each kind was first laid, while each
    // thing taken has its own removal message.
    EXPECT_EQ(granted, (std::vector<std::pair<int, int>>{{2, 2}, {52, 2}, {23, 1}}));

    ground.area.config.home_of = "ben";
    ground.area.ground_items->lay({2, 0}, 5, {});
    ground.step("east");
    EXPECT_EQ(ground.area.ground_items->total(), 1) << "a guest takes nothing";
}

TEST(Steps, GoThroughDoors) {
    Meadow ground({"..D.", "...."}, {1, 0});
    for (int i = 0; i < 3; ++i) ground.queue("move_intent", "east");
    ground.tick();
    // A reference to the growing list, so the messages of later ticks show up in it as well.
    const Messages& heard = ground.heard(ground.ada);
    EXPECT_EQ(int_of(heard.last("intent_ack"), "x"), 2);
    // The first step reaches the door, and the two behind it are refused in the same tick instead
    // of waiting for their turn. Otherwise the body would walk on while its transfer is being
    // decided.
    EXPECT_EQ(heard.of("intent_rejected").size(), 2U);
    EXPECT_EQ(text_of(heard.last("intent_rejected"), "reason"), "PORTAL_IN_PROGRESS");
    EXPECT_EQ(ground.asked().of("portal_transfer_request").size(), 1U);
    ground.queue("move_intent", "east");
    ground.tick();
    EXPECT_EQ(text_of(heard.last("intent_rejected"), "reason"), "PORTAL_IN_PROGRESS");
    ground.tell("portal_transfer_rejected", Value::object({{"entityId", "p-ada"}}));
    // A refused transfer puts her back on the cell from which she entered the door.
    EXPECT_EQ(ground.cell(), Cell(1, 0));
}
