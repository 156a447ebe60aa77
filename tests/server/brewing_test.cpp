// Cauldrons: who may put one up, what is tossed in and paid for, and what comes out.
#include <gtest/gtest.h>

#include "core/json.h"
#include "server/bodies/health.h"
#include "server/casters.h"
#include "server/realm/world_state.h"
#include "server/rounds/arenas.h"
#include "server/spells/cauldrons.h"
#include "server/spells/payments.h"
#include "server/spells/scrolls.h"

namespace {

const BrewRules::Tosses FIREBALL{21, 30, 30, 22, 48}, TOWER{23, 3, 30, 3};

// Ada and Ben have a cauldron each, and no spell to their names.
struct Kitchen : Casters {
    Kitchen() {
        for (const PeerId peer : {ada, ben}) {
            account(peer).unlocks.push("cauldron");
            account(peer).spells = Value::array();
        }
    }
    PeerAccount& account(PeerId peer) { return area.channel->peers.find(peer)->account; }

    // Each gives the reason of a refusal.
    std::string open(PeerId peer) {
        heard(peer).clear();
        say(peer, "cauldron_open");
        return text_of(heard(peer).last("cauldron_opened"), "reason");
    }
    std::string toss(PeerId peer, const Value& kw) {
        heard(peer).clear();
        say(peer, "cauldron_drop", Value::object({{"kw", kw}}));
        return text_of(heard(peer).last("cauldron_drop_result"), "reason");
    }
    std::string keep(PeerId peer, std::string_view spell) {
        heard(peer).clear();
        say(peer, "cauldron_keep", Value::object({{"spellId", spell}}));
        return text_of(heard(peer).last("cauldron_keep_result"), "reason");
    }

    void toss_all(PeerId peer, const BrewRules::Tosses& tosses) {
        for (const int kw : tosses) {
            EXPECT_EQ(toss(peer, kw), "");
            pay();
        }
    }
    // What everybody is told of it. All that follows stands in `heard`.
    Value brew(PeerId peer, const BrewRules::Tosses& tosses) {
        EXPECT_EQ(open(peer), "");
        toss_all(peer, tosses);
        for (const PeerId each : {ada, ben}) heard(each).clear();
        run_ms(Cauldrons::SETTLE_MS);
        return heard(ben).last("brew_result");
    }
    std::vector<std::string> told_first(PeerId peer) {
        std::vector<std::string> types = heard(peer).types();
        std::erase(types, "area_update");
        types.resize(3);
        return types;
    }
    const Value& closed(PeerId peer) { return heard(peer).last("cauldron_closed"); }
    std::size_t cauldrons() {
        std::size_t standing = 0;
        for (const auto& [id, thing] : area.entities) standing += thing.kind == Cauldrons::KIND;
        return standing;
    }
};

Value closing(std::string_view reason, int lost) { return Value::object({{"reason", reason}, {"lost", lost}}); }

}  // namespace

TEST(Cauldrons, StandBeforeWhoeverMayBrew) {
    const struct {
        const char* reason;
        void (*given)(Kitchen&);
    } cases[] = {
        {"VISITOR", [](Kitchen& here) { here.area.config.home_of = "ben"; }},
        {"SWIMMING",
         [](Kitchen& here) {
             here.area.grid.set_ground({4, 4}, 19);
             here.account(here.ada).unlocks = Value::array();
         }},
        {"NO_CAULDRON", [](Kitchen& here) { here.account(here.ada).unlocks = Value::array(); }},
        {"FROZEN", [](Kitchen& here) { here.give("ada", "frozen", 9000); }},
        {"NO_ROOM", [](Kitchen& here) { here.body("ben").grid_position = {5, 4}; }},
        {"NO_ROOM", [](Kitchen& here) { here.area.grid.set_ground({5, 4}, 19); }},
        {"NO_ROOM", [](Kitchen& here) { here.area.config.entry = {5, 4}; }},
        {"NO_ROOM", [](Kitchen& here) { here.area.grid.set_portal({6, 5}, {}); }},
    };
    for (const auto& c : cases) {
        Kitchen here;
        c.given(here);
        EXPECT_EQ(here.open(here.ada), c.reason);
        EXPECT_EQ(here.cauldrons(), 0U) << c.reason;
    }

    Kitchen here;
    EXPECT_EQ(here.toss(here.ada, 21), "NOT_OPEN");
    here.area.scrolls->hydrate(
        *Json::read(R"({"placements": [{"kind": "spell", "x": 5, "y": 4, "spellId": "healing"}]})"));
    EXPECT_EQ(here.open(here.ada), "") << "it won't stay on the scroll, which she may not even see";
    const Value opened = here.heard(here.ada).last("cauldron_opened");
    EXPECT_EQ(std::tuple(int_of(opened, "x"), int_of(opened, "y"), int_of(opened, "n", -1)), std::tuple(5, 4, 0));
    EXPECT_FALSE(here.area.grid.is_walkable({5, 4}));
    EXPECT_EQ(WorldState::save(here.area).find("cauldron"), std::string::npos);
    EXPECT_EQ(here.open(here.ada), "");
    EXPECT_EQ(here.heard(here.ada).last("cauldron_opened"), opened) << "the same one again";
    EXPECT_EQ(here.cauldrons(), 1U);

    here.area.config.land_of = "ben";
    here.say(here.ben, "land_remove", Value::object({{"entityId", opened["entityId"]}}));
    EXPECT_EQ(here.cauldrons(), 1U) << "on his land, but it isn't his";
}

// Two who brew side by side would shut it, for as long as they like.
TEST(Cauldrons, LeaveAWayThrough) {
    for (const char* const home : {"", "ada"}) {
        Kitchen here;
        for (int y = 0; y < here.area.grid.height; ++y)
            if (y != 4 && y != 5) here.area.grid.set_walkable({5, y}, false);
        here.area.grid.set_portal({0, 0}, {});
        here.body("ben").grid_position = {4, 5};
        here.area.doings["p-ben"].facing = Way::EAST;
        EXPECT_EQ(here.open(here.ben), "");
        here.area.config.home_of = home;
        EXPECT_EQ(here.open(here.ada), *home ? "" : "NO_ROOM") << "at home she can put it away again";
    }
}

TEST(Cauldrons, TakeWhatIsPaidFor) {
    Kitchen here;
    here.open(here.ada);
    for (const Value& kw : {Value(99), Value(0), Value("21"), Value()}) {
        here.toss(here.ada, kw);
        EXPECT_EQ(text_of(here.heard(here.ada).last("error"), "code"), "BAD_PAYLOAD");
    }
    EXPECT_EQ(here.toss(here.ada, 21), "");
    const Value& price = here.asked().last("inventory_spend");
    EXPECT_EQ(price["items"], Value::array({Value::object({{"kw", 21}, {"delta", 1}})}));
    EXPECT_EQ(text_of(price, "reason"), "cauldron");
    EXPECT_EQ(here.toss(here.ada, 30), "BUSY");
    EXPECT_EQ(here.times_asked("inventory_spend"), 1U);
    here.pay();
    EXPECT_EQ(int_of(here.heard(here.ben).last("cauldron_dropped"), "n"), 1);
    EXPECT_EQ(here.toss(here.ada, 30), "");
    here.pay(Value::object({{"ok", false}}));
    EXPECT_EQ(text_of(here.heard(here.ada).last("cauldron_drop_result"), "message"), "You don't have that");
    EXPECT_EQ(int_of(here.heard(here.ada).last("cauldron_drop_result"), "kw"), 30);
    here.toss_all(here.ada, {30, 30});
    EXPECT_EQ(here.heard(here.ben).last("cauldron_dropped")["puff"],
              Value::object({{"category", "attack"}, {"puff", "jet"}, {"a", 30}, {"b", 30}}));
    here.toss_all(here.ada, {30, 48});
    EXPECT_EQ(here.toss(here.ada, 2), "BUSY") << "it is done, and about to settle";
    EXPECT_TRUE(here.heard(here.ben).of("brew_result").empty());
}

// Late, twice or never: nothing goes in twice, and the pot takes more.
TEST(Cauldrons, WaitForNoDirectorForever) {
    Kitchen here;
    here.open(here.ada);
    here.toss(here.ada, 21);
    here.run_ms(Payments::LONGEST_WAIT_MS);
    EXPECT_EQ(text_of(here.heard(here.ada).last("cauldron_drop_result"), "reason"), "NO_ANSWER");
    EXPECT_EQ(here.toss(here.ada, 21), "");
    here.pay(Value::object({{"ok", true}}), 1);
    EXPECT_EQ(here.heard(here.ben).of("cauldron_dropped").size(), 0U) << "too late";
    EXPECT_EQ(here.times_asked("inventory_grant"), 1U) << "so it is given back";
    here.pay();
    here.pay();
    EXPECT_EQ(here.heard(here.ben).of("cauldron_dropped").size(), 1U);

    here.toss(here.ada, 30);
    here.lose_director();
    here.tick();
    EXPECT_EQ(text_of(here.heard(here.ada).last("cauldron_drop_result"), "reason"), "NO_ANSWER");
    EXPECT_EQ(here.toss(here.ada, 30), "NO_ANSWER");
    here.regain_director();
    EXPECT_EQ(here.toss(here.ada, 30), "");
    here.say(here.ada, "cauldron_close");
    here.open(here.ada);
    here.pay();
    EXPECT_EQ(here.heard(here.ben).of("cauldron_dropped").size(), 1U) << "it was meant for the other cauldron";
}

// The area owes what has become nothing yet, and starts again from what it has saved.
TEST(Cauldrons, AndSpellsArePaidBackByTheNextArea) {
    using Kws = std::vector<int>;
    const struct {
        const char* what;
        Kws back;
        void (*happens)(Kitchen&);
    } cases[] = {
        {"it lies in the pot", {21, 30}, [](Kitchen& here) { here.toss_all(here.ada, {21, 30}); }},
        {"the area ends, and hangs up",
         {21, 30},
         [](Kitchen& here) {
             here.toss_all(here.ada, {21, 30});
             here.tell("area_shutdown");
             here.hang_up(here.ada);
         }},
        {"she walks away",
         {},
         [](Kitchen& here) {
             here.toss_all(here.ada, {21, 30});
             here.hang_up(here.ada);
         }},
        {"a spell came of it",
         {},
         [](Kitchen& here) {
             here.toss_all(here.ada, FIREBALL);
             here.run_ms(Cauldrons::SETTLE_MS);
         }},
        {"the director answers late",
         {21},
         [](Kitchen& here) {
             here.toss(here.ada, 21);
             here.run_ms(Payments::LONGEST_WAIT_MS);
             here.pay();
         }},
        {"nobody has found the chest yet",
         {26, 39, 26},
         [](Kitchen& here) {
             here.account(here.ada).learn("found-chest");
             here.cast(here.ada, "found-chest");
             here.pay();
         }},
        {"her arms are full",
         {26, 39, 26},
         [](Kitchen& here) {
             here.account(here.ada).learn("found-chest");
             here.cast(here.ada, "found-chest");
             here.pay();
             here.answer("carry_new", NO);
         }},
    };
    for (const auto& c : cases) {
        Kitchen here;
        here.open(here.ada);
        c.happens(here);
        TestArea next(*Json::read(WorldState::save(here.area)));
        Kws back;
        for (const Message& grant : next.asked().of("inventory_grant")) {
            back.push_back(int_of<int>(grant.payload, "kw"));
            EXPECT_EQ(std::tuple(text_of(grant.payload, "accountId"), int_of(grant.payload, "delta")),
                      std::tuple("ada", 1));
        }
        EXPECT_EQ(back, c.back) << c.what;
    }
}

TEST(Cauldrons, AskForCatalystsAtTheLastToss) {
    const ContentTable<SpellTable>::Instead spells(*Json::read(R"({"accident": {"length": 3}, "spells": [
        {"id": "pond", "ingredients": [57, 8, 23, 8], "catalysts": [62]}]})"));
    const Value crystal = Value::array({Value::object({{"kw", 62}, {"quantity", 1}})});
    Kitchen here;
    here.open(here.ada);
    here.toss_all(here.ada, {57, 8, 23});
    EXPECT_FALSE(here.asked().last("inventory_spend").has("needs"));
    here.toss(here.ada, 8);
    EXPECT_EQ(here.asked().last("inventory_spend")["needs"], crystal);
    here.pay(Value::object({{"ok", false}, {"refused", "needs"}, {"needs", crystal}}));
    EXPECT_EQ(text_of(here.heard(here.ada).last("cauldron_drop_result"), "message"), "You need a Terra Crystal");
    here.area.config.land_of = "ada";
    EXPECT_EQ(here.toss(here.ada, 8), "") << "the others lie there still";
    EXPECT_FALSE(here.asked().last("inventory_spend").has("needs")) << "not on one's own land";
    EXPECT_EQ(here.asked().last("inventory_spend")["items"].size(), 1U);
}

TEST(Cauldrons, ArePutAwayWithTheirBrew) {
    const struct {
        const char* reason;
        void (*what)(Kitchen&);
    } cases[] = {
        {"closed", [](Kitchen& here) { here.say(here.ada, "cauldron_close"); }},
        {"died", [](Kitchen& here) { here.area.health->hurt_player(here.body("ada"), 99, "spell"); }},
        {"left", [](Kitchen& here) { here.area.remove("p-ada"); }},
        {"left", [](Kitchen& here) { here.join("ada"); }},
        {"left", [](Kitchen& here) { here.tell("drop_body", Value::object({{"accountId", "ada"}})); }},
        {"away", [](Kitchen& here) { here.body("ada").grid_position = {3, 4}; }},
        {"away", [](Kitchen& here) { here.area.grid.set_ground({4, 4}, 19); }},
        {"away",
         [](Kitchen& here) { here.area.remove(text_of(here.heard(here.ben).last("cauldron_dropped"), "cauldronId")); }},
    };
    for (const auto& c : cases) {
        Kitchen here;
        here.open(here.ada);
        here.toss_all(here.ada, {23, 3, 30});
        here.body("ada").grid_position = {4, 3};
        here.tick();
        EXPECT_EQ(here.cauldrons(), 1U) << "a step aside is not away";
        here.body("ada").grid_position = {4, 4};
        here.toss_all(here.ada, {3});
        c.what(here);
        here.run_ms(2 * Cauldrons::SETTLE_MS);
        EXPECT_EQ(here.closed(here.ada), closing(c.reason, 4));
        EXPECT_EQ(here.heard(here.ada).of("cauldron_closed").size(), 1U) << c.reason;
        EXPECT_EQ(here.cauldrons(), 0U) << c.reason;
        EXPECT_TRUE(here.area.grid.is_walkable({5, 4})) << c.reason;
        EXPECT_TRUE(here.heard(here.ben).of("brew_result").empty()) << c.reason << ": nothing comes of it";
    }
    Kitchen here;
    here.open(here.ada);
    here.hang_up(here.ada);
    EXPECT_EQ(here.cauldrons(), 0U);
    here.say(here.ben, "cauldron_close");
    EXPECT_EQ(here.closed(here.ben), closing("closed", 0)) << "who has none is told so";
}

TEST(Brewing, MakesTheSpell) {
    Kitchen here;
    const Value result = here.brew(here.ada, FIREBALL);
    EXPECT_EQ(std::tuple(text_of(result, "kind"), text_of(result, "spellId"), text_of(result, "by")),
              std::tuple("spell", "fireball", "p-ada"));
    EXPECT_EQ(result["fills"], Value::object({{"4", 22}}));
    EXPECT_EQ(here.told_first(here.ada), (std::vector<std::string>{"brew_result", "cauldron_closed", "spell_cast"}));
    EXPECT_TRUE(here.heard(here.ada).of("cast_result").empty());
    EXPECT_EQ(here.times_asked("inventory_spend"), FIREBALL.size()) << "nothing is spent again";
    const Value log = here.asked().last("brew_log");
    EXPECT_EQ(log["seq"], Value::array(FIREBALL));
    EXPECT_EQ(text_of(log, "spellId"), "fireball");
    here.run_ms(1000);
    EXPECT_LT(here.body("ben").hp, 20 - *Spells::spell_of("fireball").effect.damage)
        << "a ruby burns better than what the book says";

    here.brew(here.ada, FIREBALL);
    EXPECT_EQ(here.heard(here.ben).of("spell_cast").size(), 1U) << "however soon";
}

TEST(Brewing, FizzlesWhereACastWouldBeRefused) {
    const struct {
        BrewRules::Tosses tosses;
        const char* reason;
        void (*given)(Kitchen&);
    } cases[] = {
        {FIREBALL, "NOT_HERE", [](Kitchen& here) { here.area.config.cast.emplace(); }},
        {FIREBALL, "FROZEN", [](Kitchen& here) { here.give("ada", "frozen", 9000); }},
        {{21, 30, 30, 30, 44}, "NO_ONE", [](Kitchen& here) { here.area.config.pvp = false; }},
        {{15, 20, 20, 8, 26}, "FULL_HEALTH", [](Kitchen&) {}},
        {{60, 60, 28, 20}, "OWN_LAND", [](Kitchen&) {}},
        {{57, 2, 23, 2}, "NOTHING", [](Kitchen&) {}},
        {{57, 30, 23, 30},
         "NOT_NOW",
         [](Kitchen& here) {
             here.area.arenas->rings.set("ring", {.state = Arenas::State::INTRO, .fighters = {{"ada"}}});
         }},
        {{2, 2, 20}, "", [](Kitchen&) {}},
    };
    for (const auto& c : cases) {
        Kitchen here;
        here.open(here.ada);
        here.toss_all(here.ada, c.tosses);
        c.given(here);
        here.run_ms(Cauldrons::SETTLE_MS);
        const Value& result = here.heard(here.ben).last("brew_result");
        EXPECT_EQ(text_of(result, "reason"), c.reason);
        EXPECT_EQ(text_of(result, "kind"), *c.reason ? "fizzle" : "spell") << c.reason;
        EXPECT_EQ(here.closed(here.ada), closing("done", 0)) << c.reason;
        EXPECT_TRUE(here.heard(here.ben).of("spell_cast").empty()) << c.reason;
    }
}

TEST(Brewing, ChangesTheGroundAroundTheCauldron) {
    Kitchen here;
    here.area.config.entry = {14, 10};
    const Value result = here.brew(here.ada, {57, 30, 22, 30});
    EXPECT_EQ(text_of(result, "kind"), "spell");
    EXPECT_EQ(here.told_first(here.ada),
              (std::vector<std::string>{"brew_result", "cauldron_closed", "ground_changed"}));
    EXPECT_TRUE(here.area.grid.is_lava({5, 4}));
    EXPECT_FALSE(here.area.grid.is_lava({4, 4})) << "but for the brewer's own cell";
    EXPECT_EQ(int_of(here.heard(here.ben).last("spell_cast"), "cells"), 4) << "as wide as a ruby makes it";
    EXPECT_TRUE(here.heard(here.ada).of("cast_result").empty());
}

TEST(Brewing, GoesOffWhenItLeavesEveryPath) {
    const BrewRules::Tosses seed{27, 2, 27}, flowers{20, 2, 2}, mud{48, 2, 2};
    const struct {
        BrewRules::Tosses tosses;
        int ada, ben, imp;  // the health that is left of 20, 20 and 20
        const char* tinted;
        void (*given)(Kitchen&);
    } cases[] = {
        {flowers, 20, 20, 20, "p-ada", [](Kitchen&) {}},
        {mud, 20, 20, 20, "imp-1", [](Kitchen&) {}},
        {mud, 20, 20, 20, "p-ada",
         [](Kitchen& here) {
             here.body("ben").grid_position = {12, 4};
             here.area.find("imp-1")->grid_position = {12, 8};
         }},
        {seed, 12, 12, 12, "p-ada", [](Kitchen&) {}},
        {seed, 12, 20, 20, "p-ada", [](Kitchen& here) { here.area.config.harm = false; }},
        {seed, 12, 20, 12, "p-ada", [](Kitchen& here) { here.area.config.pvp = false; }},
        {seed, 12, 20, 12, "p-ada", [](Kitchen& here) { here.body("ben").grid_position = {8, 4}; }},
    };
    for (const auto& c : cases) {
        Kitchen here;
        ComplexItem& imp = here.area.add(ComplexItem::creature("imp-1", {5, 6}, "mud-monster"));
        imp.hp = imp.hp_max = 20;
        c.given(here);
        const Value result = here.brew(here.ada, c.tosses);
        EXPECT_EQ(text_of(result, "kind"), "accident");
        EXPECT_EQ(result["tinted"], Value::array({Value(c.tinted)}));
        EXPECT_EQ(std::tuple(here.body("ada").hp, here.body("ben").hp, imp.hp), std::tuple(c.ada, c.ben, c.imp));
        EXPECT_EQ(result["hits"].size(), std::size_t(c.ada < 20) + (c.ben < 20) + (c.imp < 20));
        EXPECT_EQ(here.keep(here.ada, "fireball"), "NOT_BREWED");
    }

    Kitchen here;
    here.body("ada").hp = 3;
    const Value result = here.brew(here.ada, seed);
    EXPECT_TRUE(flag_of(result["hits"].items().front(), "died"));
    EXPECT_EQ(result["tinted"].size(), 0U);
    EXPECT_EQ(here.told_first(here.ada), (std::vector<std::string>{"brew_result", "cauldron_closed", "player_died"}));
    EXPECT_EQ(text_of(here.heard(here.ben).last("player_died"), "cause"), "cauldron");
}

TEST(Brewing, GivesWhoeverKeepsItTheSpell) {
    Kitchen here;
    EXPECT_EQ(here.keep(here.ada, "fireball"), "NOT_BREWED");
    here.area.config.cast.emplace();  // what fizzles was brewed all the same
    here.brew(here.ada, FIREBALL);
    EXPECT_EQ(here.keep(here.ada, "freeze"), "NOT_BREWED");
    EXPECT_EQ(here.keep(here.ben, "fireball"), "NOT_BREWED");
    EXPECT_EQ(here.times_asked("spell_grant"), 0U);
    EXPECT_EQ(here.keep(here.ada, "fireball"), "");
    const Value wish = here.asked().last("spell_grant");
    EXPECT_EQ(text_of(wish, "source"), "cauldron");
    EXPECT_EQ(wish["fills"], Value::object({{"4", 22}}));
    here.lose_director();
    here.regain_director();
    EXPECT_EQ(here.asked().last("spell_grant"), wish) << "until he has answered";

    const Value mine = Value::object({{"4", Value::object({{"known", Value::array({22})}, {"use", 22}})}});
    here.answer("spell_grant", Value::object({{"first", true}, {"fills", mine}}));
    EXPECT_EQ(text_of(here.heard(here.ada).last("spell_update"), "source"), "cauldron");
    here.area.config.cast.reset();
    EXPECT_EQ(here.cast(here.ada, "fireball"), "");
    EXPECT_EQ(int_of(here.asked().last("inventory_spend")["items"].items().at(3), "kw"), 22);
    here.pay();
    here.keep(here.ada, "fireball");
    EXPECT_TRUE(flag_of(here.heard(here.ada).last("cauldron_keep_result"), "known"));
    EXPECT_EQ(here.times_asked("spell_grant"), 2U);
}

TEST(Brewing, GivesNobodyWhatAnotherHasBrewed) {
    Kitchen here;
    here.brew(here.ada, FIREBALL);
    here.area.remove("p-ada");
    here.grant("later", "eve");
    here.say(here.ada, "hello", Value::object({{"joinGrant", "later"}}));
    EXPECT_EQ(here.keep(here.ada, "fireball"), "NOT_BREWED") << "on the same line, but as somebody else";
}

TEST(Brewing, IsRememberedWhileTheLineIsLost) {
    Kitchen here;
    here.brew(here.ada, FIREBALL);
    here.hang_up(here.ada);
    here.tick();
    const PeerId back = here.join("ada");
    EXPECT_EQ(here.heard(back).last("brew_offer"), *Json::read(R"({"spellId": "fireball", "fills": {"4": 22}})"));
    EXPECT_EQ(here.keep(back, "fireball"), "");
    here.answer("spell_grant", Value::object({{"first", true}}));
    const auto is_offered_again = [&](PeerId peer) {
        here.heard(peer).clear();
        here.say(peer, "hello");
        return !here.heard(peer).of("brew_offer").empty();
    };
    EXPECT_FALSE(is_offered_again(back)) << "she has it";
    here.brew(here.ben, FIREBALL);
    EXPECT_TRUE(is_offered_again(here.ben));
    here.say(here.ben, "cauldron_decline", Value::object({{"spellId", "fireball"}}));
    EXPECT_FALSE(is_offered_again(here.ben)) << "he doesn't want it";
}

TEST(Brewing, TeachesWhatElseASpellTakes) {
    const struct {
        const char* known;  // at the fourth place
        bool teaches;
    } cases[] = {{"[30]", true}, {"[30, 22]", false}, {"[30, 2, 3, 4, 5]", false}};
    for (const auto& c : cases) {
        Kitchen here;
        here.account(here.ada).learn("fireball");
        here.account(here.ada).keep_fills(
            "fireball", Value::object({{"4", Value::object({{"known", *Json::read(c.known)}, {"use", 30}})}}));
        here.brew(here.ada, FIREBALL);
        EXPECT_EQ(here.asked().last("spell_recipe")["fills"], c.teaches ? Value::object({{"4", 22}}) : Value())
            << c.known;
        here.brew(here.ben, FIREBALL);
        EXPECT_EQ(here.times_asked("spell_recipe"), std::size_t(c.teaches)) << "nothing of a spell that isn't theirs";
    }
}

// Villagers pay for nothing, and their cauldrons stay.
TEST(Brewing, IsOpenToVillagers) {
    Kitchen here;
    here.area.add(ComplexItem::thing("obj-1", {8, 8}, "cauldron"));
    const ComplexItem& witch = here.area.add(ComplexItem::creature("witch-1", {8, 9}, "witch"));
    for (int times = 1; times <= 2; ++times) {
        for (const int kw : {20, 2, 2}) {
            EXPECT_TRUE(here.area.cauldrons->takes_more("obj-1"));
            here.area.cauldrons->toss(witch, "obj-1", kw);
        }
        EXPECT_FALSE(here.area.cauldrons->takes_more("obj-1"));
        here.run_ms(Cauldrons::SETTLE_MS);
        EXPECT_EQ(here.heard(here.ada).of("brew_result").size(), static_cast<std::size_t>(times));
    }
    EXPECT_EQ(text_of(here.heard(here.ada).last("brew_result"), "by"), "witch-1");
    EXPECT_EQ(here.cauldrons(), 1U);
    EXPECT_TRUE(here.heard(here.ada).of("cauldron_closed").empty());
    EXPECT_TRUE(here.asked().of("brew_log").empty());

    for (const int kw : TOWER) here.area.cauldrons->toss(witch, "obj-1", kw);
    here.area.remove("witch-1");
    here.run_ms(Cauldrons::SETTLE_MS);
    EXPECT_EQ(text_of(here.heard(here.ada).last("brew_result"), "reason"), "GONE");
}
