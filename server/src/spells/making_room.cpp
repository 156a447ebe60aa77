#include "server/spells/making_room.h"

#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/homes/houses.h"

MakingRules::Place MakingRoom::around(AreaServer& area, int layer, const AccountId& maker) {
    MakingRules::Place place(area.grid, area.occupied_cells(), layer);
    place.house_sites = area.houses->reserved();
    place.ways_in = area.ways_in(layer);
    place.is_makers_land = LandRules::is_owner(area.config.land_of, maker);
    for (const auto& [id, thing] : area.entities) MakingRules::add_thing(place, thing, area.doing(id).afloat);
    return place;
}
