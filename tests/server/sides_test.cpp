// Who is whose foe, and whom spells find.
#include "server/spells/sides.h"

#include <gtest/gtest.h>

#include "server/casters.h"
#include "server/rounds/arenas.h"
#include "server/spells/targets.h"

namespace {

// Covers x and y from 2 to 7, as the rect starts at 2 and is 6 cells wide and high; (8, 7) is just
// outside. The parser takes a list, so a list of one goes in and its front comes out.
Region ring_of(std::string_view mode, Value rules) {
    return RegionRules::parse(
               Value::array({Value::object({{"id", "ring"},
                                            {"type", "arena"},
                                            {"rect", Value::object({{"x", 2}, {"y", 2}, {"w", 6}, {"h", 6}})},
                                            {"arena", Value::object({{"mode", mode}})},
                                            {"rules", std::move(rules)}})}))
        .front();
}

// Ada and Ben stand within the ring's cells, Cy outside, each with a mud monster; a frog and a hound belong to nobody.
struct Crowd : Casters {
    // Cy joins before the monsters are added, which keeps the three players ahead of them in the
    // order that the expected strings rely on. Each monster takes its owner's cell, so the two are
    // equally near to a caster.
    Crowd() {
        join_at("cy", {11, 4});
        for (const std::string name : {"ada", "ben", "cy"}) {
            ComplexItem& monster =
                area.add(ComplexItem::creature("mud-" + name, body(name).grid_position, "mud-monster"));
            monster.owner_account_id = name;
        }
        area.add(ComplexItem::creature("frog", {5, 5}, "frog"));
        area.add(ComplexItem::creature("hound", {6, 5}, "fire-hound"));
    }
    // Built anew from the body on each call, so a form or place changed beforehand already counts.
    CastFrom from(std::string_view account) {
        const ComplexItem& caster = body(account);
        return {caster.id, Sides::of(caster), caster.grid_position};
    }
    // Of all the bodies here, in their order: s(elf), o(wn side), f(riend), e(nemy), or - for none.
    std::string seen_by(std::string_view account) {
        std::string relations;
        // The relation's number picks the letter, so the letters have to stand in the order of the
        // enum's values.
        for (const auto& [id, body] : area.entities) relations += "sofe-"[Sides::relation(area, from(account), body)];
        return relations;
    }
    // Sets the state directly, with no round played. The key is the id that ring_of gives its
    // region, which ties the two together.
    void fight(Arenas::State state) {
        area.arenas->rings.set("ring", {.state = state, .fighters = {{"ada"}, {"ben"}}});
    }
};

}  // namespace

// The free-for-all string "sefoef-e" reads: Ada herself, Ben a foe, Cy a friend since he stands
// outside, her own monster, Ben's a foe, Cy's a friend, the frog nothing to her, the hound a foe.
// In a duel's ring the same bodies are friends during the intro and foes once the fight is on,
// while Cy's view from outside stays the same.
TEST(Sides, AreJudgedWhereTheSpellComesFrom) {
    const Value harm = Value::array({"harm"}), all = Value::array({"harm", "pvp"});
    const struct {
        const char* where;
        void (*given)(Crowd&);
        const char *ada, *cy;  // ada, ben, cy, their monsters, the frog, the hound
    } cases[] = {
        {"at peace", [](Crowd& crowd) { crowd.area.config.pvp = false; }, "sffoff-e", "ffsffo-e"},
        {"at war", [](Crowd&) {}, "seeoee-e", "eeseeo-e"},
        {"in a ring where nobody fights", [](Crowd& crowd) { crowd.fight(Arenas::State::INTRO); }, "sffoff-e",
         "eeseeo-e"},
        {"in a duel", [](Crowd& crowd) { crowd.fight(Arenas::State::FIGHTING); }, "seeoee-e", "eeseeo-e"},
        {"all against all",
         [](Crowd& crowd) { crowd.area.regions = {ring_of("free_for_all", Value::array({"harm", "pvp"}))}; },
         "sefoef-e", "ffsffo-e"},
    };
    for (const auto& c : cases) {
        Crowd crowd;
        // The wording of a case matters here: the two that begin with "in a" get the duel ring,
        // and the free-for-all lays its own ring in the step below.
        const bool has_ring = std::string_view(c.where).starts_with("in a");
        if (has_ring) crowd.area.regions = {ring_of("duel", all)};
        c.given(crowd);
        EXPECT_EQ(crowd.seen_by("ada"), c.ada) << c.where;
        EXPECT_EQ(crowd.seen_by("cy"), c.cy) << c.where;
    }
    Crowd crowd;
    // The ring allows harm but not pvp, while the area around it allows both.
    crowd.area.regions = {ring_of("", harm)};
    EXPECT_FALSE(Sides::pvp_at(crowd.area, {7, 7})) << "a region's rules take the place of the area's";
    EXPECT_TRUE(Sides::pvp_at(crowd.area, {8, 7}));
}

TEST(Sides, DecideWhatLands) {
    using enum Sides::Aim;
    Crowd crowd;
    const auto lands = [&](std::string_view on, Sides::Aim aim = AT_OTHERS) {
        return Sides::attack_lands_on(crowd.area, crowd.from("ada"), *crowd.area.find(EntityId(on)), aim);
    };
    // Help is no mere reverse of attack: in this area at war Ben can be struck by Ada and still be
    // healed by her.
    const auto helps = [&](std::string_view whom) {
        return Sides::help_reaches(crowd.area, crowd.from("ada"), *crowd.area.find(EntityId(whom)));
    };
    EXPECT_TRUE(lands("p-ben") && lands("hound") && lands("p-ada", AT_ONESELF));
    EXPECT_FALSE(lands("p-ada") || lands("mud-ada") || lands("frog"));
    EXPECT_TRUE(helps("p-ada") && helps("mud-ada") && helps("p-ben") && helps("p-cy"));
    EXPECT_FALSE(helps("hound") || helps("frog"));

    // Taking the hound's form makes Ada one of its kind, which spares the hound. Between players a
    // shared form spares nobody.
    crowd.body("ada").set_form("fire-hound");
    EXPECT_FALSE(lands("hound")) << "of one kind";
    crowd.body("ben").set_form("fire-hound");
    EXPECT_TRUE(lands("p-ben")) << "two who only look alike";

    crowd.area.regions = {ring_of("duel", Value::array({"harm", "pvp"}))};
    crowd.fight(Arenas::State::FIGHTING);
    EXPECT_FALSE(helps("p-ben")) << "nobody heals whom they fight";
    // Pvp without harm is not enough for an attack to land, not even one aimed at oneself.
    crowd.area.regions = {ring_of("", Value::array({"pvp"}))};
    EXPECT_FALSE(lands("p-ben") || lands("p-ada", AT_ONESELF)) << "where nothing hurts";
}

TEST(Targets, AreTheNearest) {
    Crowd crowd;
    const auto found = [&](std::string_view spell) {
        const Cell& cell = crowd.body("ada").grid_position;
        const ComplexItem* target = Targets::for_homing(crowd.area, crowd.from("ada"), spell, cell);
        return target ? target->id : "";
    };
    // One point lost is enough for healing to pass over Ben, who is nearer, and go to Cy.
    --crowd.body("cy").hp;
    EXPECT_EQ(found("healing-homing"), "p-cy") << "Ben is whole";
    EXPECT_EQ(found("fireball-homing"), "hound");
    crowd.area.remove("hound");
    // Ben stands on the same cell as his monster, so at equal distance the monster is found ahead
    // of the player. The same holds for Cy and his.
    EXPECT_EQ(found("fireball-homing"), "mud-ben");
    crowd.area.remove("mud-ben");
    crowd.give("ben", "invisible", 9000);
    EXPECT_EQ(found("fireball-homing"), "mud-cy");
    crowd.area.remove("mud-cy");
    // Ben is still invisible and Cy now counts as away, so no foe is left to home in on.
    crowd.body("cy").away_at_unix_ms = 1;
    EXPECT_EQ(found("fireball-homing"), "");

    crowd.area.regions = {ring_of("duel", Value::array({"harm", "pvp"}))};
    crowd.fight(Arenas::State::FIGHTING);
    const ComplexItem& monster = *crowd.area.find("mud-ada");
    EXPECT_EQ(Targets::duel_quarry(crowd.area, monster), nullptr) << "nobody to be seen";
    // Ends the invisibility with all else that lies on Ben, and the monster of his opponent can
    // find him again.
    crowd.area.statuses->end_all(crowd.body("ben"));
    EXPECT_EQ(Targets::duel_quarry(crowd.area, monster)->id, "p-ben");
    crowd.fight(Arenas::State::OVER);
    EXPECT_EQ(Targets::duel_quarry(crowd.area, monster), nullptr);
}
