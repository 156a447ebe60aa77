#include "server/spells/making_room.h"

#include "rules/homes/land_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/homes/houses.h"
#include "server/spells/cast_places.h"
#include "server/things/covered_cells.h"

namespace {

void keep_free(const AreaServer& area, std::string_view cast_key, MakingRules::Place& place) {
    place.kept_free.merge(CoveredCells::kept_free(area));
    for (Cell cell{0, 0, place.layer}; cell.y < area.grid.height; ++cell.y)
        for (cell.x = 0; cell.x < area.grid.width; ++cell.x)
            if (!CastPlaces::may_cast_at(area, cast_key, cell)) place.kept_free.insert(cell);
}

}  // namespace

MakingRules::Place MakingRoom::around(AreaServer& area, int layer, const AccountId& maker, std::string_view spell) {
    MakingRules::Place place(area.grid, area.occupied_cells(), layer);
    for (const auto& [corner, house] : area.houses->all()) MakingRules::add_house(place, corner);
    if (Kinds::row(Spells::makes_kind_of(spell)).blocks) keep_free(area, Spells::spell_of(spell).category, place);
    place.ways_in = area.ways_in(layer);
    place.is_makers_land =
        LandRules::is_owner(area.config.land_of, maker) || LandRules::is_owner(area.config.home_of, maker);
    for (const auto& [id, thing] : area.entities) MakingRules::add_thing(place, thing, area.doing(id).afloat);
    return place;
}
