// Spells that work on whoever is near: disguises, the colour of a brewing accident, and things put into arms.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/spell_effect.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

namespace SideEffectRules {

inline constexpr std::string_view NO_ONE_REASON = "NO_ONE";
inline constexpr std::string_view NO_ONE_MESSAGE = "There is nobody near enough";
inline constexpr std::string_view HANDS_FULL_REASON = "HANDS_FULL";
inline constexpr std::string_view HANDS_FULL_MESSAGE = "Your arms are full";

struct Body {
    EntityId id;
    Cell cell;
};

bool is_disguise(std::string_view spell);
constexpr bool needs_someone(std::string_view delivery) { return delivery == "near" || delivery == "far"; }
// The nearest other body for "near" and "far"; the caster and all around, by id, for "burst".
std::vector<EntityId> targets(std::string_view delivery, const Body& caster, const std::vector<Body>& bodies,
                              int reach);
Value status_data(const SpellEffect& effect);
std::string arms_kind_of(std::string_view spell);  // empty for a spell that puts nothing there

}  // namespace SideEffectRules
