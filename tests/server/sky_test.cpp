/*
 * Runs areas under a set sky and looks at what gathers, falls or turns up there. A helper picks an
 * hour by the strength of its fireflies and sends it as the realm's sky, and the players then say
 * whether they see night. Lights are kept for each player and told to her alone, while stars, hail
 * and stones lie on the ground that everybody shares. Chance decides much of this, so the tests
 * let minutes pass, wait in a loop or make the chance certain. Time goes by in short rounds with a
 * ping from each player, without which they would not count as present.
 */
#include <gtest/gtest.h>

#include "core/text.h"
#include "rules/grids.h"
#include "rules/sky/sky_clock.h"
#include "rules/sky/sky_rules.h"
#include "server/player.h"
#include "server/things/ground_items.h"
#include "server/things/growing.h"

namespace {

constexpr int FIREFLY = 56, WISP = 38, STAR = 1, HAIL = 43, THUNDERSTONE = 51, CRYSTAL = 13;

// A clock that stands at an hour of about that strength: its day takes weeks.
Value sky_at(double from, double to) {
    // Ten million seconds make one day, so the twenty minutes that the longest test lets pass move
    // the sky by about a ten-thousandth of it, and the chosen strength holds.
    constexpr double CYCLE_SEC = 1e7;
    // Tries 500 hours of each day over twenty days and takes the first that fits. The start of the
    // sky is then put that far back from now. In milliseconds this reaches about 2e11, too much
    // for 32 bits.
    for (double elapsed = 0; elapsed < 20 * CYCLE_SEC; elapsed += CYCLE_SEC / 500) {
        const double strength = SkyClock::hour(SkyClock::table(), elapsed, CYCLE_SEC).frame.fireflies.value();
        if (strength >= from && strength <= to)
            return Value::object({{"epochMs", Clock::wall_ms() - static_cast<std::int64_t>(elapsed * 1000)},
                                  {"cycleSec", CYCLE_SEC},
                                  {"mode", "cycle"}});
    }
    return {};
}

// The base builds the area first and the rows replace its grid afterwards. The authored ground has
// to be copied again and the growing surveyed again, or both would still go by the old grid. The
// night comes last, near full strength.
struct UnderTheSky : TestArea {
    explicit UnderTheSky(std::initializer_list<Value> rules, std::initializer_list<std::string_view> rows = MEADOW,
                         Value more = Value::object())
        : TestArea(saved(rules, std::move(more))) {
        area.grid = grid_of(rows);
        area.authored_ground = area.grid.ground;
        area.growing->survey();
        night(0.95, 1);
    }
    static Value saved(std::initializer_list<Value> rules, Value more) {
        more.set("rules", Value::array(rules));
        return Value::object({{"area", std::move(more)}});
    }
    void night(double from, double to) { tell("realm_sky", Value::object({{"sky", sky_at(from, to)}})); }
    // While its players show that they are there.
    void pass_sec(int seconds) {
        // Rounds last 30 seconds at most: 119 seconds become three of 30 and one of 29. Players
        // who joined without join_at are not in the list and send no ping.
        for (; seconds > 0; seconds -= 30) {
            for (const PeerId peer : here) say(peer, "ping");
            run_ms(1000 * std::min(seconds, 30));
        }
    }
    void see(PeerId peer, bool night) { say(peer, "sky_seen", Value::object({{"night", night}})); }
    PeerId join_at(std::string_view account, const Cell& cell) {
        const PeerId peer = join(account);
        body(account).grid_position = cell;
        here.push_back(peer);
        return peer;
    }
    // The sequence number is shared by all players and grows with each step. The half second
    // afterwards lets the step be done before the next is asked for.
    void step(PeerId peer, std::string_view account, std::string_view way) {
        say(peer, "move_intent",
            Value::object({{"entityId", "p-" + std::string(account)}, {"direction", way}, {"seq", ++seq}}));
        run_ms(500);
    }
    // Counts messages and leaves their delta aside.
    std::size_t granted(int kw) {  // to ada
        std::size_t count = 0;
        for (const Message& grant : asked().of("inventory_grant"))
            count += int_of(grant.payload, "kw") == kw && text_of(grant.payload, "accountId") == "ada";
        return count;
    }
    int lying(int kw) { return area.ground_items->count_of(kw); }
    // Reads the latest list told to that player. The tests count on it being empty as long as none
    // has come.
    const Value& lights(PeerId peer) { return heard(peer).last("sky_lights")["lights"]; }

    static constexpr std::initializer_list<std::string_view> MEADOW = {
        "............", "............", "............", "............", "............", "............",
        "............", "............", "............", "............", "............", "............"};
    std::vector<PeerId> here;
    int seq = 0;
};

TEST(Sky, LightsGatherAboutWhoeverSeesNight) {
    UnderTheSky sky({"fireflies"});
    const PeerId ada = sky.join_at("ada", {5, 5}), ben = sky.join_at("ben", {5, 7});
    sky.see(ada, true);
    sky.see(ben, false);
    // Five minutes are enough to reach the full six.
    sky.pass_sec(300);
    ASSERT_EQ(sky.lights(ada).size(), 6U);
    EXPECT_TRUE(sky.heard(ben).of("sky_lights").empty());
    for (const Value& light : sky.lights(ada).items()) {
        EXPECT_EQ(int_of(light, "kw"), FIREFLY);
        EXPECT_LE(chebyshev({int_of<int>(light, "x"), int_of<int>(light, "y")}, {5, 5}), 9);
    }
}

TEST(Sky, ALightIsItsPlayersAlone) {
    UnderTheSky sky({"fireflies"}, {"~~~~~~~", "~.....~", "~~~~~~~"});
    const PeerId ada = sky.join_at("ada", {1, 1}), ben = sky.join_at("ben", {1, 1});
    sky.see(ada, true);
    while (sky.lights(ada).size() == 0) sky.pass_sec(5);
    // Four steps lead from one end of the five dry cells to the other, so each cell is passed. The
    // count runs over everything heard so far, not just over this walk.
    const auto caught_by = [&](PeerId peer, std::string_view account, std::string_view way) {
        for (int i = 0; i < 4; ++i) sky.step(peer, account, way);
        std::size_t caught = 0;
        for (const Message& told : sky.heard(peer).of("sky_lights")) caught += told.payload["caught"].size();
        return caught;
    };
    EXPECT_EQ(caught_by(ben, "ben", "east"), 0U);
    sky.lose_director();
    EXPECT_EQ(caught_by(ada, "ada", "east"), 0U) << "nobody could keep it for her";
    EXPECT_EQ(sky.granted(FIREFLY), 0U);

    sky.regain_director();
    // The result may be dropped, because the walk back counts these catches too. With the director
    // there again, each catch has to match one grant.
    caught_by(ada, "ada", "west");
    const std::size_t caught = caught_by(ada, "ada", "east");
    EXPECT_GE(caught, 1U);
    EXPECT_EQ(sky.granted(FIREFLY), caught);
}

TEST(Sky, NightEndsWithTheHourTheWordAndTheDistance) {
    UnderTheSky sky({"fireflies"});
    const PeerId ada = sky.join_at("ada", {5, 5});
    const auto gather = [&] {
        sky.see(ada, true);
        sky.pass_sec(60);
        return sky.lights(ada).size() > 0;
    };
    ASSERT_TRUE(gather());
    // Her word takes effect with the next tick, without waiting for the lights to fade one by one.
    sky.see(ada, false);
    sky.tick();
    EXPECT_EQ(sky.lights(ada).size(), 0U);

    ASSERT_TRUE(gather());
    // An hour this weak is no night for fireflies, whatever she has said.
    sky.night(0.3, 0.35);
    sky.pass_sec(5);
    EXPECT_EQ(sky.lights(ada).size(), 0U);
    // She needn't say it again: the next night brings new ones.
    sky.night(0.45, 0.55);
    sky.pass_sec(60);
    EXPECT_GT(sky.lights(ada).size(), 0U);

    sky.hang_up(ada);
    // Nobody is left to send a ping. What was heard before is forgotten as well, so that a list
    // found afterwards could only have come after she left.
    sky.here.clear();
    sky.forget();
    sky.pass_sec(60);
    EXPECT_TRUE(sky.heard(ada).of("sky_lights").empty());
}

TEST(Sky, TheWelcomeAsksWhereNightMatters) {
    const struct {
        std::initializer_list<Value> rules;
        Value more;
        bool asks;
    } cases[] = {{{"fireflies"}, Value::object(), true},
                 {{"storm"}, Value::object(), false},
                 {{"falling-stars"}, Value::object({{"enclosure", "tent"}}), false},
                 {{"fireflies"}, Value::object({{"homeOf", "ada"}}), false}};
    for (const auto& c : cases) {
        UnderTheSky sky(c.rules, UnderTheSky::MEADOW, c.more);
        const PeerId ada = sky.join("ada");
        EXPECT_EQ(flag_of(sky.heard(ada).last("hello_ack"), "skySeen"), c.asks);
        // She says it even where the welcome did not ask, and there nothing may come of it.
        sky.see(ada, true);
        sky.pass_sec(60);
        EXPECT_EQ(sky.lights(ada).size() > 0, c.asks);
    }
}

TEST(Sky, WispsHoverOverShallowsAlone) {
    UnderTheSky sky({"fireflies", "marsh-wisps"}, {"wwwwwwww", "wwwwwwww", "wwww....", "wwww....", "~~~~~~~~"});
    const PeerId ada = sky.join_at("ada", {4, 1});
    sky.see(ada, true);
    sky.pass_sec(1200);
    int wisps = 0;
    for (const Value& light : sky.lights(ada).items()) {
        const bool is_wisp = int_of(light, "kw") == WISP;
        wisps += is_wisp;
        // Compared both ways: a wisp over land fails, and so does a firefly over liquid.
        EXPECT_EQ(sky.area.grid.is_liquid({int_of<int>(light, "x"), int_of<int>(light, "y")}), is_wisp);
    }
    EXPECT_EQ(wisps, 3);
}

TEST(Sky, OneStarFallsWhileSomebodyWatches) {
    Value rules = Value::object({{"skyThings", Value::object({{"star", Value::object({{"chancePerTick", 1}})}})}});
    // Takes the place of the content table for as long as it lives, so it is made before the area
    // and outlasts it. A chance of 1 makes the star fall at the first tick that allows one.
    const ContentTable<SkyThings>::Instead certain(rules);
    UnderTheSky sky({"falling-stars"});
    const PeerId ada = sky.join_at("ada", {5, 5});
    sky.pass_sec(30);
    EXPECT_EQ(sky.lying(STAR), 0) << "nobody watches";
    sky.see(ada, true);
    sky.pass_sec(30);
    // Even with a certain chance there is one star after 30 seconds, since the one that lies there
    // holds back the next.
    EXPECT_EQ(sky.lying(STAR), 1);
    ASSERT_EQ(sky.heard(ada).of("sky_fall").size(), 1U);
    EXPECT_EQ(text_of(sky.heard(ada).last("sky_fall"), "kind"), "star");
}

// No other would fall as long as it counts.
TEST(Sky, NoStarIsLostUnderAChest) {
    UnderTheSky sky({"falling-stars"}, {"....", "...."});
    sky.see(sky.join_at("ada", {0, 0}), true);
    // Chests fill the whole lower row, which leaves the four cells above for a star to land on.
    for (int x = 0; x < 4; ++x) sky.area.add(ComplexItem::thing("", {x, 1}, "chest"));
    for (int stars = 0; stars < 4; ++stars) {
        while (sky.lying(STAR) == 0) sky.pass_sec(30);
        for (int x = 0; x < 4; ++x) {
            EXPECT_EQ(sky.area.ground_items->count_at({x, 1}, STAR), 0);
            // Both rows are emptied, so the wait for the next star starts from none lying.
            sky.area.ground_items->lift({x, 0});
            sky.area.ground_items->lift({x, 1});
        }
    }
}

TEST(Sky, AStormLeavesNoMoreThanMayLie) {
    UnderTheSky sky({"storm"}, {"....~~", "....~~", "......", "......"});
    sky.night(0, 0.01);  // by day, too
    const PeerId ada = sky.join_at("ada", {1, 1});
    sky.pass_sec(1200);
    std::map<std::string, int> seen;
    for (const Message& fall : sky.heard(ada).of("sky_fall")) ++seen[text_of(fall.payload, "kind")];
    EXPECT_GT(seen["hail"], 8);
    // More than twenty strikes leave six stones: lightning goes on after the ground holds as many
    // as it may.
    EXPECT_GT(seen["lightning"], 20);
    EXPECT_EQ(sky.lying(HAIL), 9);
    EXPECT_EQ(sky.lying(THUNDERSTONE), 6);
}

TEST(Sky, CrystalsTurnUpWhereGroundMayBeShaped) {
    UnderTheSky sky({"cast:terraforming"}, {"/+T"});  // one cell for it, and ada stands there
    // Nobody is here yet. A crystal that turned up now would still lie there at the count below.
    sky.pass_sec(200);
    const PeerId ada = sky.join_at("ada", {1, 0});
    sky.pass_sec(300);
    EXPECT_EQ(sky.lying(CRYSTAL), 0);
    // Set directly rather than walked, which frees the middle cell. A crystal is there within two
    // minutes, and ten minutes more bring no second one.
    sky.body("ada").grid_position = {0, 0};
    sky.pass_sec(119);
    EXPECT_EQ(sky.lying(CRYSTAL), 1);
    sky.pass_sec(600);
    EXPECT_EQ(sky.lying(CRYSTAL), 1);
    // A crystal appears without the message that stars, hail and lightning send.
    EXPECT_TRUE(sky.heard(ada).of("sky_fall").empty());
}

}  // namespace
