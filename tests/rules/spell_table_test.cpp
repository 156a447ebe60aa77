// The spell table: what a row takes from its type, what the delivered book holds, and what is refused.
#include "rules/spells/spell_table.h"

#include <gmock/gmock.h>

#include "json.h"
#include "rules/spells/spells.h"

namespace {

using testing::HasSubstr;

// Reads a table only for its complaint and drops the rows; an empty string means that the table
// was accepted.
std::string fault_of(std::string_view text) {
    std::string fault;
    SpellTable::read(json(text), fault);
    return fault;
}

}  // namespace

TEST(SpellTable, RowsTakeFromTheirTypeWhatTheyLack) {
    std::string fault;
    // Each row tries another way of inheriting: ball leaves everything to its type, own overrides
    // it, tower switches the effect off with null, and strange names a type that does not exist,
    // which is no fault here.
    const SpellTable table = SpellTable::read(json(R"({
        "types": [{"id": "fire", "blurb": "Hot.", "effect": {"damage": 6, "range": 7}}],
        "tuning": {"natureLines": {"fire": "Strong vs Wind."}},
        "spells": [{"id": "ball", "type": "fire", "nature": "fire"},
                   {"id": "own", "type": "fire", "nature": "fire", "blurb": null, "effect": {"heal": 2}, "natureLine": "Mine."},
                   {"id": "tower", "type": "fire", "nature": "lake", "effect": null, "tower": {"reach": 2.9}},
                   {"id": "strange", "type": "nobody-knows"}],
        "accident": {"length": 3}})"),
                                              fault);
    ASSERT_EQ(fault, "");
    ASSERT_EQ(table.spells.size(), 4U);
    const SpellRow &ball = table.spells[0], &own = table.spells[1], &tower = table.spells[2];
    // Neither a name nor a base is written for ball, so both fall back to its id. The nature line
    // comes from the tuning, by nature and not by type.
    EXPECT_EQ(std::tie(ball.name, ball.blurb, ball.nature_line, ball.base),
              std::tuple("ball", "Hot.", "Strong vs Wind.", "ball"));
    EXPECT_EQ(ball.effect.damage, 6);
    EXPECT_EQ(ball.effect.range, 7);
    // Given by neither the row nor the type, so it stays absent instead of becoming 0.
    EXPECT_EQ(ball.effect.radius, std::nullopt);
    // A null that is written down counts as given: the blurb is empty and does not fall back to
    // "Hot.". A row's own nature line likewise wins over the tuning.
    EXPECT_EQ(std::tie(own.blurb, own.nature_line), std::tuple("", "Mine."));
    // An effect is taken whole or not at all. Since own writes {"heal": 2}, the type's damage of 6
    // does not show through.
    EXPECT_EQ(own.effect.damage, std::nullopt);
    EXPECT_TRUE(tower.effect.empty());
    // The tuning has no line for lake, which leaves the text empty without a fault.
    EXPECT_EQ(tower.nature_line, "");
    // A reach of 2.9 is cut down to whole cells, not rounded up to 3.
    EXPECT_EQ(tower.tower->reach, 2);
}

TEST(SpellTable, CategoriesWaitAsLongAsTheirLongestGrouping) {
    // Takes the place of the delivered table for the Spells lookups below, which are given no
    // table of their own. It has to stay a named local, because a temporary would be gone before
    // the first lookup.
    const ContentTable<SpellTable>::Instead table(json(R"({
        "groupings": [{"id": "battle", "castEverySec": 0.5}, {"id": "idle"}],
        "categories": [{"id": "quick", "castEverySec": 0.2, "groupings": ["battle", "idle"]},
                       {"id": "slow", "castEverySec": 1, "groupings": ["battle"]}, {"id": "free", "puff": null}],
        "spells": [{"id": "a", "category": "quick"}, {"id": "b", "category": "slow"}, {"id": "c", "category": "free"}],
        "accident": {"length": 3}})"));
    // The longest wait wins, whether it is the category's own or a grouping's: quick has 0.2, but
    // battle asks for 0.5, and idle names no time.
    EXPECT_EQ(Spells::cast_every_sec_of("a"), 0.5);
    // Here the category's own 1 second outlasts the 0.5 of battle.
    EXPECT_EQ(Spells::cast_every_sec_of("b"), 1.0);
    EXPECT_EQ(Spells::cast_every_sec_of("c"), 0.0);
    // For a puff, null means the default, unlike the blurb above, where null means empty.
    EXPECT_EQ(Spells::puff_of_category("free"), "drift");
}

// One clear sentence at the start, instead of a surprise in a running area.
TEST(SpellTable, RefusesWhatCantBePlayed) {
    // Nearly every row carries an accident block with a length, since a table without one is
    // refused for that alone; an empty block counts as missing too. Numbers such as 1e300 fit no
    // integer, so the bounds have to be tested before a value is narrowed, and they hold on both
    // sides: a damage of -1e9 is also "beyond 1000000".
    const struct {
        // Some rows differ in one detail only. "ahed" is a delivery that nobody knows, while
        // "burst" is known but does not go with an attack. A wild place at 2 lies outside an order
        // of one ingredient, because places count from 1. With two spells that name each other as
        // base, following the chain would never end.
        const char* table;
        // Compared word for word, so a changed message has to be changed here as well. A fault
        // names the row where the mistake is written: the misspelt status is blamed on the type
        // slow, not on the spell a that inherits it. The last row expects no fault, because a
        // section of the wrong shape, such as a string for spells, is passed over, whereas an
        // unknown key is refused.
        const char* fault;
    } cases[] = {
        {R"({"spells": []})", "the accident block is missing"},
        {R"({"accident": {}})", "the accident block is missing"},
        {R"({"accident": {"length": 1e300}})", "the accident block has a length beyond 100"},
        {R"({"accident": {"length": 3}, "spells": [{"name": "Nameless"}]})", "a spell has no id"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "hail", "effect": {"count": 1000000000}}]})",
         "the spell hail has a count beyond 100"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "age", "tower": {"lifeSec": 1e18}}]})",
         "the spell age has a lifeSec beyond 1000000000"},
        {R"({"accident": {"length": 3}, "types": [{"id": "big", "effect": {"damage": -1e9}}]})",
         "the type big has a damage beyond 1000000"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "soup", "ingredients": [21, 0]}]})",
         "the spell soup names an element that is not within 1 to 64"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "soup", "also": [[21, 1e300]]}]})",
         "the spell soup names an element that is not within 1 to 64"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "a", "base": "b"}, {"id": "b", "base": "a"}]})",
         "the spell a is its own base by way of another"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "spire", "tower": {"reach": 3}}]})",
         "the spell spire makes a tower that strikes, and has no type"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "a"}, {"id": "a"}]})",
         R"(the table has "a" twice in its spells)"},
        {R"({"accident": {"length": 3}, "categories": [{"id": "a"}, {"id": "a"}]})",
         R"(the table has "a" twice in its categories)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "a", "category": "atack"}]})",
         R"(the spell a has the category "atack", which nobody knows)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "hail", "delivery": "ahed"}]})",
         R"(the spell hail has the delivery "ahed", which nobody knows)"},
        {R"({"accident": {"length": 3}, "categories": [{"id": "attack"}], "spells": [{"id": "hail", "category": "attack"}]})",
         "the spell hail has no delivery"},
        {R"({"accident": {"length": 3}, "categories": [{"id": "attack"}],
             "spells": [{"id": "hail", "category": "attack", "delivery": "burst"}]})",
         R"(the spell hail has the delivery "burst", which no attack has)"},
        {R"({"accident": {"length": 3}, "categories": [{"id": "disguise"}],
             "spells": [{"id": "bush", "category": "disguise", "delivery": "ahead"}]})",
         R"(the spell bush has the delivery "ahead", which no disguise has)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "age", "tower": {"material": "sliver", "blocks": true}}]})",
         R"(the spell age has the material "sliver", which nobody knows)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "lily", "makes": {"kind": "lily", "on": "watter"}}]})",
         R"(the spell lily has the on "watter", which nobody knows)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "pond", "where": "own-lnad"}]})",
         R"(the spell pond has the where "own-lnad", which nobody knows)"},
        {R"({"accident": {"length": 3, "whoByKw": {"26": "slef"}}})",
         R"(the accident block has the delivery "slef", which nobody knows)"},
        {R"({"accident": {"length": 3}, "types": [{"id": "slow", "effect": {"status": "slowedd"}}],
             "spells": [{"id": "a", "type": "slow"}]})",
         R"(the type slow has the status "slowedd", which nobody knows)"},
        {R"({"accident": {"length": 3},
             "spells": [{"id": "a", "type": "ice", "tower": {"strike": {"status": "frosen"}}}]})",
         R"(the spell a has the status "frosen", which nobody knows)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "a", "ingredients": [21], "wild": [{"at": 2}]}]})",
         "the spell a has a wild place outside its order"},
        {R"({"accident": {"length": 3}, "slots": {"power": {}},
             "spells": [{"id": "a", "ingredients": [21], "wild": [{"at": 1, "slot": "powr"}]}]})",
         R"(the spell a has the slot "powr", which nobody knows)"},
        {R"({"accident": {"length": 3}, "tuning": {"rarityTimes": {"uncomon": 2}}})",
         R"(the tuning has the rarity "uncomon", which nobody knows)"},
        {R"({"accident": {"length": 3, "hurtsWith": ["fire", "ice"]}})",
         R"(the accident block has the trigram "ice", which nobody knows)"},
        {R"({"accident": {"length": 3}, "spells": [{"id": "gust", "effect": {"sped": 3}}]})",
         R"(the spell gust has the key "sped", which nobody reads)"},
        {R"({"accident": {"length": 3}, "categories": [{"id": "attack"}],
             "spells": [{"id": "gust", "category": "attack", "delivry": "ahead"}]})",
         R"(the spell gust has the key "delivry", which nobody reads)"},
        {R"({"accident": {"length": 3}, "tuning": {"cells": {"rare": 3}}, "slots": {"size": {"reads": "cells", "table": "cels"}}})",
         R"(the slot size has the table "cels", which nobody knows)"},
        {R"({"accident": {"length": 3}, "spels": []})", R"(the table has the key "spels", which nobody reads)"},
        {R"({"accident": {"length": 3}, "spells": "many", "types": 3, "tuning": [], "categories": null})", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(fault_of(c.table), c.fault) << c.table;
}

TEST(SpellTable, EachDeliveredSpellDoesOneThing) {
    for (const SpellRow& spell : Spells::all()) {
        EXPECT_NE(spell.blurb, "") << spell.id;
        // A battle spell makes, shapes and becomes nothing.
        const int ways =
            !spell.effect.empty() + spell.makes.has_value() + spell.ground.has_value() + !spell.becomes.empty();
        // Each term counts as 0 or 1, so a sum of 1 means exactly one of effect, makes, ground and
        // becomes. A tower passes only because its block is not in the sum: it needs one of the
        // four besides, unless its category gives it an effect of its own.
        EXPECT_EQ(ways, 1) << spell.id;
        // Checked both ways: a tower block outside the category fails, and so does a tower spell
        // without a block.
        EXPECT_EQ(spell.tower.has_value(), spell.category == "tower") << spell.id;
        // Natures count for what hurts, and for creatures: ice holds everybody for as long.
        const SpellEffect strike = spell.tower ? spell.tower->strike.value_or(SpellEffect()) : spell.effect;
        // For a tower the damage is looked up in its strike, and a tower without a strike counts
        // as doing none. Such a spell may then have no nature line, unless it creates life.
        EXPECT_TRUE(spell.nature_line.empty() || strike.damage || spell.category == "create-life") << spell.id;
    }
    // What is tossed into a pot is paid for under this name.
    EXPECT_FALSE(Spells::has_spell("cauldron"));
}
