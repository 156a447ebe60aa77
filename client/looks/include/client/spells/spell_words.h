// What is said of a spell, and what stands for it in pictures: all from the spell table.
#pragma once

#include <string>
#include <string_view>

#include "rules/spells/delivery.h"

namespace SpellWords {

// How a spell is sent that has a plainer form. NONE for that form itself, and for towers.
Delivery delivery_mark(std::string_view spell);
int delivery_kw(std::string_view spell);  // the element that decides it; -1: none does

std::string variant_blurb(std::string_view spell);                           // of such a spell, in place of its row's
std::string kind_word(std::string_view spell);                               // "Attack", "Defence", or ""
std::string effect_sentence(std::string_view spell, bool in_words = false);  // what it does, and where it goes
std::string picture_model(std::string_view spell);                           // see `Models`

std::string number(double value, bool in_words = false);
std::string how_many(double count, std::string_view what, bool in_words = false);  // "1 second", "2.5 seconds"

}  // namespace SpellWords
