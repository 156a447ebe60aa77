// Spells by the delivered table: natures, what wild places scale, and a player's own recipes.
#include "rules/spells/spells.h"

#include <gmock/gmock.h>

#include "core/files.h"
#include "json.h"
#include "rules/spells/spell_recipes.h"
#include "rules/world/ground_types.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Goes through the same reader as stored fills, so the tests can also hand it malformed ones.
SpellFills fills(std::string_view text) { return SpellFills::read(json(text)); }

}  // namespace

TEST(Spells, NaturesGoRoundInACircle) {
    const struct {
        const char *by, *on;
        // A nature that beats the other deals tenfold, 6 becoming 60. Against itself it shrinks, 6
        // to 1 and 8 to 2, but a hit of 3 still does 1. Pairs that are not neighbours in the
        // circle, an empty nature, and thunder even on itself leave the number alone, as do 0 and
        // negative amounts.
        int dealt, hurts;
    } cases[] = {
        {"water", "fire", 6, 60}, {"fire", "wind", 3, 30},  {"earth", "water", 1, 10},  // the last meets the first
        {"water", "water", 6, 1}, {"water", "water", 8, 2}, {"fire", "fire", 3, 1},     // never nothing
        {"fire", "water", 6, 6},  {"water", "earth", 6, 6}, {"fire", "heaven", 6, 6},  {"thunder", "thunder", 6, 6},
        {"", "fire", 6, 6},       {"", "", 6, 6},           {"water", "fire", 0, 0},   {"water", "fire", -4, -4},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Spells::nature_damage(c.dealt, c.by, c.on), c.hurts) << c.by << " on " << c.on << ", " << c.dealt;

    // Of by and form, the one that does more to the target is used: fire with form water strikes
    // fire as water. If neither has the advantage, by is kept, as with earth and wind on fire; an
    // empty by gives way to form.
    const struct {
        const char *by, *form, *on, *strikes;
    } strikes[] = {
        {"", "water", "fire", "water"},
        {"fire", "water", "fire", "water"},
        {"water", "fire", "fire", "water"},
        {"fire", "earth", "wind", "fire"},
        {"", "", "fire", ""},
        {"earth", "wind", "fire", "earth"},
    };
    for (const auto& c : strikes)
        EXPECT_EQ(Spells::strike_nature(c.by, c.form, c.on), c.strikes) << c.by << '/' << c.form << " on " << c.on;
    EXPECT_EQ(Spells::nature_name("wind"), "Wind & Wood");
    EXPECT_EQ(Spells::nature_name("thunder"), "Thunder");
}

TEST(Spells, WildPlacesScaleWhatASpellDoes) {
    const struct {
        const char* spell;
        int at, fill;
        const char* key;
        // Measured against the spell's unfilled number, so the rows hold when the damage in the
        // table is retuned. The factor depends on what the place scales and not on the element
        // alone: 22 gives 1.6 for damage, but 1.5 for a tower's reach.
        double times;
    } cases[] = {
        {"fireball", 4, 30, "damage", 1},    // the given one
        {"fireball", 4, 21, "damage", 0.8},  // abundant
        {"fireball", 4, 22, "damage", 1.6},  // rare
        {"fireball", 4, 11, "damage", 4},    // mythical
        {"fireball", 4, 99, "damage", 1},    // no element
        {"fireball", 3, 11, "damage", 1},    // not wild
        {"freeze", 4, 22, "seconds", 1.6},  {"freeze", 4, 21, "seconds", 0.8},
        {"healing", 4, 22, "heal", 1.6},    {"fireball-tower", 4, 22, "reach", 1.5},
    };
    for (const auto& c : cases) {
        const ScaledSpell scaled = Spells::scaled_effect(c.spell, {{c.at, c.fill}});
        // The tolerance of 0.5 leaves room for results that are whole numbers. Both lookups are
        // dereferenced, so every row needs a key that its spell really has.
        EXPECT_NEAR(*scaled.number(c.key), *Spells::scaled_effect(c.spell).number(c.key) * c.times, 0.5)
            << c.spell << " with " << c.fill << " at " << c.at;
    }
    EXPECT_EQ(Spells::scaled_effect("fireball").effect, Spells::spell_of("fireball").effect);
    // A tower spell keeps its numbers in the tower block, so the effect is empty although
    // number("reach") above finds a value.
    EXPECT_TRUE(Spells::scaled_effect("fireball-tower").effect.empty());
    EXPECT_TRUE(Spells::scaled_effect("grass").empty());
    // An unknown spell gives an empty result, just like a known one with nothing to scale.
    EXPECT_TRUE(Spells::scaled_effect("nobody-knows").empty());
}

TEST(Spells, SlotsThatReadCellsSetTheirNumber) {
    // No fills are passed below, so the spell's own ingredients sit in the wild places: 30, which
    // is common, in the first three and 22, which is rare, in the fourth. The tuning knows common
    // alone, which leaves the fourth place without a factor.
    const ContentTable<SpellTable>::Instead table(json(R"({
        "tuning": {"rarityTimes": {"common": 2}, "cellsByRarity": {"common": 9}},
        "slots": {"far": {"reads": "cells", "table": "cellsByRarity"}, "strong": {"reads": "times"}, "odd": {}},
        "spells": [{"id": "a", "ingredients": [30, 30, 30, 22], "effect": {"damage": 3},
                    "wild": [{"at": 1, "slot": "far", "scales": "range"}, {"at": 2, "slot": "strong", "scales": "heal"},
                             {"at": 3, "slot": "odd", "scales": "damage"}, {"at": 4, "slot": "strong", "scales": "damage"}]}],
        "accident": {"length": 3}})"));
    const SpellEffect effect = Spells::scaled_effect("a").effect;
    // A slot that reads cells sets the number outright, here the 9 for common, whereas one that
    // reads times can only multiply what is there.
    EXPECT_EQ(effect.range, 9);            // though the spell had none
    EXPECT_EQ(effect.heal, std::nullopt);  // a factor of nothing
    EXPECT_EQ(effect.damage, 3);           // no such reading, and no factor for a rare element
}

TEST(Spells, GroundSpellsAreAsWideAsTheirSizeIsRare) {
    const struct {
        int kw, side;
    } cases[] = {{23, 1}, {30, 1}, {39, 3}, {22, 3}, {62, 5}, {11, 5}};
    // These fills are a plain list in recipe order, not pairs of place and element, and the third
    // one decides the side. A list too short to reach it gives the same side of 1 as no list.
    for (const auto& c : cases) EXPECT_EQ(Spells::ground_of("water", {57, 8, c.kw, 8})->side, c.side) << c.kw;
    EXPECT_EQ(Spells::ground_of("water")->side, 1);
    EXPECT_EQ(Spells::ground_of("water", {57})->side, 1);
    EXPECT_THAT(Spells::ground_of("water")->over, ElementsAre(Pair(7, 19), Pair(19, 19)));
    EXPECT_EQ(Spells::ground_of("fireball"), std::nullopt);
    // The order is part of the check, since ElementsAre compares position by position. An unknown
    // ladder is empty.
    EXPECT_THAT(Spells::ladder_of("height"), ElementsAre(0, 19, 7, 2, 26, 52));
    EXPECT_THAT(Spells::ladder_of("depth"), IsEmpty());
}

TEST(Spells, WordsForPeople) {
    EXPECT_EQ(Spells::need_line(62), "You need a Terra Crystal");
    // The article follows the element's name, "an" before a vowel. Number 0 names no element and
    // gets a general sentence.
    EXPECT_EQ(Spells::need_line(26), "You need an Acorn");
    EXPECT_EQ(Spells::need_line(0), "You need something you do not have");
    EXPECT_EQ(Spells::slot_name("duration"), "How long");
    EXPECT_EQ(Spells::slot_says("duration"), "Duration");
    EXPECT_EQ(Spells::slot_says("power"), "Power");
    // A slot without a name in the table gets one made from its id: dashes become spaces and each
    // word a capital.
    EXPECT_EQ(Spells::slot_name("deep-mystery"), "Deep Mystery");
    EXPECT_EQ(Spells::cast_key_name("tower"), "Towers");
    EXPECT_EQ(Spells::cast_key_name("nobody-knows"), "nobody-knows");
    EXPECT_EQ(Spells::name_of("nobody-knows"), "nobody-knows");
    // Asking for an unknown spell still gives a row that can be read, with the default model, so
    // callers need no check for null.
    EXPECT_EQ(Spells::spell_of("nobody-knows").model, "items/spell_scroll");
}

TEST(Spells, WhatTheyMake) {
    const ContentTable<SpellTable>::Instead table(json(R"({
        "spells": [{"id": "one", "makes": {"kind": "chest", "on": "water"}},
                   {"id": "both", "makes": {"kind": "chest", "anyOf": ["bed", "lamp"], "on": "water"}, "on": "deep-water"},
                   {"id": "any", "makes": {"anyOf": ["bed", "lamp"]}},
                   {"id": "cat", "becomes": "cat"}, {"id": "back", "becomes": "player"}, {"id": "cat2", "becomes": "cat"}],
        "accident": {"length": 3}})"));
    const struct {
        // A written kind wins over the first of anyOf, but the list of kinds comes from anyOf when
        // there is one. The spell's own "on" outranks the one inside makes, hence "deep-water" for
        // both.
        const char *spell, *kind, *on;
        std::vector<std::string> kinds;
    } cases[] = {{"one", "chest", "water", {"chest"}},
                 {"both", "chest", "deep-water", {"bed", "lamp"}},
                 {"any", "bed", "", {"bed", "lamp"}},
                 {"cat", "", "", {}}};
    for (const auto& c : cases) {
        EXPECT_EQ(Spells::makes_kind_of(c.spell), c.kind) << c.spell;
        EXPECT_EQ(Spells::makes_kinds_of(c.spell), c.kinds) << c.spell;
        EXPECT_EQ(Spells::on_of(c.spell), c.on) << c.spell;
    }
    // Two spells become a cat, yet it is listed once, and turning back into the player is not a
    // shape.
    EXPECT_THAT(Spells::transform_kinds(), ElementsAre("cat"));
}

TEST(SpellRecipes, APlayerUsesWhatTheyKnow) {
    const struct {
        // Keyed by place, counted from 1. Only whole numbers from 1 to 64 survive in known, and a
        // value that is not an object, or a place that is not wild, teaches nothing.
        const char* fills;
        // The chosen element counts only if it may be used; otherwise the first known one steps
        // in, so [22, 22, 30] with -5 gives 22. With nothing known, it is the 30 of the recipe.
        int use;
        // Five different elements make a place figured, and repeats do not count: 30, 22, 2, 3, 3
        // are four. From then on, elements never listed may be used, so 11 is accepted, but 99 is
        // no element and falls back to 30.
        bool figured;
    } cases[] = {
        {"{}", 30, false},
        {"null", 30, false},
        {R"({"4": 22})", 30, false},
        {R"({"4": {"known": [], "use": 22}})", 30, false},
        {R"({"4": {"known": [30, 22], "use": 22}})", 22, false},
        {R"({"4": {"known": [30, 22], "use": 2}})", 30, false},
        {R"({"4": {"known": [22, 22, 30], "use": -5}})", 22, false},
        {R"({"4": {"known": [30, 22, 2, 3, 3], "use": 11}})", 30, false},  // four of them
        {R"({"4": {"known": [30, 22, 2, 3, 4], "use": 11}})", 11, true},
        {R"({"4": {"known": [30, 22, 2, 3, 4], "use": 99}})", 30, true},
        {R"({"4": {"known": [30, 1e300, -1, 0, 65], "use": 1e300}})", 30, false},
        {R"({"1": {"known": [2], "use": 2}})", 30, false},  // no wild place
    };
    for (const auto& c : cases) {
        const SpellFills learnt = fills(c.fills);
        EXPECT_EQ(SpellRecipes::use_at("fireball", learnt, 4), c.use) << c.fills;
        EXPECT_EQ(SpellRecipes::is_figured("fireball", learnt, 4), c.figured) << c.fills;
        EXPECT_THAT(SpellRecipes::recipe("fireball", learnt), ElementsAre(21, 30, 30, c.use, 48)) << c.fills;
        EXPECT_EQ(SpellRecipes::effect("fireball", learnt).effect,
                  Spells::scaled_effect("fireball", {{4, c.use}}).effect)
            << c.fills;
        // The first place is not wild, so even the 21 that belongs there is no choice.
        EXPECT_FALSE(SpellRecipes::may_use("fireball", learnt, 1, 21)) << c.fills;
    }
    // Without a "use" the known 22 goes into the fourth place, so 30 is needed twice instead of
    // three times.
    EXPECT_THAT(SpellRecipes::needs("fireball", fills(R"({"4": {"known": [22]}})")),
                ElementsAre(Pair(21, 1), Pair(22, 1), Pair(30, 2), Pair(48, 1)));
    EXPECT_THAT(SpellRecipes::recipe("nobody-knows", fills(R"({"4": {"known": [22]}})")), IsEmpty());
}

TEST(SpellRecipes, UnfinishedElementsGoNowhere) {
    const ContentTable<ElementTable>::Instead elements([] {
        // Edits a copy read from the file and marks element 12 alone, so the two checks below
        // differ in nothing but that mark.
        Value table = json(*GameFiles::read(ElementTable::FILE));
        for (Value& row : table.entries().find("elements")->items())
            if (int_of(row, "kw") == 12) row.set("placeholder", true);
        return table;
    }());
    const SpellFills figured = fills(R"({"4": {"known": [30, 22, 2, 3, 4]}})");
    EXPECT_TRUE(SpellRecipes::may_use("fireball", figured, 4, 11));
    EXPECT_FALSE(SpellRecipes::may_use("fireball", figured, 4, 12));
}

TEST(SpellRecipes, ABrewTeachesWhatItTookInstead) {
    // Only a substitute in a wild place is learnt. The 30 is what the recipe already asks for, and
    // the second place of a fireball is fixed.
    EXPECT_EQ(SpellRecipes::first_fills("fireball", {{4, 22}}).wire(), json(R"({"4": {"known": [22], "use": 22}})"));
    EXPECT_TRUE(SpellRecipes::first_fills("fireball", {{4, 30}}).empty());
    EXPECT_TRUE(SpellRecipes::first_fills("fireball", {{2, 22}}).empty());
    EXPECT_TRUE(SpellRecipes::first_fills("lightning-tower", {{4, 22}}).empty());
    const WildFills brewed{{4, 22}};
    EXPECT_EQ(SpellRecipes::read_brewed(SpellRecipes::wire_of(brewed)), brewed);
    // Each entry breaks one rule: a place that is no number, a negative place, an element out of
    // range, and an element written as text.
    EXPECT_THAT(SpellRecipes::read_brewed(json(R"({"x": 22, "-1": 22, "4": 1e300, "5": "22"})")), IsEmpty());
}
