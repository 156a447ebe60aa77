// What players do through the area and the director decides: chests, talks, recipes; and who is called away.
#include <gtest/gtest.h>

#include "server/player.h"
#include "server/realm/talks.h"
#include "server/things/carryables.h"

namespace {

Value rows(int kw, int quantity) { return Value::array({Value::object({{"kw", kw}, {"quantity", quantity}})}); }

struct Yard : Meadow {
    Yard() : Meadow({"............", "............", "............"}, {2, 1}) {
        area.carryables->stand("7", "chest", {3, 1}, Way::SOUTH);
        area.carryables->stand("8", "lamp", {1, 1}, Way::NONE);
        area.add(ComplexItem::creature("witch-1", {6, 1}, "witch"));
        area.add(ComplexItem::creature("witch-2", {7, 1}, "witch"));
    }
    void open(PeerId peer) {
        handle(peer, "chest_open", "carry-7");
        Value contents = asked().last("chest_open");
        contents.set("ok", true);
        contents.set("items", rows(2, 9));
        tell("chest_contents", contents);
    }
    void move(std::string_view to, Value kw, Value n) {
        say(ada, "chest_move", Value::object({{"entityId", "carry-7"}, {"to", to}, {"kw", kw}, {"n", n}}));
    }
};

}  // namespace

TEST(Chests, ShowEverybodyTheSame) {
    Yard yard;
    const PeerId ben = yard.join_at("ben", {2, 2});
    yard.move("bag", 2, 3);
    EXPECT_EQ(text_of(yard.heard(yard.ada).last("chest_moved"), "reason"), "NOT_OPEN");
    yard.open(yard.ada), yard.open(ben);
    EXPECT_EQ(yard.heard(ben).last("chest_contents")["items"], rows(2, 9));
    EXPECT_TRUE(flag_of(yard.row_of("carry-7"), "open"));

    for (const auto& [to, n] : {std::pair{"floor", Value(3)}, {"bag", Value("3")}}) yard.move(to, 2, n);
    EXPECT_EQ(yard.times_asked("chest_move"), 0U);
    yard.move("bag", 70, 5000);
    EXPECT_EQ(int_of(yard.asked().last("chest_move"), "kw"), 64);
    EXPECT_EQ(int_of(yard.asked().last("chest_move"), "n"), 999);
    yard.heard(ben).clear();
    yard.answer("chest_move", Value::object({{"ok", true}, {"moved", 3}, {"bag", 3}, {"chest", rows(2, 6)}}));
    EXPECT_EQ(int_of(yard.heard(yard.ada).last("chest_moved"), "moved"), 3);
    EXPECT_EQ(yard.heard(ben).last("chest_contents")["items"], rows(2, 6));

    yard.say(ben, "chest_close");
    yard.area.remove("carry-7");
    EXPECT_EQ(yard.heard(yard.ada).of("chest_closed").size(), 1U);
    EXPECT_EQ(yard.heard(ben).of("chest_closed").size(), 0U);
}

TEST(Chests, OpenForWhoeverMayAndStandsBeside) {
    const struct {
        const char *thing, *reason;
        void (*given)(Yard&);
    } cases[] = {
        {"carry-7", "VISITOR", [](Yard& yard) { yard.area.config.home_of = "ben"; }},
        {"carry-7", "NOT_YOURS", [](Yard& yard) { yard.area.config.land_of = "ben"; }},
        {"carry-7", "NOT_BESIDE", [](Yard& yard) { yard.body("ada").grid_position = {9, 1}; }},
        {"carry-8", "NOT_A_CHEST", [](Yard&) {}},
        {"witch-1", "NOT_HERE", [](Yard&) {}},
        {"carry-7", "", [](Yard& yard) { yard.body("ada").set_form("cat"); }},
    };
    for (const auto& c : cases) {
        Yard yard;
        c.given(yard);
        EXPECT_EQ(yard.handle(yard.ada, "chest_open", c.thing), c.reason);
        EXPECT_EQ(yard.times_asked("chest_open"), c.reason[0] ? 0U : 1U);
    }
}

TEST(Talks, AreEachPlayersOwn) {
    Yard yard;
    const PeerId ben = yard.join_at("ben", {2, 2});
    for (const PeerId peer : {yard.ada, ben}) yard.say(peer, "talk_intent", Value::object({{"entityId", "witch-1"}}));
    EXPECT_EQ(yard.times_asked("dialogue_start"), 2U);
    EXPECT_EQ(text_of(yard.asked().last("dialogue_start"), "characterId"), "witch");

    yard.tell("dialogue_line", Value::object({{"entityId", "p-ben"}, {"characterId", "witch"}, {"text", "Well?"}}));
    EXPECT_EQ(text_of(yard.heard(ben).last("dialogue_line"), "entityId"), "witch-1");
    EXPECT_TRUE(yard.heard(yard.ada).of("dialogue_line").empty());
    yard.say(ben, "dialogue_choose", Value::object({{"index", 2}, {"pick", 65}}));
    EXPECT_EQ(int_of(yard.asked().last("dialogue_choose"), "index"), 2);
    EXPECT_FALSE(yard.asked().last("dialogue_choose").has("pick"));

    yard.tell("dialogue_end", Value::object({{"entityId", "p-ben"}, {"characterId", "witch"}, {"exitLine", "Bye"}}));
    EXPECT_EQ(text_of(yard.heard(ben).last("dialogue_end"), "exitLine"), "Bye");
    yard.say(ben, "dialogue_advance");
    EXPECT_EQ(yard.times_asked("dialogue_advance"), 0U);
    EXPECT_TRUE(yard.area.talks->engaged().contains("witch-1"));
    yard.say(yard.ada, "talk_intent", Value::object({{"entityId", "witch-2"}}));
    EXPECT_FALSE(yard.area.talks->engaged().contains("witch-1"));
    yard.ada = yard.join("ada");
    EXPECT_FALSE(yard.area.talks->engaged().contains("witch-2")) << "her other device knows of no talk";
    yard.say(yard.ada, "talk_intent", Value::object({{"entityId", "witch-2"}}));
    yard.hang_up(yard.ada);
    EXPECT_EQ(yard.times_asked("dialogue_leave"), 1U);
    EXPECT_FALSE(yard.area.talks->engaged().contains("witch-2"));
}

TEST(Talks, OutliveTheGoodbyeOfTheLastOne) {
    Yard yard;
    yard.area.talks->give_character("witch-2", "wizard");
    yard.say(yard.ada, "talk_intent", Value::object({{"entityId", "witch-1"}}));
    yard.say(yard.ada, "talk_intent", Value::object({{"entityId", "witch-2"}}));
    yard.tell("dialogue_end", Value::object({{"entityId", "p-ada"}, {"characterId", "witch"}}));
    EXPECT_TRUE(yard.heard(yard.ada).of("dialogue_end").empty());
    yard.say(yard.ada, "dialogue_advance");
    EXPECT_EQ(yard.times_asked("dialogue_advance"), 1U);
}

TEST(Talks, BeginOnlyWithCharactersNearby) {
    const struct {
        const char *thing, *character;
        int x;
    } cases[] = {{"carry-7", "", 2}, {"nobody", "", 2}, {"p-ada", "", 2}, {"witch-2", "witch", 0}};
    for (const auto& c : cases) {
        Yard yard;
        yard.area.find("witch-2")->grid_position.x = 11;
        yard.body("ada").grid_position = {c.x, 1};
        yard.say(yard.ada, "talk_intent", Value::object({{"entityId", c.thing}}));
        EXPECT_EQ(yard.heard(yard.ada).last("dialogue_end")["characterId"], Value(c.character)) << c.thing;
        EXPECT_EQ(yard.times_asked("dialogue_start"), 0U);
    }
}

TEST(RecipeChoices, AreTheDirectorsToKeep) {
    const Value learnt = Value::object({{"4", Value::object({{"known", Value::array({22, 49})}, {"use", 22}})}});
    const struct {
        const char* spell;
        Value at;
        int kw;
        bool asked;
    } cases[] = {{"fireball", 4, 49, true},  {"fireball", 4, 22, false}, {"fireball", 4, 50, false},
                 {"fireball", 1, 49, false}, {"freeze", 4, 49, false},   {"fireball", "4", 49, false}};
    for (const auto& c : cases) {
        TestArea area;
        area.grant("g", "ada",
                   Value::object({{"spells", Value::array({"fireball"})},
                                  {"spellFills", Value::object({{"fireball", learnt}})}}));
        const PeerId ada = area.connect();
        area.say(ada, "hello", Value::object({{"joinGrant", "g"}}));
        area.say(ada, "set_spell_fill", Value::object({{"spellId", c.spell}, {"at", c.at}, {"kw", c.kw}}));
        EXPECT_EQ(area.asked().of("spell_fill_set").size(), c.asked) << c.spell << c.kw;
        EXPECT_EQ(area.heard(ada).of("spell_update").size(), !c.asked && c.at.is_number());
        if (!c.asked) continue;
        area.tell("spell_fills", Value::object({{"accountId", "ada"}, {"spellId", "fireball"}, {"fills", learnt}}));
        EXPECT_EQ(area.heard(ada).last("spell_update")["fills"], learnt);
    }
}

TEST(Evictions, CallABodyAway) {
    for (const auto& [reason, code] :
         {std::pair{"account deleted", "ACCOUNT_DELETED"}, {"gone elsewhere", "TAKEN_OVER"}}) {
        Yard yard;
        yard.tell("drop_body", Value::object({{"accountId", ""}, {"reason", reason}}));
        EXPECT_TRUE(yard.area.find("p-ada"));
        yard.tell("drop_body", Value::object({{"accountId", "ada"}, {"reason", reason}}));
        EXPECT_FALSE(yard.area.find("p-ada"));
        EXPECT_EQ(text_of(yard.heard(yard.ada).last("error"), "code"), code);
        yard.say(yard.ada, "hello");
        EXPECT_FALSE(yard.area.body_of(AccountId("ada"))) << "gone is gone";
        yard.run_ms(1500);
        EXPECT_TRUE(yard.is_hung_up_on(yard.ada));
    }
}

TEST(Evictions, LeaveADeletedAccountNoWayIn) {
    Yard yard;
    yard.grant("hers", "ada");
    yard.grant("his", "ben");
    yard.tell("drop_body", Value::object({{"accountId", "ada"}, {"reason", "account deleted"}}));
    for (const auto* grant : {"hers", "his"}) yard.say(yard.connect(), "hello", Value::object({{"joinGrant", grant}}));
    EXPECT_FALSE(yard.area.body_of(AccountId("ada")));
    EXPECT_TRUE(yard.area.body_of(AccountId("ben")));
}
