// What the player has learnt about a spell's recipe: a dark leaf with its sign, which comes up over the game.
#pragma once

#include <memory>
#include <string>

#include "client/spells/spell_fill_rules.h"
#include "screens/elements/got_reveal.h"

namespace RecipeNotice {

std::unique_ptr<Control> leaf(const std::string& spell, const SpellFillRules::Notice& notice);
std::unique_ptr<GotReveal> reveal(const std::string& spell, const SpellFillRules::Notice& notice);

}  // namespace RecipeNotice
