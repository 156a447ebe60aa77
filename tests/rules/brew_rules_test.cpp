// Brewing by the delivered table: every recipe comes out as its spell, and the rest goes off.
#include "rules/spells/brew_rules.h"

#include <gmock/gmock.h>

#include "core/json.h"
#include "core/text.h"

using BrewRules::State;
using BrewRules::Tosses;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Checks how a list of tosses is read, both against the delivered table and against a small one
// made up here. A reading says whether the brew is still on its way to a spell, off every recipe,
// finished, or gone wrong, and how many tosses are needed before that is settled. From the same
// list come whom the brew reaches and the puff that hints at its kind. An accident takes its reach
// and harm from one ingredient and its look from another.
TEST(BrewRules, ReadsWhatTheTossesHaveComeTo) {
    const struct {
        Tosses tosses;
        State state;
        int need;
        const char* spell_or_who;
    } cases[] = {
        {{}, State::EMPTY, 0, ""},
        {{21}, State::BREWING, 4, ""},
        {{21, 30, 30, 2}, State::BREWING, 1, ""},  // any fourth will do
        {{21, 30, 30, 30, 48}, State::COMPLETE, 0, "fireball"},
        {{21, 30, 30, 63, 48}, State::COMPLETE, 0, "fireball"},
        {{21, 30, 30, 30, 48, 2}, State::COMPLETE, 0, "fireball"},  // what is done stays done
        {{23, 3, 30, 3}, State::COMPLETE, 0, "lightning-tower"},
        {{23, 30, 3}, State::ACCIDENT, 0, "self"},
        {{20}, State::OFF, 2, ""},
        {{20, 2}, State::OFF, 1, ""},
        {{20, 2, 30}, State::ACCIDENT, 0, "self"},
        {{21, 2}, State::OFF, 1, ""},
        {{21, 30, 30, 30, 2}, State::ACCIDENT, 0, "self"},
        {{27, 48, 48, 2}, State::ACCIDENT, 0, "near"},
        {{26}, State::BREWING, 2, ""},  // the shortest of several
        {{26, 26}, State::BREWING, 2, ""},
    };
    for (const auto& c : cases) {
        const BrewRules::Reading reading = BrewRules::read(c.tosses);
        const std::string tosses = testing::PrintToString(c.tosses);
        EXPECT_EQ(reading.state, c.state) << tosses;
        EXPECT_EQ(reading.need, c.need) << tosses;
        // One column serves for both because a row has a spell or a word for whom it hits, never
        // the two together.
        EXPECT_EQ(Text::format("%s%s", reading.spell_id, word_of(reading.who)), c.spell_or_who) << tosses;
        // The toss that set off the accident is the last one, and it decides the blast. Other
        // states report 0.
        EXPECT_EQ(reading.blast_kw, c.state == State::ACCIDENT ? c.tosses.back() : 0) << tosses;
    }
    // Places are counted from 1: the wild fourth place of the fireball was filled with 22. A
    // recipe without a wild place reports no fills.
    EXPECT_THAT(BrewRules::read({21, 30, 30, 22, 48}).fills, ElementsAre(Pair(4, 22)));
    EXPECT_THAT(BrewRules::read({23, 3, 30, 3}).fills, IsEmpty());
}

// An order that begins another, or a wild place too many, would hide a spell from every cauldron.
TEST(BrewRules, EverySpellOfTheBookCanBeBrewed) {
    for (const SpellRow& spell : Spells::all()) {
        std::vector<std::vector<int>> orders = spell.also;
        orders.push_back(spell.ingredients);
        for (const std::vector<int>& order : orders) {
            // The second and third ingredients are read below, so a shorter order has to end the
            // test here.
            ASSERT_GE(order.size(), 3U) << spell.id;
            // Every shorter beginning must still be brewing. Had it been complete, another spell
            // would have taken the cauldron before this one was done.
            for (std::size_t tossed = 1; tossed < order.size(); ++tossed)
                EXPECT_EQ(BrewRules::read({order.begin(), order.begin() + static_cast<std::ptrdiff_t>(tossed)}).state,
                          State::BREWING)
                    << spell.id << " after " << tossed;
            // Fails if another spell in the table answers to the same order.
            EXPECT_EQ(BrewRules::read(order).spell_id, spell.id);
            const auto puff = BrewRules::puff_of(order);
            ASSERT_TRUE(puff) << spell.id;
            EXPECT_EQ(std::tie(puff->category, puff->a, puff->b), std::tie(spell.category, order[1], order[2]));
        }
    }
}

TEST(BrewRules, OtherOrdersAndSpellsWithout) {
    // A small table in place of the delivered one, chosen for its clashes: soup's second order and
    // stew both begin with 4 and end with 3, and soup's middle place is wild.
    const ContentTable<SpellTable>::Instead table(Json::read(R"({"accident": {"whoOrder": []},
        "categories": [{"id": "gifts"}, {"id": "food"}, {"id": "feast"}], "spells": [
        {"id": "gift", "category": "gifts"},
        {"id": "soup", "category": "food", "ingredients": [1, 2, 3], "also": [[4, 5, 3]], "wild": [{"at": 2}]},
        {"id": "stew", "category": "feast", "ingredients": [4, 6, 3]}]})")
                                                      .value());
    EXPECT_EQ(BrewRules::read({4}).state, State::BREWING);   // a spell without ingredients is never brewed
    EXPECT_EQ(BrewRules::read({4, 6, 3}).spell_id, "soup");  // the first in the table, wild in every order
    EXPECT_EQ(BrewRules::opener_category(4), "food");
    // The table gives no length for accidents, so three is what holds without one.
    EXPECT_EQ(BrewRules::accident_length(), 3);
    // With an empty order of words there is nothing to rank, and everything falls back on the
    // brewer alone.
    EXPECT_EQ(BrewRules::who_of({48}), Delivery::SELF);
}

TEST(BrewRules, TheWidestWordSaysWhomItColours) {
    const struct {
        Tosses tosses;
        const char* who;
    } cases[] = {
        {{}, "self"}, {{20, 2, 2}, "self"}, {{48, 37}, "near"}, {{37, 48, 44}, "far"}, {{35, 37, 48}, "burst"}};
    for (const auto& c : cases)
        EXPECT_EQ(word_of(BrewRules::who_of(c.tosses)), c.who) << testing::PrintToString(c.tosses);
}

TEST(BrewRules, AccidentsAreAsBadAsTheirElement) {
    const struct {
        int blast, reach;
        bool hurts;
        int damage;
        const char* what;
    } blasts[] = {
        {30, 1, false, 0, "common fire"},     {21, 1, false, 0, "abundant"},
        {27, 2, true, 8, "uncommon thunder"}, {56, 2, true, 8, "uncommon fire"},
        {4, 3, false, 0, "rare, no fire"},    {22, 3, true, 12, "rare fire"},
        {14, 4, true, 16, "legendary fire"},  {11, 5, false, 0, "mythical, no fire"},
        {0, 1, false, 0, "nothing"},
    };
    for (const auto& c : blasts) {
        // The look is held at 2 here and the blast at 0 further down, so each table tests one
        // argument alone.
        const BrewRules::Accident accident = BrewRules::accident_of(c.blast, 2);
        EXPECT_EQ(std::tie(accident.reach, accident.hurts, accident.damage), std::tie(c.reach, c.hurts, c.damage))
            << c.what;
    }
    const struct {
        int look;
        const char *shape, *pattern;
        double seconds;
    } looks[] = {
        {22, "column", "checks", 60}, {2, "cloud", "plain", 30},    {11, "cloud", "plain", 150},
        {30, "star", "spots", 37.5},  {99, "cloud", "plain", 30.0},
    };
    for (const auto& c : looks) {
        const BrewRules::Accident accident = BrewRules::accident_of(0, c.look);
        EXPECT_EQ(accident.shape, c.shape) << c.look;
        EXPECT_EQ(accident.pattern, c.pattern) << c.look;
        // Compared exactly, which works because 37.5 and the whole numbers have exact binary
        // forms.
        EXPECT_EQ(accident.seconds, c.seconds) << c.look;
        EXPECT_EQ(accident.tint, c.look);
    }
    // Even 99 gets a complete look, with this grey for its colour.
    EXPECT_EQ(BrewRules::accident_of(0, 99).colour, "#808080");
}

TEST(BrewRules, PuffsTellWhichWayABrewGoes) {
    const struct {
        Tosses tosses;
        const char *category, *puff;
    } cases[] = {
        {{21, 30, 30}, "attack", "jet"},
        {{21, 30, 30, 30, 2}, "attack", "jet"},
        {{15, 20, 20}, "defence", "halo"},
        {{23, 30, 30}, "tower", "column"},
        {{27, 48, 48}, "create-life", "bloom"},
        {{2, 23, 23}, "nature", "leaves"},
        {{26, 39, 26}, "builder", "sparks"},
        {{46, 26, 44}, "disguise", "swirl"},
        {{21, 30}, "", ""},
        {{20, 2, 30}, "", ""},
        {{21, 2, 2}, "", ""},
        {{}, "", ""},
    };
    for (const auto& c : cases) {
        // No puff at all becomes an empty one, so those rows can be compared like the rest.
        const BrewRules::Puff puff = BrewRules::puff_of(c.tosses).value_or(BrewRules::Puff());
        EXPECT_EQ(puff.category, c.category) << testing::PrintToString(c.tosses);
        EXPECT_EQ(puff.puff, c.puff) << testing::PrintToString(c.tosses);
    }
    const std::pair<int, const char*> openers[] = {
        {21, "attack"},   {15, "defence"}, {23, "tower"}, {27, "create-life"},
        {46, "disguise"}, {37, ""},        {20, ""},      {0, ""}};
    for (const auto& [kw, category] : openers) EXPECT_EQ(BrewRules::opener_category(kw), category) << kw;
}
