// Duels in their ring: nobody gets in but by asking, out of no fight, and each result is told once.
#include "server/rounds/arenas.h"

#include <gmock/gmock.h>

#include "core/json.h"
#include "server/bodies/dying.h"
#include "server/bodies/health.h"
#include "server/casters.h"
#include "server/rounds/made_in_rings.h"
#include "server/spells/thrown_creatures.h"
#include "server/things/carryables.h"

namespace {

using State = Arenas::State;

// A ring over x 6 to 11 and y 2 to 7. Ada at (5, 4) and Cat at (5, 6) stand one step west of it.
// Ada and Ben do the fighting, while Cat stays outside and hears what bystanders are told.
struct TheRing : Casters {
    explicit TheRing(std::string_view more = "{}") : Casters({12, 4}) {
        Value ring = *Json::read(R"({"id": "the-ring", "type": "arena", "rect": {"x": 6, "y": 2, "w": 6, "h": 6},
            "rules": ["harm", "cast:attack"], "arena": {"mode": "duel", "respawn": "outside"}})");
        Value arena = ring["arena"];
        const Value own = *Json::read(more);
        // Keys in more replace those above or are added to them: free_for_all takes the place of
        // duel, timeoutSec comes on top. arena is a copy, so it has to be put back into the ring
        // before the parsing.
        for (const auto& [key, value] : own.entries()) arena.set(key, value);
        ring.set("arena", arena);
        area.regions = RegionRules::parse(Value::array({ring}));
        area.config.harm = true;
        cat = join_at("cat", {5, 6});
        // Cat needs an attack spell too, or NO_ATTACK_SPELL could hide the refusals that the tests
        // want to see.
        area.channel->peers.find(cat)->account.learn("fireball");
        body("ada").grid_position = {5, 4};
        forget();
    }
    // "" when the player is in.
    std::string enter(PeerId peer, int x, int y) {
        // What this player heard before is dropped, or an older refusal would be taken for the
        // answer to this request.
        heard(peer).clear();
        say(peer, "arena_enter", Value::object({{"regionId", "the-ring"}, {"x", x}, {"y", y}}));
        return text_of(heard(peer).last("arena_refused"), "reason");
    }
    void begin() {
        enter(ada, 6, 4);
        enter(ben, 11, 4);
    }
    // 2600 ms see the countdown out. A failed ASSERT_EQ leaves only this helper, not the test that
    // called it.
    void fight() {
        begin();
        run_ms(2600);
        ASSERT_EQ(state(), State::FIGHTING);
        forget();
    }
    void wait_sec(int seconds) {
        for (; seconds > 0; seconds -= 30) {
            // Each stretch is at most 30 seconds and begins with a ping from everybody connected,
            // so that none of them is silent for longer: 50 seconds become 30 and 20. Who has hung
            // up sends none.
            for (const auto& [id, peer] : area.channel->peers) say(id, "ping");
            run_ms(1000 * std::min(30, seconds));
        }
    }
    // The ring judges the death at a tick, not within this call, so two deaths before one tick
    // count together.
    void kill(std::string_view account) { area.dying->die(body(account), "blow"); }
    State state() { return area.arenas->state_of("the-ring"); }
    const Value& told() { return heard(cat).last("arena_state"); }
    std::vector<std::string> winners() {
        std::vector<std::string> names;
        for (const Message& result : asked().of("duel_result")) names.push_back(text_of(result.payload, "winner"));
        return names;
    }

    PeerId cat;
};

using Winners = std::vector<std::string>;

}  // namespace

TEST(Arenas, AreEnteredOnlyByAsking) {
    TheRing ring;
    EXPECT_EQ(ring.step("east"), "ARENA");
    EXPECT_EQ(ring.jump("east"), "ARENA");
    EXPECT_EQ(ring.jump("east", true), "ARENA");
    ring.area.doings["p-ada"].flight_level = 0;
    EXPECT_EQ(ring.step("east"), "ARENA");
    ring.area.doings["p-ada"].flight_level.reset();
    EXPECT_EQ(ring.cell(), Cell(5, 4));

    const struct {
        const char* asked;
        std::string reason;
    } cases[] = {
        {R"({"regionId": "the-ring", "x": 7, "y": 4})", "GONE"},  // too far
        {R"({"regionId": "the-ring", "x": 5, "y": 5})", "GONE"},  // not in it
        {R"({"regionId": "the-ring", "x": 5, "y": 4})", "GONE"},
        {R"({"regionId": "elsewhere", "x": 6, "y": 4})", "GONE"},
        {R"({"x": 6, "y": 4})", "GONE"},
    };
    for (const auto& c : cases) {
        ring.forget();
        ring.say(ring.ada, "arena_enter", *Json::read(c.asked));
        EXPECT_EQ(text_of(ring.heard(ring.ada).last("arena_refused"), "reason"), c.reason) << c.asked;
    }
    // A number written as text makes the message malformed, which is answered by error and not by
    // arena_refused.
    ring.say(ring.ada, "arena_enter", *Json::read(R"({"regionId": "the-ring", "x": "6", "y": 4})"));
    EXPECT_EQ(text_of(ring.heard(ring.ada).last("error"), "message"), "arena_enter needs regionId, x and y");
    ring.area.channel->peers.find(ring.ada)->account.spells = Value::array({"healing"});
    EXPECT_EQ(ring.enter(ring.ada, 6, 4), "NO_ATTACK_SPELL");
    EXPECT_EQ(ring.state(), State::EMPTY);
}

TEST(Arenas, WhoWaitsMayLeaveAndWhoFightsMayNot) {
    TheRing ring;
    EXPECT_EQ(ring.enter(ring.ada, 6, 4), "");
    EXPECT_EQ(ring.cell(), Cell(6, 4));
    EXPECT_EQ(text_of(ring.told(), "state"), "waiting");
    ring.run_ms(500);
    EXPECT_EQ(ring.step("west"), "");
    EXPECT_EQ(ring.state(), State::EMPTY);

    ring.run_ms(500);
    ring.begin();
    EXPECT_EQ(text_of(ring.heard(ring.ben).last("arena_versus"), "a"), "p-ada");
    EXPECT_EQ(ring.heard(ring.cat).of("arena_versus").size(), 0U);
    EXPECT_EQ(ring.enter(ring.cat, 6, 6), "DUEL_UNDER_WAY");
    // During the countdown even a step further into the ring is refused, a spell gets NOT_NOW and
    // a blow deals 0.
    EXPECT_EQ(ring.step("east"), "ARENA") << "both are held still";
    EXPECT_EQ(ring.cast(ring.ada, "fireball"), "NOT_NOW");
    EXPECT_EQ(ring.area.health->take_damage(ring.body("ben"), 5, "p-ada").dealt, 0);
    ring.run_ms(2600);
    EXPECT_EQ(text_of(ring.told(), "state"), "fighting");
    // From (6, 4) west leads out of the ring, so step and jump are both refused; east stays inside
    // and is free once the fight is on.
    EXPECT_EQ(ring.step("west"), "ARENA");
    EXPECT_EQ(ring.jump("west"), "ARENA");
    EXPECT_EQ(ring.step("east"), "");
}

TEST(Arenas, WhoWalksAboutAsTheFoeStepsInHearsOfEachStep) {
    TheRing ring;
    ring.enter(ring.ada, 6, 4);
    ring.forget();
    // The three steps are still queued when Ben comes in and the countdown holds Ada. Each needs a
    // refusal of its own instead of being silently thrown away.
    for (int i = 0; i < 3; ++i) ring.queue("move_intent", "east");
    ring.enter(ring.ben, 11, 4);
    EXPECT_EQ(ring.heard(ring.ada).of("intent_rejected").size(), 3U) << "an unanswered one looks like a silent line";
}

TEST(Arenas, ADuelIsWonOnceAndTheWinnerWaits) {
    TheRing ring;
    ring.fight();
    const EntityId thrown = ThrownCreatures::land(ring.area, "goat", "ada", {8, 4});  // as a spell would have thrown it
    ring.kill("ada");
    ring.tick();
    EXPECT_EQ(ring.winners(), Winners{"ben"});
    EXPECT_EQ(text_of(ring.told(), "winnerId"), "p-ben");
    EXPECT_EQ(ring.enter(ring.cat, 6, 6), "CLOSED");
    EXPECT_GT(int_of(ring.heard(ring.cat).last("arena_refused"), "endsAt"), Clock::wall_ms());
    // 31 seconds are enough for the ring to open again. Ben is still in it and is now the one who
    // waits.
    ring.wait_sec(31);
    EXPECT_FALSE(ring.area.find(thrown));
    EXPECT_EQ(ring.state(), State::WAITING);
    EXPECT_EQ(ring.told()["fighters"], Value::array({"p-ben"}));
    EXPECT_FALSE(ring.area.regions.front().rect.holds(ring.cell())) << "the dead get up beside it";
    // Counted again after the wait: reopening the ring must not report the duel a second time.
    EXPECT_EQ(ring.winners().size(), 1U);
}

TEST(Arenas, NobodyWinsWhenBothFallOrTimeRunsOut) {
    TheRing ring;
    ring.fight();
    ring.kill("ada");
    ring.kill("ben");
    ring.tick();
    EXPECT_EQ(ring.winners(), Winners{""});
    ring.wait_sec(31);
    EXPECT_EQ(ring.state(), State::EMPTY);

    TheRing timed(R"({"timeoutSec": 10})");
    timed.fight();
    // The ten seconds run from the start of the fight, not from Ben's coming in: with the 2.6
    // spent in fight(), 11.6 seconds have passed here and the duel goes on.
    timed.run_ms(9000);
    EXPECT_EQ(timed.state(), State::FIGHTING);
    timed.run_ms(1100);
    EXPECT_TRUE(flag_of(timed.told(), "tie"));
    EXPECT_EQ(timed.winners(), Winners{""});
    timed.wait_sec(31);
    EXPECT_EQ(timed.state(), State::EMPTY);
    EXPECT_FALSE(timed.area.regions.front().rect.holds(timed.cell()));
}

TEST(Arenas, WhoStaysAwayForfeitsAndWhoComesBackFightsOn) {
    TheRing ring;
    ring.fight();
    ring.hang_up(ring.ben);
    ring.wait_sec(50);
    // Ben was away for 50 seconds, and 20 more follow. Being away for 61 costs him the duel
    // further down, so coming back must stop the count and a new absence start it afresh.
    ring.ben = ring.join("ben");
    EXPECT_EQ(ring.body("ben").grid_position, Cell(11, 4));
    ring.wait_sec(20);
    EXPECT_EQ(ring.state(), State::FIGHTING);
    ring.hang_up(ring.ben);
    ring.wait_sec(61);
    EXPECT_EQ(ring.winners(), Winners{"ada"});

    TheRing lonely;
    lonely.enter(lonely.ada, 6, 4);
    lonely.hang_up(lonely.ada);
    EXPECT_EQ(lonely.state(), State::EMPTY);
    EXPECT_EQ(lonely.cell(), Cell(5, 4)) << "nobody stays in the ring asleep";
}

TEST(Arenas, WhoWinsAndGoesLetsTheAreaSleep) {
    TheRing ring;
    ring.fight();
    ring.kill("ada");
    ring.hang_up(ring.ben);
    ring.wait_sec(31);
    // Ben has won but is not there to wait for the next foe, so his body is put outside and the
    // ring is empty instead of waiting.
    EXPECT_EQ(ring.state(), State::EMPTY);
    EXPECT_FALSE(ring.area.regions.front().rect.holds(ring.body("ben").grid_position));
}

TEST(Arenas, BodiesWithoutPlayersFightAndNeverForfeit) {
    TheRing ring;
    // Nana has a body but no connection, so commit() brings her in directly. After 120 seconds,
    // about twice what costs an absent player the duel, she still fights.
    ring.area.add(ComplexItem::player("p-nana", "nana", {7, 8}));
    ASSERT_FALSE(ring.area.arenas->commit(*ring.area.find("p-nana"), "the-ring", {7, 7}));
    EXPECT_EQ(ring.enter(ring.ada, 6, 4), "");
    ring.wait_sec(120);
    EXPECT_EQ(ring.state(), State::FIGHTING);
    EXPECT_EQ(ring.area.arenas->duel_of(Side::of_player("ada"))->foe, Side::of_player("nana"));
}

TEST(Arenas, AFreeForAllIsOpenToAnybodyAtAnyTime) {
    TheRing yard(R"({"mode": "free_for_all"})");
    EXPECT_EQ(yard.enter(yard.ada, 6, 4), "GONE") << "there is nobody to ask";
    EXPECT_EQ(yard.step("east"), "");
    yard.kill("ada");
    yard.wait_sec(31);
    EXPECT_EQ(yard.cell(), Cell(5, 4)) << "the dead get up beside it";
    EXPECT_EQ(yard.step("east"), "") << "and may go back in";
    EXPECT_EQ(yard.cell(), Cell(6, 4));
    // Nothing is kept in rings for a free-for-all: its edge is open to walking, and a death there
    // is not reported as a duel.
    EXPECT_TRUE(yard.area.arenas->rings.empty());
    EXPECT_EQ(yard.winners(), Winners{});
}

TEST(Arenas, NoChairLeadsOverTheEdge) {
    TheRing ring;
    ring.area.carryables->stand("1", "lounge-chair", {5, 3}, Way::SOUTH);  // outside, beside where Ada comes in
    ring.area.carryables->stand("2", "lounge-chair", {6, 6}, Way::SOUTH);  // inside, beside Cat
    const auto is_in_after_sitting = [&](PeerId peer, const char* account, const char* chair) {
        ring.say(peer, "rest_intent", Value::object({{"entityId", chair}}));
        EXPECT_EQ(ring.heard(peer).of("pose_set").size(), 1U) << "she did sit down";
        return ring.area.regions.front().rect.holds(ring.body(account).grid_position);
    };
    // Sitting down could carry a body over the edge. Cat sits down at the chair inside but stays
    // out. Ada, while she waits, may sit outside and gives up her place; once she fights, the same
    // chair no longer takes her out.
    EXPECT_FALSE(is_in_after_sitting(ring.cat, "cat", "carry-2"));
    ring.enter(ring.ada, 6, 4);
    EXPECT_FALSE(is_in_after_sitting(ring.ada, "ada", "carry-1"));
    EXPECT_EQ(ring.state(), State::EMPTY) << "nobody fights whom it doesn't hold";

    ring.body("ada").grid_position = {5, 4};
    ring.fight();
    EXPECT_TRUE(is_in_after_sitting(ring.ada, "ada", "carry-1"));
}

TEST(Arenas, NewcomersHearOfThemFirst) {
    TheRing ring;
    const PeerId dan = ring.join("dan");
    EXPECT_EQ(text_of(ring.heard(dan).last("arena_state"), "state"), "empty");
    ring.hang_up(dan);
    // Dan's body is put into the ring while he is away. On joining he has to come out of it, as he
    // never asked to go in.
    ring.body("dan").grid_position = {8, 5};
    ring.join("dan");
    EXPECT_FALSE(ring.area.regions.front().rect.holds(ring.body("dan").grid_position));
}
