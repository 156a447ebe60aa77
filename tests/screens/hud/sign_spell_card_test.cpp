// What a sign teaches.
#include "screens/hud/sign_spell_card.h"

#include <gtest/gtest.h>

#include "rules/spells/spells.h"
#include "rules/wire/content.h"
#include "screens/spells/ingredient_tile.h"

namespace {

TEST(SignSpellCard, ShowsEveryRecipeInItsOrder) {
    constexpr float NARROWEST = 804;
    Content::load();
    for (const SpellRow& spell : Spells::all()) {
        const std::unique_ptr<Control> card = SignSpellCard::build(spell.id, {});
        std::vector<int> shown;
        card->walk([&shown](Node& node) {
            if (const auto* const tile = dynamic_cast<IngredientTile*>(&node)) shown.push_back(tile->kw);
            return true;
        });
        EXPECT_EQ(shown, spell.ingredients) << spell.id;
        EXPECT_LE(card->least_width(), NARROWEST) << spell.id;
    }
    EXPECT_FALSE(SignSpellCard::knows(""));
}

}  // namespace
