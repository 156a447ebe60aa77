#include "server/creatures/herd.h"

#include <algorithm>

#include "core/lists.h"
#include "core/log.h"
#include "core/random.h"
#include "core/text.h"
#include "rules/creatures/roam_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/thing_ids.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/creatures.h"
#include "server/homes/land_portals.h"
#include "server/realm/control_link.h"
#include "server/realm/snapshots.h"

Herd::Herd(AreaServer& area) : _area(area) {
    area.from_director.on("roamer_arrive",
                          [this](const Value& payload) { _arrive(payload["roamer"], Through::A_DOOR); });
    area.snapshots->held.connect([this] { _crossings.clear(); });
}

void Herd::hydrate(const Value& saved) {
    for (const auto& [area, slug] : saved["doorSlugs"].entries()) _slugs[area] = slug.as_text();
    for (const Value& row : saved["roamers"].items()) _arrive(row, Through::NOTHING);
}

const std::string& Herd::own_slug() const { return text_of(_area.config.told, "slug"); }

std::optional<Cell> Herd::door_of(const ComplexItem& creature) const {
    if (!creature.id.starts_with(ThingIds::ROAMING)) return std::nullopt;
    return _range_door(creature.kind, creature.grid_position);
}

std::optional<Cell> Herd::_range_door(std::string_view kind, const Cell& near) const {
    const std::vector<std::string>& ranges = Kinds::row(kind).ranges;
    std::optional<Cell> nearest;
    for (const auto& [cell, portal] : _area.grid.portals) {
        const auto slug = _slugs.find(portal.dest_area_id);
        if (cell.layer != near.layer || slug == _slugs.end() || slug->second == own_slug()) continue;
        if (holds(ranges, slug->second) && (!nearest || chebyshev(cell, near) < chebyshev(*nearest, near)))
            nearest = cell;
    }
    return nearest;
}

std::vector<Cell> Herd::doors(int layer) const {
    std::vector<Cell> cells;
    for (const auto& [cell, portal] : _area.grid.portals)
        if (cell.layer == layer) cells.push_back(cell);
    for (const Spot& portal : _area.land_portals->spots_on(layer)) cells.push_back(portal.on(layer));
    return cells;
}

const CellSet& Herd::ground_of(const Cell& door) {
    const auto [ground, is_new] = _grounds.try_emplace(door);
    if (is_new) ground->second = RoamRules::door_ground(_area.grid, door);
    return ground->second;
}

const CellSet& Herd::water_side(int layer, int cells) {
    const auto [side, is_new] = _water_sides.try_emplace({layer, cells});
    if (is_new) side->second = RoamRules::water_side(_area.grid, layer, cells);
    return side->second;
}

void Herd::forget_ground() {
    _grounds.clear();
    _water_sides.clear();
}

// The realm answers nothing. Once it holds a state without the creature, it has heard of the crossing, too.
bool Herd::cross(const ComplexItem& creature, const Cell& door) {
    const Portal* portal = _area.grid.get_portal(door);
    if (!portal || portal->dest_area_id.empty() || !_area.director->is_registered()) return false;
    Log::line("[world %s] %s goes through the door at %d,%d", _area.settings.area_id, creature.id, door.x, door.y);
    _crossings.push_back(Value::object({{"roamerId", creature.id.substr(ThingIds::ROAMING.size())},
                                        {"destAreaId", portal->dest_area_id},
                                        {"destX", portal->dest.x},
                                        {"destY", portal->dest.y},
                                        {"destLayer", portal->dest.layer}}));
    _area.outbox.to_director("roamer_crossed", _crossings.back());
    _area.remove(creature.id);
    _area.snapshots->take_now();
    return true;
}

void Herd::registered_again() {
    for (const Value& crossing : _crossings) _area.outbox.to_director("roamer_crossed", crossing);
}

// The realm may not have heard that one has left, and still count it here: it is told once more.
void Herd::_arrive(const Value& row, Through through) {
    const std::string &name = text_of(row, "id"), &kind = text_of(row, "kind");
    const EntityId id = std::string(ThingIds::ROAMING) + name;
    const auto gone = std::ranges::find(_crossings, name, [](const Value& crossing) { return crossing["roamerId"]; });
    if (gone != _crossings.end()) return void(_area.outbox.to_director("roamer_crossed", *gone));
    if (name.empty() || Kinds::row(kind).ranges.empty() || _area.find(id)) return;
    const Cell at{int_of<int>(row, "x"), int_of<int>(row, "y"), int_of<int>(row, "layer")};
    const std::optional<Cell> door = _area.grid.is_portal(at) ? std::optional(at) : _range_door(kind, at);
    const Occupancy occupied = _area.occupied_cells();
    std::optional<Cell> cell = _place_for(row, at, door, through, occupied);
    if (cell && !RoamRules::may_stand(_area.grid, *cell, occupied))
        cell = FreeCells::free_cell_near(_area.grid, *cell, occupied);
    if (!cell) return;
    ComplexItem& creature = _area.add(ComplexItem::creature(id, *cell, kind));
    std::optional<Cell> clear;
    if (door && through == Through::A_DOOR)
        clear = RoamRules::clear_in(ground_of(*door), *door, occupied, _area.creatures->random);
    _area.beginnings->roam(creature, clear);
}

// Beside the door that it comes through. Who was here already stands where it was placed, or clear of the door: always
// in the same place.
std::optional<Cell> Herd::_place_for(const Value& row, const Cell& at, const std::optional<Cell>& door, Through through,
                                     const Occupancy& occupied) {
    const CellSet none;
    const CellSet& ground = door ? ground_of(*door) : none;
    if (through == Through::A_DOOR) {
        for (const Cell& beside : FreeCells::ring_cells(at, 1))
            if ((ground.empty() || ground.contains(beside)) && RoamRules::may_stand(_area.grid, beside, occupied))
                return beside;
        return FreeCells::free_cell_near(_area.grid, at, occupied);
    }
    const std::string& id = text_of(row, "id");
    const bool is_its_place =
        id.starts_with(own_slug() + "/") && id.ends_with(Text::format("@%d,%d", at.x, at.y)) && ground.contains(at);
    if (ground.empty() || is_its_place) return at;
    Random random = Random::from_text(id);
    return RoamRules::clear_in(ground, *door, occupied, random).value_or(at);
}
