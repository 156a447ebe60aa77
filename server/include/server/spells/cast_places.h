// Where which kinds of spell may be cast.
#pragma once

#include <optional>
#include <string_view>

#include "rules/world/cell.h"
#include "server/spells/refusal.h"

class AreaServer;

namespace CastPlaces {

// The caster's own cell decides, not the one that is aimed at.
std::optional<Refusal> refusal(const AreaServer& area, std::string_view spell, const Cell& caster);
bool may_cast_at(const AreaServer& area, std::string_view cast_key, const Cell& cell);
// Whether the ground can change under the players' feet: each cell is judged by itself, later.
bool may_shape_somewhere(const AreaServer& area);
bool may_shape_at(const AreaServer& area, const Cell& cell);

}  // namespace CastPlaces
