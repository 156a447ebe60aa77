// What a sign in the world teaches, in pictures: a spell, and what goes into it, in this order.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/colour.h"

class Control;

namespace SignSpellCard {

bool knows(std::string_view spell);  // else the sign's own words must do
std::unique_ptr<Control> build(const std::string& spell, const Colour& ink);

}  // namespace SignSpellCard
