// How players come in, come back, and take their body over.
#include <gtest/gtest.h>

#include "rules/things/kinds.h"
#include "server/door/player_channel.h"
#include "server/player.h"
#include "server/realm/sign_quests.h"

namespace {

Value with_grant(std::string_view grant) { return Value::object({{"joinGrant", grant}}); }

const Value VILLAGE = Value::object({{"area", Value::object({{"width", 12}, {"height", 12}, {"name", "Village"}})}});

}  // namespace

TEST(Hello, RefusesWithoutAGoodGrant) {
    TestArea area;
    area.grant("spent", "ada");
    area.say(area.connect(), "hello", with_grant("spent"));
    area.grant("late", "ada", Value::object({{"expiresAtMs", Clock::wall_ms() + 100}}));
    area.tick();

    const std::string used = "unknown, expired, or already-used join grant";
    const struct {
        Value hello;
        std::string code, message;
        bool hangs_up;
    } cases[] = {
        {with_grant("spent"), "BAD_GRANT", used, true},
        {with_grant(""), "BAD_GRANT", used, true},
        {with_grant("late"), "BAD_GRANT", "join grant expired", true},
        {with_grant("late"), "BAD_GRANT", used, true},
        {Value::object(), "BAD_GRANT", "hello requires a joinGrant (or must come from an already-bound peer)", true},
        {Value::object({{"joinGrant", 7}}), "BAD_PAYLOAD", "joinGrant must be a string", false},
    };
    for (const auto& c : cases) {
        const PeerId peer = area.connect();
        area.say(peer, "hello", c.hello);
        EXPECT_EQ(area.heard(peer).last("error"), Value::object({{"code", c.code}, {"message", c.message}}));
        area.run_ms(1400);
        EXPECT_FALSE(area.is_hung_up_on(peer));
        area.run_ms(100);
        EXPECT_EQ(area.is_hung_up_on(peer), c.hangs_up) << c.message;
    }
}

TEST(Hello, TellsAllThatAClientNeeds) {
    Value saved = VILLAGE;
    saved.set(
        "portals",
        Value::array({Value::object({{"x", 1}, {"y", 0}, {"destSpecial", "home_area"}, {"destAreaId", "x"}}),
                      Value::object({{"x", 2}, {"y", 0}, {"destAreaId", "marsh"}, {"destX", 8}, {"destTag", false}}),
                      Value::object({{"x", 3}, {"y", 0}, {"destAreaId", "cave"}})}));
    TestArea area(saved);
    area.tell("realm_sky", Value::object({{"sky", Value::object({{"moon", "full"}})}}));
    const Value hidden = Value::array({Value::object({{"x", 3}, {"y", 0}})});
    area.grant("g", "ada", Value::object({{"unlocks", Value::array({"cauldron"})}, {"hiddenPortals", hidden}}));
    const PeerId ada = area.connect();
    area.say(ada, "hello", with_grant("g"));

    const Value& ack = area.heard(ada).last("hello_ack");
    EXPECT_TRUE(text_of(ack, "entityId").starts_with("p-"));
    EXPECT_EQ(text_of(ack, "entityId").size(), 14U);
    EXPECT_EQ(ack["unlocks"], Value::array({"cauldron"}));
    EXPECT_EQ(text_of(ack["sky"], "moon"), "full");
    EXPECT_EQ(text_of(ack["area"], "name"), "Village");
    EXPECT_EQ(ack["area"]["ground"].size(), 144U);
    EXPECT_EQ(ack["area"]["portals"],
              Value::array({Value::object({{"x", 1}, {"y", 0}, {"layer", 0}, {"name", "Your Home"}, {"home", true}}),
                            Value::object({{"x", 2},
                                           {"y", 0},
                                           {"layer", 0},
                                           {"name", ""},
                                           {"leavesTag", true},
                                           {"arriveX", 8},
                                           {"arriveY", 0}})}));
}

struct Newcomers : TestArea {
    explicit Newcomers(int size) : TestArea(VILLAGE) {
        for (int i = 0; i < size; ++i) {
            grant("g" + std::to_string(i), "a" + std::to_string(i));
            peers.push_back(connect());
        }
        for (std::size_t i = 0; i < peers.size(); ++i) say_hello(i);
    }
    void say_hello(std::size_t who) {
        say_raw(peers.at(who), Protocol::encode("hello", "q", with_grant("g" + std::to_string(who))));
    }
    std::vector<PeerId> peers;
};

TEST(Hello, WaitsItsTurnWhenAllComeBackAtOnce) {
    Newcomers crowd(20);
    for (int i = 0; i < 10; ++i) crowd.say_hello(8);  // whoever cannot wait keeps nobody else waiting
    for (const std::size_t here : {8, 16, 20}) {
        crowd.tick();
        for (std::size_t i = 0; i < 20; ++i)
            EXPECT_EQ(crowd.heard(crowd.peers[i]).of("hello_ack").size(), i < here ? 1U : 0U) << i;
    }
}

TEST(Hello, HearsOnceThatThePlaceCloses) {
    Newcomers crowd(20);
    crowd.tick();
    crowd.tell("area_shutdown");
    crowd.run_ms(500);
    for (std::size_t i = 0; i < 20; ++i) {
        const Messages& heard = crowd.heard(crowd.peers[i]);
        EXPECT_EQ(heard.of("area_closing").size(), 1U);
        EXPECT_EQ(heard.of("hello_ack").size(), i < 8 ? 1U : 0U) << i;
    }
}

TEST(Hello, SendsPlaceholdersOnlyToWhoAsksWithAnotherHash) {
    const struct {
        Value kinds;
        bool sent;
    } cases[] = {{Value(), false}, {Kinds::stand_in_hash(), false}, {"000000000000", true}};
    TestArea area;
    const PeerId ada = area.join("ada");
    for (const auto& c : cases) {
        area.say(ada, "hello", c.kinds.is_null() ? Value::object() : Value::object({{"kinds", c.kinds}}));
        EXPECT_EQ(area.heard(ada).last("hello_ack").has("kinds"), c.sent);
    }
}

TEST(Hello, GivesTheBodyBackHealed) {
    TestArea area;
    const PeerId first = area.join("ada");
    area.body("ada").hp = 3;
    area.hang_up(first);
    area.run_ms(95'000);
    const PeerId second = area.join("ada");
    EXPECT_EQ(text_of(area.heard(second).last("hello_ack"), "entityId"), "p-ada");
    EXPECT_EQ(area.body("ada").hp, 6);
    EXPECT_TRUE(AreaServer::is_present(area.body("ada")));
}

TEST(Hello, GivesOnlyShapesThatSpellsGive) {
    for (const auto& [told, worn] : {std::pair{"pigeon", "pigeon"}, {"boulder", ""}, {"", ""}}) {
        TestArea area;
        const PeerId ada = area.join("ada");
        area.body("ada").set_form("cat");
        area.grant("g", "ada", Value::object({{"entityId", "p-ada"}, {"form", told}}));
        for (const Value& hello : {with_grant("g"), Value::object()}) {
            area.say(ada, "hello", hello);
            EXPECT_EQ(text_of(area.heard(ada).last("hello_ack"), "form"), worn);
        }
    }
}

TEST(Hello, TakesABodyOverFromTheOlderConnection) {
    TestArea area;
    const PeerId phone = area.join("ada"), tablet = area.join("ada");
    EXPECT_EQ(text_of(area.heard(phone).last("error"), "code"), "TAKEN_OVER");
    EXPECT_EQ(area.area.channel->driver_of("p-ada")->id, tablet);
    area.run_ms(1500);
    EXPECT_TRUE(area.is_hung_up_on(phone));
    EXPECT_TRUE(AreaServer::is_present(area.body("ada")));
}

TEST(Hello, MovesABodyToItsAccountWideId) {
    TestArea area;
    area.grant("g", "ada");
    const PeerId ada = area.connect();
    area.say(ada, "hello", with_grant("g"));
    area.area.doings[area.body("ada").id].facing = Way::WEST;
    area.grant("h", "ada", Value::object({{"entityId", "p-everywhere"}}));
    area.say(ada, "hello", with_grant("h"));
    EXPECT_EQ(area.body("ada").id, "p-everywhere");
    EXPECT_EQ(area.area.doing("p-everywhere").facing, Way::WEST);
    EXPECT_EQ(area.area.entities.size(), 1U);
}

TEST(Hello, LetsGoOfTheOldBodyForAnotherAccount) {
    TestArea area;
    const PeerId peer = area.join("ada");
    area.grant("g", "ben");
    area.say(peer, "hello", with_grant("g"));
    EXPECT_FALSE(AreaServer::is_present(area.body("ada")));
    EXPECT_EQ(area.area.channel->driver_of(area.body("ben").id)->id, peer);
}

TEST(Hello, SendsHomeWhoFindsHisPlaceTaken) {
    for (const bool at_home : {false, true}) {
        Value saved = VILLAGE;
        if (at_home) saved.entries().find("area")->set("homeOf", "ada");
        TestArea area(saved);
        area.hang_up(area.join("ada"));
        area.area.add(ComplexItem::thing("tree", {0, 0, 0}, "grove-tree"));  // covers (1, 1) as well
        const PeerId ada = area.join("ada");
        if (at_home) {
            EXPECT_EQ(area.heard(ada).last("player_revived")["rise"], Value(false));
            EXPECT_NE(area.body("ada").grid_position, (Cell{1, 1, 0}));
        } else {
            EXPECT_EQ(text_of(area.asked().last("portal_transfer_request"), "destSpecial"), "home_area");
            EXPECT_FALSE(area.area.body_of(AccountId("ada")));
        }
    }
}

// Who has left is still seen for a while.
TEST(Hello, KeepsNewcomersApartFromWhoeverHasJustLeft) {
    TestArea area;
    area.hang_up(area.join("ada"));
    area.hang_up(area.join("ben"));
    EXPECT_NE(area.body("ben").cell_slot, area.body("ada").cell_slot);
    area.run_ms(200'000);
    area.join("cat");
    EXPECT_EQ(area.body("cat").cell_slot, 0);
}

TEST(SignQuests, AskOnceForWhoeverStandsBeside) {
    TestArea area(VILLAGE);
    area.area.add(ComplexItem::thing("sign", {2, 2, 0}, "signpost"));
    area.area.sign_quests->put_up("sign", "lost-cat");
    area.lose_director();
    const auto asked = [&] { return area.asked().of("sign_quest").size(); };

    area.regain_director();
    const PeerId ada = area.join("ada");
    EXPECT_EQ(asked(), 1U);
    area.say(ada, "hello");
    EXPECT_EQ(asked(), 1U);
    area.join("ben");
    EXPECT_EQ(asked(), 2U);
}
