#include "client/area/deaths.h"

#include <cmath>
#include <utility>

#include "client/area/entities.h"
#include "client/area/fires.h"
#include "client/area/local_body.h"
#include "client/area/person_row.h"
#include "client/area/rafts.h"
#include "client/area/world_scene.h"
#include "client/bodies/person_node.h"
#include "client/client_main.h"
#include "client/effects/hurt_fx.h"
#include "client/ground/ground_heights.h"
#include "client/units.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

constexpr std::int64_t BRIGHTEN_AFTER_MS = 600;

}  // namespace

Deaths::Deaths(ClientMain& client) : _client(client) {
    client.game.messages.on("player_died", [this](const Value& payload) { _handle_died(payload); });
    client.game.messages.on("player_revived", [this](const Value& payload) { _handle_revived(payload); });
    client.game.messages.on("fell", [this](const Value& payload) { _hear_of_fall(payload); });
    client.body->local_health_changed.connect([this](int hp, int hp_max) { _feel(hp, hp_max); });
}

// --- Dying ---

void Deaths::_handle_died(const Value& payload) {
    const EntityId& id = text_of(payload, "entityId");
    const Cell cell(int_of<int>(payload, "x"), int_of<int>(payload, "y"));
    const bool in_lava = flag_of(payload, "inLava");
    if (auto* const body = dynamic_cast<PersonNode*>(_client.entities->node_of(id))) _fall(*body, cell, in_lava);
    if (id.empty() || id != _client.me.id || std::exchange(_client.me.is_dead, true)) return;
    _died_unix_ms = Clock::wall_ms();
    _client.drop_predictions();
    _client.body->local_health_changed(0, Kinds::row("player").hp_max);
    local_died(in_lava);
    _client.log("CLIENT_EVENT type=died x=%d y=%d in_lava=%s", cell.x, cell.y, in_lava);
}

// The area can't be sure that its word got through.
void Deaths::_hear_of_fall(const Value& payload) {
    constexpr std::int64_t LINE_MS = 10'000;
    const std::int64_t fell_ms = Clock::wall_ms() - int_of(payload, "agoMs");
    if (_died_unix_ms >= fell_ms - LINE_MS) return;
    _died_unix_ms = fell_ms;
    fell_unheard(text_of(payload, "place"), flag_of(payload, "inLava"), flag_of(payload, "leftThings"));
    _client.log("CLIENT_EVENT type=fell_unheard place=%s", text_of(payload, "place"));
}

void Deaths::_fall(PersonNode& body, const Cell& cell, bool in_lava) const {
    PersonRow::fall(body);
    body.lie_down(false, _lie_lift(cell));
    if (in_lava) _client.fires->burst(_fallen_middle(body, cell));
}

void Deaths::find_dead(PersonNode& body, const Cell& cell, Way facing) const {
    const Step ahead = step_of(facing);
    if (facing != Way::NONE) body.look_toward(yaw_toward(static_cast<float>(ahead.dx), static_cast<float>(ahead.dy)));
    PersonRow::fall(body);
    body.lie_down(true, _lie_lift(cell));
}

// In a liquid it lies on the surface, not where its feet were.
float Deaths::_lie_lift(const Cell& cell) const {
    const AreaGrid& grid = *_client.area.grid;
    if (!grid.in_bounds(cell) || !grid.is_liquid(cell) || _client.rafts->decks().contains({cell.x, cell.y})) return 0;
    return static_cast<float>(GroundTypes::ground_of(grid.ground_at(cell)).wade) * Units::CELL_3D;
}

glm::vec3 Deaths::_fallen_middle(const PersonNode& body, const Cell& cell) const {
    constexpr float BEHIND = 0.5f * Units::CELL_3D, ABOVE = 0.1f;
    const float yaw = body.turn().y;
    // It may still be on its way there, in a leap.
    const glm::vec3 middle = Units::cell_to_world(cell, 0) - BEHIND * glm::vec3(std::sin(yaw), 0, std::cos(yaw));
    return {middle.x, GroundMesh::surface_height(*_client.area.grid, cell) + ABOVE, middle.z};
}

// --- Living on ---

// The dead get up, and whoever was only put elsewhere walks there when it is near.
void Deaths::_handle_revived(const Value& payload) {
    OwnBody& me = _client.me;
    const EntityId& id = text_of(payload, "entityId");
    const bool is_me = !id.empty() && id == me.id;
    const Cell cell(int_of<int>(payload, "x"), int_of<int>(payload, "y"),
                    int_of<int>(payload, "layer", is_me ? me.cell.layer : 0));
    const int slot = int_of<int>(payload, "slot");
    const bool rises = flag_of(payload, "rise");
    _put(id, cell, slot, rises || (is_me && me.is_dead));
    if (!is_me) return;
    me.cell = cell;
    me.slot = slot;
    me.is_dead = false;
    _client.drop_predictions();
    _client.game.channel.on_intents_dropped();
    local_revived(rises);
    _client.log("CLIENT_EVENT type=revived x=%d y=%d rise=%s", cell.x, cell.y, rises);
}

void Deaths::_put(const EntityId& id, const Cell& cell, int slot, bool rises) const {
    if (Entity* const other = _client.entities->all.find(id)) {
        other->cell = cell;
        other->slot = slot;
        other->is_dead = false;
        _client.footing->deal_slots();
        slot = other->slot;
    }
    EntityNode* const node = _client.entities->node_of(id);
    if (!node) return;
    const float y = _client.footing->standing_y(cell);
    if (!rises && chebyshev(Units::cell_of(node->position()), cell) <= 1) return node->set_target_cell(cell, y, slot);
    node->snap_to_cell(cell, y, slot);
    if (auto* const body = dynamic_cast<PersonNode*>(node); body && rises) body->get_up();
}

void Deaths::arrive() {
    const bool was_dead = std::exchange(_client.me.is_dead, false);
    if (std::exchange(_client.me.wakes_at_home, false)) {
        if (PersonNode* const body = _client.body->node()) body->lie_down(true);
        _tasks.start(_wake());
        local_revived(true);
    } else if (was_dead) {
        _tasks.start(_brighten());
    }
}

// It gets up where the player can see it.
Task<> Deaths::_wake() {
    while (!_client.scene->shows_area()) co_await Wait::next_frame();
    if (PersonNode* const body = _client.me.is_dead ? nullptr : _client.body->node()) body->get_up();
}

// The screen is bright again, unless the player has died once more.
Task<> Deaths::_brighten() {
    co_await Wait::ms(BRIGHTEN_AFTER_MS);
    if (!_client.me.is_dead) local_revived(false);
}

// --- Being hurt ---

void Deaths::_feel(int hp, int hp_max) {
    if (!_hurt_fx) _hurt_fx = _client.scene->world().make<HurtFx>();
    if (!_hurt_fx->saw_health(hp, hp_max)) return;
    if (PersonNode* const body = _client.body->node()) body->flash();
    local_hurt(_hurt_fx->again());
}

// The next area begins with a first look at the health.
void Deaths::area_forgotten() {
    if (_hurt_fx) _hurt_fx->free_now();
}
