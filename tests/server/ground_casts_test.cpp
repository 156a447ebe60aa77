// Spells that change the ground: where they may, what they cost, and who hears of it.
#include <gmock/gmock.h>

#include "server/casters.h"
#include "server/ground/live_ground.h"
#include "server/rounds/arenas.h"

namespace {

struct Shapers : Casters {
    std::string cast_at(std::string_view spell, const Value& x, const Value& y) {
        heard(ada).clear();
        say(ada, "cast_spell", Value::object({{"spellId", spell}, {"x", x}, {"y", y}}));
        return text_of(heard(ada).last("cast_result"), "reason");
    }
    int ground(const Cell& cell) const { return area.grid.ground_at(cell); }
};

}  // namespace

TEST(GroundCasts, AreRefusedBeforeAnythingIsSpent) {
    constexpr int FAR = 2'147'483'647;
    const struct {
        const char* spell;
        Value x, y;
        const char* reason;
        void (*given)(Shapers&);
    } cases[] = {
        {"grass", 9, 5, "NOTHING", [](Shapers&) {}},
        {"water", 1, 2, "PROTECTED", [](Shapers&) {}},
        {"water", 40, 5, "TOO_FAR", [](Shapers&) {}},
        {"water", -FAR - 1, FAR, "TOO_FAR", [](Shapers&) {}},
        {"water", 9, -1, "NO_ROOM", [](Shapers&) {}},
        {"water", 9, 5, "NOT_HERE", [](Shapers& here) { here.area.config.cast.emplace(); }},
        {"water", 9, 5, "NOT_NOW",
         [](Shapers& here) {
             here.area.arenas->rings.set("ring", {.state = Arenas::State::INTRO, .fighters = {{"ada"}}});
         }},
        {"water", 9, 5, "TOO_SOON",
         [](Shapers& here) {
             here.cast(here.ada, "lava");
             here.pay();
         }},
    };
    for (const auto& c : cases) {
        Shapers here;
        c.given(here);
        here.asked().clear();
        EXPECT_EQ(here.cast_at(c.spell, c.x, c.y), c.reason) << c.spell;
        EXPECT_EQ(here.times_asked("inventory_spend"), 0U) << c.reason;
    }
    Shapers here;
    here.cast_at("water", 9, "here");
    EXPECT_EQ(here.heard(here.ada).last("error"),
              Value::object({{"code", "BAD_PAYLOAD"}, {"message", "cast_spell x and y must be numbers"}}));
}

// The ground is the first thing that everybody hears of, and the caster's answer the last.
TEST(GroundCasts, ChangeTheGroundOnceTheyArePaidFor) {
    constexpr int GRASS = 2, WATER = 7, LAVA = 30;
    const ContentTable<SpellTable>::Instead spells(*Json::read(R"({"accident": {"length": 3},
        "categories": [{"id": "terraforming", "castEverySec": 0.5}], "tuning": {"groundReachCells": 20}, "spells": [
        {"id": "water", "category": "terraforming", "ingredients": [57, 8, 23, 8], "catalysts": [62],
         "ground": {"to": 7}},
        {"id": "lava", "category": "terraforming", "ingredients": [57, 30, 23, 30], "ground": {"to": 30}}]})"));
    Shapers here;
    EXPECT_EQ(here.cast_at("water", 8, 6), "");
    EXPECT_EQ(here.asked().last("inventory_spend")["needs"],
              Value::array({Value::object({{"kw", 62}, {"quantity", 1}})}));
    EXPECT_EQ(here.ground({8, 6}), GRASS);
    here.heard(here.ada).clear();
    here.pay();
    EXPECT_EQ(here.ground({8, 6}), WATER);
    std::vector<std::string> told = here.heard(here.ada).types();
    std::erase(told, "area_update");
    EXPECT_THAT(told, testing::ElementsAre("ground_changed", "spell_cast", "cast_result"));
    const Value& cast = here.heard(here.ben).last("spell_cast");
    EXPECT_EQ(text_of(cast, "delivery"), "ground");
    EXPECT_EQ(int_of(cast, "cells"), 1);
    EXPECT_EQ(here.heard(here.ada).last("cast_result"),
              Value::object(
                  {{"ok", true}, {"spellId", "water"}, {"castId", cast["castId"]}, {"x", 8}, {"y", 6}, {"cells", 1}}));
    EXPECT_EQ(text_of(here.asked().last("ground_cast"), "spellId"), "water");

    here.run_ms(500);
    EXPECT_EQ(here.cast(here.ada, "lava"), "") << "nothing is pointed at: in front of the caster";
    here.area.remove("p-ada");
    here.pay();
    EXPECT_EQ(here.ground({5, 4}), LAVA) << "whether the caster is there still or not";
}

TEST(GroundCasts, GiveBackWhatCameToNothing) {
    Shapers here;
    const SpellGround lava = *Spells::ground_of("lava");
    here.cast_at("lava", 8, 6);
    EXPECT_TRUE(here.area.live_ground->change(here.area.live_ground->plan({{8, 6}, lava, {}}, 0)).ok());
    here.pay();
    EXPECT_EQ(text_of(here.heard(here.ada).last("cast_result"), "message"),
              "Nothing there would change — your ingredients are back");
    EXPECT_EQ(here.times_asked("inventory_grant"), 4U);
    EXPECT_EQ(here.cast_at("water", 8, 7), "") << "and the next cast needn't wait";
}
