/*
 * Checks what lists of rule words allow: whether players can hurt each other, who may cast which
 * kind of spell and where, and what the spell book then says of it. The last test takes the rules
 * through a whole client, the others call the functions directly.
 */
#include "client/rule_presets.h"

#include <gtest/gtest.h>

#include "client/area/place_rules.h"
#include "client/area/visitor.h"
#include "client/spells/spell_book_rules.h"

namespace {

Value words(std::initializer_list<Value> list) { return Value::array(list); }

TEST(RulePresets, TellsWherePlayersCanHurtPlayers) {
    // In a shared area "pvp" needs "harm" beside it. In a mini game it is enough alone, until
    // "no-harm" takes it back. A type that nobody knows adds nothing.
    const struct {
        Value rules;
        const char* area_type;
        bool can;
    } cases[] = {
        {words({"harm", "pvp"}), "shared", true},
        {words({"harm"}), "shared", false},
        {words({"pvp"}), "shared", false},
        {words({"pvp"}), "mini_game", true},
        {words({"pvp", "no-harm"}), "mini_game", false},
        {words({}), "battle_arena", false},
        {words({"pvp"}), "nowhere", false},
    };
    for (const auto& c : cases) EXPECT_EQ(RulePresets::players_can_hurt(c.rules, c.area_type), c.can) << c.area_type;
}

TEST(PlaceRules, AllowACastByItsWholeWord) {
    EXPECT_TRUE(PlaceRules::may_cast(words({"cast:defence"}), "defence"));
    EXPECT_FALSE(PlaceRules::may_cast(words({"defence"}), "defence"));
    // Put together, the prefix and an empty name would equal this word, yet it must allow nothing.
    EXPECT_FALSE(PlaceRules::may_cast(words({"cast:"}), ""));
    const auto ring = RegionRules::parse(words({Value::object(
        {{"rect", Value::object({{"x", 6}, {"y", 2}, {"w", 6}, {"h", 6}})}, {"rules", words({"cast:tower"})}})}));
    // The area's own rules lack the tower, so the yes comes from the region alone. Without regions
    // the same question gets a no.
    EXPECT_TRUE(PlaceRules::may_cast_anywhere(words({"cast:defence"}), ring, "tower"));
    EXPECT_FALSE(PlaceRules::may_cast_anywhere(words({"cast:defence"}), {}, "tower"));
}

TEST(PlaceRules, TellTheBookWhoMayShapeALand) {
    for (const bool is_own : {true, false}) {
        Visitor visitor(R"({"landOf": "ada", "rules": ["cast:terraforming"]})");
        // Changed before the visitor comes, since the area is told on arrival. The rules stay the
        // same and only the owner differs.
        if (!is_own) visitor.area().set("landOf", "ben");
        visitor.come();
        EXPECT_EQ(SpellBookRules::place_line("terraforming", visitor.client().place->place_for_book()),
                  is_own ? "In The Glade you can cast them." : "In The Glade you cannot cast them.");
    }
}

}  // namespace
