#include "server/spells/cast_places.h"

#include <algorithm>

#include "core/lists.h"
#include "rules/spells/spells.h"
#include "server/area_server.h"
#include "server/rounds/game_round.h"

namespace {

constexpr std::string_view SHAPING = "terraforming";

}  // namespace

bool CastPlaces::may_cast_at(const AreaServer& area, std::string_view cast_key, const Cell& cell) {
    const Region* region = area.region_at(cell);
    return region ? holds(region->cast, cast_key) : area.config.may_cast(cast_key);
}

bool CastPlaces::may_shape_somewhere(const AreaServer& area) {
    return area.config.may_cast(SHAPING) ||
           std::ranges::any_of(area.regions, [](const Region& region) { return holds(region.cast, SHAPING); });
}

bool CastPlaces::may_shape_at(const AreaServer& area, const Cell& cell) { return may_cast_at(area, SHAPING, cell); }

std::optional<Refusal> CastPlaces::refusal(const AreaServer& area, std::string_view id, const Cell& caster) {
    const SpellRow& spell = Spells::spell_of(id);
    const bool is_allowed = spell.ground ? may_shape_somewhere(area) : may_cast_at(area, spell.category, caster);
    if (!is_allowed) return Refusal{"NOT_HERE", "That kind of spell cannot be cast here"};
    if (area.game_round->is_lost()) return Refusal{"NOT_NOW", "The hollow is starting again"};
    return std::nullopt;
}
