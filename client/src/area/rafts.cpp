#include "client/area/rafts.h"

#include <algorithm>
#include <utility>

#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/world_scene.h"
#include "client/bodies/entity_models.h"
#include "client/bodies/thing_node.h"
#include "client/client_main.h"
#include "client/ground/ground_heights.h"
#include "core/clock.h"
#include "rules/things/placement_rules.h"
#include "told_cell.h"

namespace {

std::vector<Cell> cells_of(const Entity& entity) {
    return PlacementRules::cells_facing(entity.look.kind, {entity.cell.x, entity.cell.y}, entity.look.facing);
}

ThingNode::Ring rings_of(const Rafts& rafts) {
    return [&rafts](const glm::vec3& at, float size, bool last) { rafts.ringing(at, size, last); };
}

std::vector<Cell> cells_told(const Value& pairs) {
    std::vector<Cell> cells;
    for (const Value& told : pairs.items())
        if (const Value::Array& pair = told.items(); pair.size() == 2)
            cells.emplace_back(pair[0].as_int<int>(), pair[1].as_int<int>());
    return cells;
}

bool is_drawn(const Node& bodies, const EntityId& id) {
    return std::any_of(bodies.children().begin(), bodies.children().end(), [&](const auto& child) {
        const auto* const thing = dynamic_cast<const ThingNode*>(child.get());
        return thing && thing->entity_id == id;
    });
}

// One that the player never saw afloat is there only to go under.
void sink_unseen(const ClientMain& client, const Value& told) {
    const EntityId& id = text_of(told, "id");
    const std::vector<Cell> cells = cells_told(told["cells"]);
    const Cell anchor = SwimLook::anchor_of(cells, cell_of(told));
    const AreaGrid& grid = *client.area.grid;
    Node3D& bodies = client.scene->entities_root();
    if (id.empty() || !grid.in_bounds(anchor) || is_drawn(bodies, id)) return;

    EntityLook look;
    look.id = id;
    look.kind = text_of(told, "kind");
    look.facing = SwimLook::facing_from_cells(look.kind, cells);
    look.show_health_bar = false;
    EntityNode& node = bodies.add(EntityModels::make(look));
    auto* const thing = dynamic_cast<ThingNode*>(&node);
    if (!thing) return node.free_later();
    thing->snap_to_cell(anchor, SwimLook::deck_top(GroundMesh::surface_height(grid, anchor)));
    thing->set_afloat(rings_of(*client.rafts));
    thing->sink();
}

}  // namespace

Rafts::Rafts(ClientMain& client) : _client(client) {
    client.game.messages.on("lifted", [this](const Value& payload) { _lift(text_of(payload, "id")); });
    client.game.messages.on("sank", [this](const Value& payload) { sink_unseen(_client, payload); });
}

// Out of the water: it is gone at once, under whoever stands there.
void Rafts::_lift(const EntityId& id) {
    Entity* const thing = _client.entities->all.find(id);
    if (!thing || !thing->is_afloat) return;
    const std::vector<Cell> cells = cells_of(*thing);
    thing->is_afloat = false;
    _client.entities->remove(id, false);
    _refill();
    gone_under(cells);
}

// A later thing has the cells that two of them share.
void Rafts::_refill() {
    _decks.clear();
    for (const auto& [id, entity] : _client.entities->all) {
        if (!entity.is_afloat) continue;
        for (const Cell& cell : cells_of(entity)) _decks[cell] = id;
    }
    ++_version;
}

void Rafts::take_row(Entity& entity, const Value& row) {
    entity.may_be_carried = false;
    entity.may_be_rescued = flag_of(row, "rescue");
    if (entity.is_afloat) return;
    entity.is_afloat = true;
    entity.sinks_in = row["sinkInMs"].is_number() ? real_of(row, "sinkInMs") / 1000 : -1;
    _refill();
}

void Rafts::show(Entity& entity) const {
    auto* const thing = dynamic_cast<ThingNode*>(entity.node.get());
    if (!thing || thing->afloat()) return;
    thing->snap_to_cell(entity.cell, _client.footing->standing_y(entity.cell));
    thing->set_afloat(rings_of(*this), entity.sinks_in);
}

void Rafts::sink(Entity& entity) {
    std::vector<Cell> cells = cells_of(entity);
    entity.is_afloat = false;
    _refill();
    auto* const thing = dynamic_cast<ThingNode*>(entity.node.get());
    if (!thing) {
        if (entity.node) entity.node->free_later();
        return gone_under(cells);
    }
    thing->sink();
    _sinking.push_back({thing, std::move(cells), Clock::now_ms()});
}

std::optional<float> Rafts::sinking_deck_at(const Cell& cell) const {
    for (const Sinking& sinking : _sinking) {
        const auto* const thing = dynamic_cast<const ThingNode*>(sinking.thing.get());
        const auto on = [&](const Cell& covered) { return covered.same_spot(cell); };
        if (thing && std::any_of(sinking.cells.begin(), sinking.cells.end(), on)) return thing->deck_y();
    }
    return std::nullopt;
}

void Rafts::frame() {
    const auto is_over = [](const Sinking& sinking) {
        return !sinking.thing ||
               static_cast<double>(Clock::now_ms() - sinking.since_ms) >= SwimLook::SINK_DROP_SECONDS * 1000;
    };
    while (!_sinking.empty() && is_over(_sinking.front())) {
        const std::vector<Cell> cells = std::move(_sinking.front().cells);
        _sinking.erase(_sinking.begin());
        ++_version;
        gone_under(cells);
    }
}

void Rafts::area_forgotten() {
    _decks.clear();
    _sinking.clear();
    ++_version;
}
