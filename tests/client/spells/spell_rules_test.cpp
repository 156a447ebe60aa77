// The spell bar, the spell book and the words of refused casts.
#include <gtest/gtest.h>

#include "client/spells/cast_refusals.h"
#include "client/spells/spell_bar_rules.h"
#include "client/spells/spell_book_rules.h"
#include "core/json.h"
#include "rules/spells/spells.h"
#include "rules/wire/content.h"

namespace {

using Bar = SpellBarRules::Bar;

TEST(SpellBar, IsFilledFromTheThumbOn) {
    const struct {
        std::vector<std::string> spells;
        Bar bar;
    } cases[] = {
        {{"a", "a", "b"}, {"", "", "b", "a"}},
        {{"a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k", "l", "m"},
         {"d", "c", "b", "a", "h", "g", "f", "e", "l", "k", "j", "i"}},
    };
    for (const auto& c : cases) EXPECT_EQ(SpellBarRules::filled(c.spells), c.bar);
}

TEST(SpellBar, IsArrangedByDragging) {
    const Bar bar = {"a", "b", "", "", "e"};
    const struct {
        const char* spell;
        int from, over;
        Bar then;
    } cases[] = {
        {"a", 0, 4, {"e", "b", "", "", "a"}},   // they change places
        {"a", -1, 4, {"e", "b", "", "", "a"}},  // also from its page
        {"b", 1, 7, {"a", "", "", "", "e", "", "", "b"}},
        {"x", -1, 0, {"x", "b", "", "", "e"}},  // whoever stood there leaves
        {"x", -1, 2, {"a", "b", "x", "", "e"}},
        {"a", 0, 0, bar},
        {"a", -1, -1, bar},
        {"b", 1, -1, {"a", "", "", "", "e"}},
        {"a", 0, 12, bar},
        {"", -1, 0, bar},
    };
    for (const auto& c : cases)
        EXPECT_EQ(SpellBookRules::drop(bar, c.spell, c.from, c.over), c.then) << c.spell << c.over;
}

TEST(SpellBar, StandsAtTheRightEdge) {
    for (const glm::vec2 view : {glm::vec2(390, 844), glm::vec2(844, 390)}) {
        EXPECT_EQ(SpellBarRules::slot_rect(0, view).end().x, view.x - 10);
        EXPECT_EQ(SpellBarRules::slot_rect(3, view).end().y, 262);
        EXPECT_EQ(SpellBarRules::slot_rect(8, view).at, SpellBarRules::slot_rect(0, view).at - glm::vec2(112, 0));
    }
    EXPECT_EQ(SpellBarRules::key_slot(Key::DIGIT_1), 0);
    EXPECT_EQ(SpellBarRules::key_slot(Key::DIGIT_0), 9);
    EXPECT_EQ(SpellBarRules::key_slot(Key::A), -1);
}

class SpellBook : public testing::Test {
protected:
    SpellBook() { Content::load(); }

    static SpellBarRules::Bag bag_for(std::string_view spell, int casts) {
        SpellBarRules::Bag bag = Spells::needs_of(spell);
        for (auto& [kw, count] : bag) count *= casts;
        return bag;
    }
};

TEST_F(SpellBook, CountsWhatTheBagPaysFor) {
    SpellBarRules::Bag bag = bag_for("fireball", 3);
    EXPECT_EQ(SpellBarRules::casts_affordable("fireball", bag), 3);
    const int first = Spells::spell_of("fireball").ingredients.front();
    bag[first] -= 1;
    EXPECT_EQ(SpellBarRules::casts_affordable("fireball", bag), 2);
    bag.erase(first);
    EXPECT_FALSE(SpellBookRules::castable("fireball", bag));
    EXPECT_EQ(SpellBarRules::missing_for("fireball", bag).size(), 1);
    EXPECT_EQ(SpellBarRules::casts_affordable("no-such-spell", bag), 0);
    EXPECT_EQ(SpellBarRules::count_text(140), "99+");
}

TEST_F(SpellBook, KeepsACatalystBack) {
    const ContentTable<SpellTable>::Instead spells(*Json::read(R"({"accident": {"length": 3}, "spells": [
        {"id": "pond", "ingredients": [57, 8, 62, 8], "catalysts": [62]}]})"));
    EXPECT_FALSE(SpellBookRules::castable("pond", bag_for("pond", 1)));
    EXPECT_EQ(SpellBookRules::catalyst_line("pond", bag_for("pond", 1)), "You need a Terra Crystal");
    EXPECT_TRUE(SpellBookRules::castable("pond", bag_for("pond", 2)));
    EXPECT_EQ(SpellBookRules::catalyst_line("pond", bag_for("pond", 2)), "");
}

TEST_F(SpellBook, HasFightingFirstAndKeepsItsPages) {
    std::vector<std::string> owned = {"no-such-spell"};
    for (const SpellRow& spell : Spells::all()) owned.insert(owned.begin(), spell.id);
    const auto chapters = SpellBookRules::chapters(owned);
    ASSERT_GT(chapters.size(), 2);
    EXPECT_EQ(chapters[0].id, "attack");
    EXPECT_EQ(chapters[1].id, "defence");

    const auto folded = SpellBookRules::toggle_fold({}, "attack");
    EXPECT_TRUE(SpellBookRules::toggle_fold(folded, "attack").empty());
    EXPECT_EQ(SpellBookRules::rows(chapters, folded).back(), SpellBookRules::rows(chapters, {}).back());
    EXPECT_EQ(SpellBookRules::page_of(owned, chapters[1].spells.front()), chapters[0].spells.size() + 1);
    EXPECT_EQ(SpellBookRules::page_of(owned, "no-such-spell"), 0);
    EXPECT_EQ(SpellBookRules::pick(owned, "forgotten"), chapters[0].spells.front());
    EXPECT_EQ(SpellBookRules::count_line({"a"}, {}), "1 spell · 0 on your bar");
}

TEST_F(SpellBook, SaysWhatMayBeCastHere) {
    Region arena;
    arena.type = "arena";
    arena.cast = {"tower"};
    const auto rules = [](std::initializer_list<const char*> words) {
        Value all = Value::array();
        for (const char* word : words) all.push(word);
        return all;
    };
    const struct {
        const char* key;
        SpellBookRules::Place place;
        const char* line;
    } cases[] = {
        {"attack", {"Tev", rules({"harm", "pvp"}), {arena}}, "In Tev attack spells cause damage."},
        {"attack",
         {"Tev", rules({"harm"}), {arena}},
         "In Tev attack spells hurt creatures, but not other players. Unless you are in the battle arena."},
        {"attack", {" ", rules({"pvp"}), {}}, "In this area attack spells do not cause damage."},
        {"tower", {"Tev", rules({"cast:tower"}), {}}, "In Tev you can cast them."},
        {"tower", {"Tev", rules({}), {arena}}, "In Tev you cannot cast them. Except in the battle arena."},
        {"terraforming", {"Tev", rules({}), {arena}}, "In Tev you cannot cast them."},
        {"defence", {"Tev", rules({}), {}}, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(SpellBookRules::place_line(c.key, c.place), c.line);
}

TEST_F(SpellBook, SaysWhyACastWasRefused) {
    const struct {
        const char *reason, *message, *spell;
        const char *sentence, *detail;
    } cases[] = {
        {"TOO_SOON", "0.2 s", "fireball", "Not yet", "Give the last spell a moment"},
        {"TOO_SOON", "", "", "Not yet", "One spell a second"},
        {"NO_ONE", "", "fireball", "No one near enough", "Walk closer to someone to aim"},
        {"NO_ONE", "", "healing", "No friend near enough", "Walk closer to a friend to send it"},
        {"ON_WATER", "", "", "That only goes on water", ""},
        {"ON_WATER", "Rafts need water", "", "Rafts need water", ""},
        {"NOT_HERE", "No", "fireball", "No", "Fighting spells cannot be used here"},
        {"WALLS_OFF", "Not like that", "", "Not like that", ""},
        {"WALLS_OFF", "", "", "That didn't work", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(CastRefusals::refusal_sentence(c.reason, c.message, c.spell), c.sentence) << c.reason;
        EXPECT_EQ(CastRefusals::refusal_detail(c.reason, c.spell), c.detail) << c.reason << c.spell;
    }
    EXPECT_EQ(CastRefusals::too_soon_detail(1.2), "One spell every 2 seconds");
}

}  // namespace
