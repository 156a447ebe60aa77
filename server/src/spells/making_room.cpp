#include "server/spells/making_room.h"

#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/homes/houses.h"
#include "server/spells/scrolls.h"

MakingRules::Place MakingRoom::around(AreaServer& area, int layer, const AccountId& maker, std::string_view kind) {
    MakingRules::Place place(area.grid, area.occupied_cells(), layer);
    place.kept_free = area.houses->reserved();
    if (Kinds::row(kind).blocks)
        for (const Cell& scroll : area.scrolls->cells()) place.kept_free.insert(scroll);
    place.ways_in = area.ways_in(layer);
    place.is_makers_land = LandRules::is_owner(area.config.land_of, maker);
    for (const auto& [id, thing] : area.entities) MakingRules::add_thing(place, thing, area.doing(id).afloat);
    return place;
}
