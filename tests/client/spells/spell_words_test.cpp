// What players read of spells, and of what they may put into them.
#include "client/spells/spell_words.h"

#include <gmock/gmock.h>

#include "client/spells/spell_fill_rules.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"

namespace {

// Compares the wording of spells with exact strings, after the fixture has loaded the content that
// the spell ids are looked up in. The tests feed ids, numbers, learnt fills and made-up recipe
// results to SpellWords and SpellFillRules and look at the text or the options that come back.
// Much of what is expected is written out here, so a change to the wording or to a spell's numbers
// has to be followed in these tables.
struct SpellsInWords : testing::Test {
    SpellsInWords() { Content::load(); }
};

TEST_F(SpellsInWords, SayWhatASpellDoesAndWhereItGoes) {
    // Takes the number from the loaded rules, so the two fireball sentences follow a change of its
    // damage. The damage is dereferenced unchecked, so a spell passed in here must have one, and
    // the cast drops a fraction.
    const auto damage_of = [](const char* spell) {
        return Text::format("%d damage", static_cast<int>(*Spells::spell_of(spell).effect.damage));
    };
    // A variant can have a mark without a blurb, as bush-disguise-near does, and a plain spell has
    // neither. An id that is not known gives three empty texts instead of an error.
    const struct {
        const char* spell;
        std::string sentence;
        const char *blurb, *mark;
    } cases[] = {
        {"fireball", damage_of("fireball") + ", flies 7 squares the way you face", "", ""},
        {"fireball-homing", damage_of("fireball-homing") + ", homes in on the nearest foe",
         "The Fireball spell, sent another way: homes in on the nearest foe.", "homing"},
        {"narwhal-blast-area", "3 narwhals, 1 damage each, everyone within 3 squares of you",
         "The Narwhal Blast spell, sent another way: everyone within three squares of you.", "area"},
        {"healing-ahead", "10 health back, flies 7 squares the way you face",
         "The Healing spell, sent another way: flies seven squares the way you face.", "ahead"},
        {"slow", "Half speed for 6 seconds, flies 7 squares the way you face", "", ""},
        {"bush-disguise-near", "Disguised for 30 seconds", "", "near"},
        {"fireball-tower", "", "", ""},
        {"no-such-spell", "", "", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SpellWords::effect_sentence(c.spell), c.sentence);
        EXPECT_EQ(SpellWords::variant_blurb(c.spell), c.blurb);
        EXPECT_EQ(word_of(SpellWords::delivery_mark(c.spell)), c.mark) << c.spell;
    }
    EXPECT_EQ(SpellWords::kind_word("healing"), "Defence");
    EXPECT_EQ(SpellWords::kind_word("grass"), "");
}

TEST_F(SpellsInWords, CountInWordsUpToTwenty) {
    // Being whole is not enough to be spelt out: 20 and 30 become words, while 25 stays in digits,
    // as 2.5 does.
    const struct {
        double value;
        const char* words;
    } cases[] = {{0, "nothing"}, {7, "seven"}, {20, "twenty"}, {25, "25"}, {30, "thirty"}, {2.5, "2.5"}};
    for (const auto& c : cases) EXPECT_EQ(SpellWords::number(c.value, true), c.words);
    // The singular is for exactly one, so 1.5 already takes the plural.
    EXPECT_EQ(SpellWords::how_many(1, "second"), "1 second");
    EXPECT_EQ(SpellWords::how_many(1.5, "second"), "1.5 seconds");
}

// Of a fireball the fourth element decides how strong it is.
TEST_F(SpellsInWords, OfferWhatMayGoIntoASpell) {
    static constexpr int PLACE = 4;
    // Fills the fourth place alone: the numbers known for it, and the one in use.
    const auto learnt = [](std::vector<int> known, int use) {
        SpellFills fills;
        fills.places[PLACE] = {std::move(known), use};
        return fills;
    };
    // With nothing learnt, 30 is the single option and there is nothing to change. Two known
    // numbers can be swapped, but the bag adds nothing yet. With five known the bag joins in: 4,
    // 12, 21 and 48 follow in its order, while its 22 and 30 are known already and are not listed
    // twice. A number in use that is not among the known ones, like 5 in the last row, comes
    // between the known and the bag's; a use of 0 adds none.
    const SpellBarRules::Bag bag = {{4, 1}, {12, 2}, {21, 3}, {22, 0}, {30, 2}, {48, 1}};
    const struct {
        SpellFills fills;
        std::vector<int> options;
        bool changeable;
    } cases[] = {
        {{}, {30}, false},
        {learnt({22}, 22), {22}, false},
        {learnt({30, 22}, 22), {30, 22}, true},
        {learnt({30, 22, 2, 3, 20}, 0), {30, 22, 2, 3, 20, 4, 12, 21, 48}, true},
        {learnt({30, 22, 2, 3, 20}, 5), {30, 22, 2, 3, 20, 5, 4, 12, 21, 48}, true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SpellFillRules::options("fireball", c.fills, PLACE, bag), c.options);
        EXPECT_EQ(SpellFillRules::changeable("fireball", c.fills, PLACE), c.changeable);
    }
    // The first place of the same spell offers nothing, whatever the bag holds.
    EXPECT_TRUE(SpellFillRules::options("fireball", {}, 1, bag).empty());
    EXPECT_EQ(SpellFillRules::strength_line("fireball", {}), "6 damage");
    EXPECT_NE(SpellFillRules::strength_line("fireball", learnt({30, 22}, 22)), "6 damage");
    // The argument is not the number of cells: 3 stands for 5 of them.
    EXPECT_EQ(SpellFillRules::size_words(3), "Changes 5 cells");
}

TEST_F(SpellsInWords, TellWhatWasLearnt) {
    // Builds the answer that notice() reads: whether a recipe was added, and the names of the
    // slots that were figured out.
    const auto recipe = [](bool added, std::vector<const char*> figured) {
        Value slots = Value::array();
        for (const char* const slot : figured) slots.push(slot);
        return Value::object({{"added", added}, {"figured", slots}});
    };
    EXPECT_EQ(SpellFillRules::notice("fireball", recipe(true, {})).title, "You now have a new recipe for Fireball.");
    const auto figured = SpellFillRules::notice("bush-disguise", recipe(true, {"duration"}));
    // The spell's name is joined by a no-break space, so an ordinary space in this string would
    // fail the comparison.
    EXPECT_EQ(figured.title, "You have figured out the formula for Bush\u00a0Disguise.");
    EXPECT_EQ(figured.body, "Now you can make this spell with any ingredient to specify its Duration");
    // Nothing added and nothing figured out makes an empty notice, and so does an answer without
    // any fields.
    EXPECT_TRUE(SpellFillRules::notice("fireball", recipe(false, {})).empty());
    EXPECT_TRUE(SpellFillRules::notice("fireball", {}).empty());
}

}  // namespace
