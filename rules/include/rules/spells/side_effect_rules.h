// Spells that work on whoever is near: disguises, the colour of a brewing accident, and things put into arms.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/delivery.h"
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
constexpr bool needs_someone(Delivery delivery) { return delivery == Delivery::NEAR || delivery == Delivery::FAR; }
// The nearest other body for NEAR and FAR; the caster and all around, by id, for BURST.
std::vector<EntityId> targets(Delivery delivery, const Body& caster, const std::vector<Body>& bodies, int reach);
Value status_data(const SpellEffect& effect);
std::string arms_kind_of(std::string_view spell);  // empty for a spell that puts nothing there

}  // namespace SideEffectRules
