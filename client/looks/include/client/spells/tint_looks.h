// The colour that a splash gives a body: that of its element, in the pattern of that element's upper trigram.
#pragma once

#include <optional>
#include <string_view>

#include "client/bodies/entity_node.h"
#include "rules/spells/statuses.h"

namespace TintLooks {

inline constexpr std::string_view PATTERNS[] = {"plain", "spots", "stripes", "checks"};

Colour colour_of(int kw);              // never so dark that the pattern is lost
Colour tone_of(const Colour& colour);  // dark on light colours, and nearly white on dark ones
int pattern_of(int kw);                // its place among the patterns

TintLook look_of(int kw);
std::optional<TintLook> tint_of(const Statuses& statuses);

}  // namespace TintLooks
