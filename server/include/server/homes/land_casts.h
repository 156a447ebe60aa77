// What a land lets whom cast there.
#pragma once

#include <optional>
#include <string_view>

#include "server/names.h"
#include "server/spells/refusal.h"

class AreaServer;
struct ComplexItem;

namespace LandCasts {

// What takes root only at home, and how much of it: asked before anything else is known of the caster.
std::optional<Refusal> rooting_refusal(const AreaServer& area, const ComplexItem& caster, std::string_view spell);
// What is the owner's to shape, and how many creatures a land feeds.
std::optional<Refusal> owner_refusal(const AreaServer& area, const ComplexItem& caster, std::string_view spell);
// No more creatures of the owner's can live on the land. For everybody else it never is.
bool is_full_for(const AreaServer& area, const AccountId& owner);
// On their own land people cast for nothing.
bool are_free(const AreaServer& area, const ComplexItem& caster);

}  // namespace LandCasts
