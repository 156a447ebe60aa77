#include "local_realm/atlas.h"

#include <set>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/text.h"
#include "local_realm/area_states.h"
#include "local_realm/areas.h"
#include "local_realm/homes.h"
#include "local_realm/lands.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"

namespace {

// With its ground, unless the client holds it already.
Value floor_of(const std::string& area_id, const WorldArea& area, const Value& ground, const std::string& digest,
               const Value& held) {
    Value floor = Value::object({{"areaId", area_id},
                                 {"name", area.name},
                                 {"digest", digest},
                                 {"gridWidth", area.width},
                                 {"gridHeight", area.height},
                                 {"gridLayers", area.layers}});
    if (!holds(held.items(), Value(digest))) floor.set("ground", ground);
    return floor;
}

void set_map_place(Value& entry, const WorldArea& area) {
    if (!area.is_on_map()) return;
    entry.set("mapX", area.told["mapX"]);
    entry.set("mapY", area.told["mapY"]);
}

// What holds anywhere in it.
Value rules_in(const WorldArea& area) {
    Value::Array rules = area.told["rules"].items();
    for (const Value& region : area.told["regions"].items())
        for (const Value& rule : region["rules"].items()) add_once(rules, rule);
    return Value(std::move(rules));
}

Value map_entry(const WorldArea& area) {
    std::string ground;
    Value holes = Value::array();
    for (int y = 0; y < area.height; ++y)
        for (int x = 0; x < area.width; ++x) {
            const std::int64_t kw = area.ground[static_cast<std::size_t>(y * area.width + x)].as_int();
            ground += static_cast<char>(kw);
            if (kw == 0) holes.push(Value::array({x, y}));
        }
    Value entry = Value::object({{"id", area.is_home() ? "your-home" : area.slug},
                                 {"name", area.name},
                                 {"areaType", area.told["areaType"]},
                                 {"access", "public"},
                                 {"gridWidth", area.width},
                                 {"gridHeight", area.height},
                                 {"parentAreaId", area.told["parentAreaSlug"]},
                                 {"rules", area.told["rules"]},
                                 {"effectiveRules", rules_in(area)},
                                 {"groundCells", Text::base64_encode(ground)},
                                 {"holes", std::move(holes)}});
    set_map_place(entry, area);
    return entry;
}

// Each has one of their own, and nobody else's is on their map.
Value land_entry(const WorldArea& land, const AccountId& owner, const std::string& name) {
    Value entry = map_entry(land);
    entry.set("id", "land-" + World::land_of(owner));  // as clients name the lands on their map
    entry.set("name", name);
    entry.set("ownerLabel", "yours");
    return entry;
}

}  // namespace

Atlas::Atlas(LocalRealm& realm) : _realm(realm) {
    realm.from_players->on("get_neighbours",
                           [this](Account&, const Value& payload) { return _neighbours_of(payload); });
    realm.from_players->on("warm_area",
                           [this](Account& account, const Value& payload) { return _warm(account, payload); });
}

Value Atlas::world_map(const Account* seen_by) const {
    Value areas = Value::array(), roads = Value::array();
    for (const WorldArea& area : _realm.world.areas())
        if (!area.is_land()) areas.push(map_entry(area));
    std::set<std::pair<std::string, std::string>> drawn;
    for (const Value& door : _realm.world.doors().items()) {
        const std::string &from = text_of(door, "fromAreaSlug"), &to = text_of(door, "toAreaSlug");
        drawn.emplace(from, to);
        if (drawn.contains({to, from})) continue;  // the way back is on the same road
        roads.push(Value::object({{"id", from + ">" + to},
                                  {"fromAreaId", from},
                                  {"toAreaId", door["toAreaSlug"]},
                                  {"toSpecial", door["toSpecial"].as_text()}}));
    }
    const WorldArea* const land = seen_by ? _realm.world.find(World::land_of(seen_by->id)) : nullptr;
    if (land) areas.push(land_entry(*land, seen_by->id, _realm.lands->name_of(seen_by->id)));
    Value map = Value::object({{"server", Value::object({{"name", LocalRealm::NAME}})},
                               {"areas", std::move(areas)},
                               {"portals", std::move(roads)}});
    if (seen_by && !seen_by->house.area_id.empty())
        map.set("yourHouse",
                Value::object(
                    {{"areaId", seen_by->house.area_id}, {"x", seen_by->house.at.x}, {"y", seen_by->house.at.y}}));
    return map;
}

Answer Atlas::_neighbours_of(const Value& payload) const {
    const std::string& here = text_of(payload, "areaId");
    Value held = Value::array(), neighbours = Value::array();
    for (const auto& [area_id, digest] : payload["haveDigests"].entries()) held.push(digest);
    for (const WorldArea& area : _realm.world.areas()) {
        if (!area.is_on_map() || area.slug == here) continue;
        const AreaStates::Ground& ground = _realm.area_states->ground_of(area.slug);
        Value neighbour = floor_of(area.slug, area, ground.cells, ground.digest, held);
        set_map_place(neighbour, area);
        neighbours.push(std::move(neighbour));
    }
    Value answer = Value::object({{"areaId", here}, {"neighbours", std::move(neighbours)}});
    if (const WorldArea* area = _realm.world.find(here)) set_map_place(answer, *area);
    return {"area_neighbours", std::move(answer)};
}

// The area starts while the player still looks at the title.
Answer Atlas::_warm(const Account& account, const Value& payload) {
    std::string area_id = text_of(payload, "areaId");
    if (area_id.empty()) area_id = account.area_id.empty() ? _realm.world.start() : account.area_id;
    const WorldArea* area = _realm.world.find(area_id);
    if (!area || !Homes::may_enter(account, area_id)) return Answer::refusal("NOT_FOUND", "there is no such place");

    Value answer = floor_of(area_id, *area, area->ground, area->digest_of(area->ground), payload["haveDigests"]);
    answer.set("process", _realm.areas->find(area_id) ? "running" : "starting");
    Value sky = _realm.sky();
    sky.set("nowMs", Clock::wall_ms());
    answer.set("sky", std::move(sky));
    _tasks.start(_realm.areas->wake(area_id));
    return {"area_warmed", std::move(answer)};
}
