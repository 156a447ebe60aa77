#include "server/realm/world_state.h"

#include <ranges>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/things/thing_ids.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/bodies/dying.h"
#include "server/bodies/resting.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/belonging.h"
#include "server/creatures/herd.h"
#include "server/creatures/kind_targets.h"
#include "server/creatures/spawn_points.h"
#include "server/door/transfers.h"
#include "server/feature.h"
#include "server/ground/live_ground.h"
#include "server/homes/houses.h"
#include "server/realm/realm_news.h"
#include "server/rounds/game_round.h"
#include "server/rounds/made_in_rings.h"
#include "server/rounds/tag_game.h"
#include "server/spells/giving_way.h"
#include "server/spells/payments.h"
#include "server/spells/scrolls.h"
#include "server/things/carryables.h"
#include "server/things/ground_items.h"
#include "server/things/growing.h"
#include "server/things/held_creatures.h"
#include "server/things/placements.h"
#include "server/things/shedding.h"

namespace {

bool lay_ground(AreaServer& area, const Value& saved) {
    area.grid = area.settings.map == "arena64" ? AreaGrid::build_arena_map()
                                               : AreaGrid::build_for_area(int_of(area.config.told, "width", 10),
                                                                          int_of(area.config.told, "height", 10),
                                                                          int_of(area.config.told, "layers", 1));
    const Value& ground = saved["ground"];
    const bool taken = ground.is_null() || area.grid.apply_ground(AreaGrid::decode_ground(ground));
    area.authored_ground = area.grid.ground;
    area.live_ground->hydrate(saved);
    area.flow_fields.forget_ground();
    return taken;
}

void open_portals(AreaServer& area, const Value& rows) {
    int opened = 0;
    for (const Value& row : rows.items()) {
        const Cell cell{int_of<int>(row, "x"), int_of<int>(row, "y"), int_of<int>(row, "layer")};
        if (!row.is_object() || !area.grid.in_bounds(cell)) continue;
        area.grid.set_portal(
            cell, {.dest_area_id = text_of(row, "destAreaId"),
                   .dest = {int_of<int>(row, "destX"), int_of<int>(row, "destY"), int_of<int>(row, "destLayer")},
                   .dest_special = text_of(row, "destSpecial"),
                   .dest_name = text_of(row, "destName"),
                   .dest_tag = flag_of(row, "destTag", true),
                   .dest_interior = flag_of(row, "destInterior"),
                   .look = text_of(row, "look"),
                   .arrival = {}});
        ++opened;
    }
    if (opened > 0) Log::line("[world %s] applied %d portal(s) from world state", area.settings.area_id, opened);
}

// Whatever stands there later, people arrive where the area's makers say. They can have named a cell without ground.
void judge_entry(AreaServer& area) {
    const AreaGrid& grid = area.grid;
    Cell& entry = area.config.entry;
    const bool has_ground =
        grid.in_bounds(entry) && GroundTypes::is_passable(area.authored_ground[grid.index_of(entry)]);
    if (!has_ground || grid.is_portal(entry)) entry = AreaGrid::DEFAULT_SPAWN;
}

void wake_entities(AreaServer& area, const Value& rows) {
    int doubles = 0;
    for (const Value& row : rows.items()) {
        ComplexItem thing = EntityFactory::from_dict(row);
        if (thing.id.empty()) continue;
        const bool is_body = !thing.account_id.empty();
        if (!area.grid.in_bounds(thing.grid_position)) {
            if (!is_body) continue;
            thing.grid_position = area.entry_cell();
        }
        if (is_body) {
            // Everybody is away until the player says hello.
            if (thing.away_at_unix_ms == 0) thing.away_at_unix_ms = Clock::wall_ms();
            const ComplexItem* other = area.body_of(thing.account_id);
            if (other) {
                area.remove(other->id);
                ++doubles;
            }
        }
        ComplexItem& here = area.add(std::move(thing));
        if (const Way way = way_named(text_of(row, Doing::LOOKS)); way != Way::NONE) area.doings[here.id].facing = way;
        area.dying->unpack(here, row);
    }
    if (doubles > 0)
        Log::line("[world %s] dropped %d duplicate body/bodies for one account while hydrating", area.settings.area_id,
                  doubles);
}

void wake_made_things(AreaServer& area, const Value& saved) {
    area.spawn_points->hydrate(saved);
    std::vector<ComplexItem*> pets;
    for (auto& [id, thing] : area.entities) {
        if (thing.owner_account_id.empty()) continue;
        area.shedding->begin(thing);
        if (thing.is_pet)
            pets.push_back(&thing);
        else
            area.beginnings->belong(thing);
        area.made_in_rings->note(thing);
    }
    // One can have come in after another was saved: that one follows.
    for (ComplexItem* pet : std::views::reverse(pets))
        if (pet->is_pet) Belonging::follow(area, *pet);
    area.beginnings->wake_wild();
    if (const std::size_t sources = area.shedding->sources(); sources > 0)
        Log::line("[world %s] %d thing(s) shed an element (object generators)", area.settings.area_id, sources);
}

}  // namespace

std::optional<Value> WorldState::read_file(const std::string& area_id, const std::string& path) {
    if (path.empty()) {
        Log::line("[world %s] no hydrate file at '%s' — starting with an empty world", area_id, path);
        return Value::object();
    }
    const PlayerFiles::Found file = NativeFiles::read(path);
    std::optional<Value> saved = file ? Json::read(file.content) : std::nullopt;
    if (saved && saved->is_object()) return saved;
    const char* trouble = file                                           ? "is damaged"
                          : file.failure == PlayerFiles::Failure::ABSENT ? "isn't there. Is its folder mounted?"
                                                                         : "can't be read. May this user open it?";
    // An empty world would take the place of the one that is kept.
    Log::error("[world %s] not starting without the saved world: '%s' (--hydrate-path) %s", area_id, path, trouble);
    return std::nullopt;
}

bool WorldState::hydrate(AreaServer& area, const Value& saved) {
    area.config = AreaConfig::read(saved["area"]);
    area.regions = RegionRules::parse(saved["regions"]);
    const std::size_t told = saved["regions"].size(), kept = area.regions.size();
    if (kept < told)
        Log::warning("[world %s] %d of %d hydrate regions were malformed and dropped", area.settings.area_id,
                     told - kept, told);

    const Value& entities = saved["entities"];
    if (!lay_ground(area, saved) || !(entities.is_null() || entities.is_array())) {
        Log::error("[world %s] the saved world in '%s' is damaged (%s) — not starting over it", area.settings.area_id,
                   area.settings.hydrate_path, entities.is_null() || entities.is_array() ? "ground" : "entities");
        return false;
    }
    if (saved.size() == 0) return true;

    for (const Value& cell : saved["landings"].items()) {
        const Value::Array& at = cell.items();
        if (at.size() < 2) continue;
        area.landings.emplace_back(at[0].as_int<int>(), at[1].as_int<int>(), at.size() > 2 ? at[2].as_int<int>() : 0);
    }
    open_portals(area, saved["portals"]);
    judge_entry(area);
    area.ground_items->hydrate(saved);
    wake_entities(area, entities);
    area.placements->hydrate(saved);
    area.scrolls->hydrate(saved);
    area.houses->hydrate(saved);
    area.live_ground->give_way();
    area.carryables->hydrate(saved);
    area.live_ground->settle();
    GivingWay::to_makers(area);
    GivingWay::to_ways(area);
    area.realm_news->hydrate(saved);
    area.tag_game->hear(saved["tag"]);
    area.herd->hydrate(saved);
    wake_made_things(area, saved);
    area.game_round->hydrate(saved);
    area.payments->hydrate(saved);

    // What goes by all that lies and stands here.
    area.growing->survey();
    KindTargets::keep(area);
    area.occupied_cells();
    Log::line("[world %s] hydrated %d entities from %s", area.settings.area_id, area.entities.size(),
              area.settings.hydrate_path);
    return true;
}

std::string WorldState::save(const AreaServer& area, std::string room) {
    std::string text = std::move(room);
    text.clear();
    JsonWriter json(text);
    json.begin_object().key("entities").begin_array();
    for (const auto& [id, thing] : area.entities) {
        // They come back from the director's own records, or not at all.
        if (ThingIds::is_brought(id) || id.starts_with(ThingIds::ROAMING)) continue;
        if (area.game_round->is_lost() && !area.game_round->outlives(thing)) continue;
        json.begin_object();
        RowWriter row(json);
        if (const Cell* stood = area.resting->sat_down_from(id)) {
            ComplexItem standing = thing;
            standing.grid_position = *stood;
            standing.cell_slot = 0;
            standing.write_dict(row);
        } else {
            thing.write_dict(row);
        }
        if (!thing.account_id.empty()) {
            row.add(Doing::LOOKS, word_of(area.doing(id).facing));
            area.dying->keep_news_of(thing, row);
        }
        json.end_object();
    }
    area.transfers->save_waiting(json);
    area.held_creatures->save_all(json);
    json.end_array();
    json.key("placedApplied").value(area.placements->elements_laid && !area.game_round->is_lost());
    Value more = Value::object();
    for (const Feature* feature : area.features) feature->save(more);
    for (const auto& [key, value] : more.entries()) json.key(key).value(value);
    json.end_object();
    return text;
}
