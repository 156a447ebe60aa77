#include "client/things/handling.h"

#include <cmath>
#include <utility>

#include "client/area/deaths.h"
#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/control/talk_targets.h"
#include "client/session/account_session.h"
#include "client/things/carrying.h"
#include "client/things/chests.h"
#include "client/things/own_land.h"
#include "client/things/resting.h"
#include "client/things/wings.h"
#include "client/units.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"

Handling::Handling(ClientMain& client) : _client(client) {
    TapTargets& taps = client.controls->taps;
    taps.set(TapTargets::THING, {.is_under = [this](const glm::vec2& at) { return _thing_at(at) != nullptr; },
                                 .take = [this](const glm::vec2& at) { return _take_tap(at); }});
    const auto dismiss = [this](bool) { dismiss_carryable(); };
    taps.missed.connect([this] { dismiss_carryable(); });
    client.footing->swimming_changed.connect(dismiss);
    client.wings->local_wing_changed.connect(dismiss);
    client.deaths->local_died.connect(dismiss);
}

// --- Which thing is meant ---

std::optional<float> Handling::tap_distance(const Cell& cell, const glm::vec2& point, double yaw) {
    constexpr float REACH = 0.85f;  // half a cell, and as much more as a finger needs
    const glm::vec2 at(cell.x, cell.y), seen = TalkTargets::seen_from(at, point, static_cast<float>(yaw)) - at;
    const int row = Numbers::to_whole<int>(Numbers::round_half_away(seen.y)).value_or(1);
    if (std::abs(seen.x) > REACH || row > 0 || row < -1) return std::nullopt;
    return std::abs(seen.x) + std::abs(seen.y);
}

LandView::Visit Handling::_visit() const { return {_client.session.account().id, _client.area.land_of}; }

bool Handling::_answers_tap(const Entity& thing) const {
    return thing.may_be_carried || thing.may_be_rescued || (!thing.is_afloat && !thing.kind->rest.empty()) ||
           LandView::removable(thing, _visit());
}

// Each is asked at the height where it is drawn. What stands on a rug is meant before the rug.
const Entity* Handling::_thing_at(const glm::vec2& at) const {
    if (_client.me.is_dead || _client.footing->swims || _client.wings->on_wing()) return nullptr;
    const Ray ray = _client.scene->camera().ray(at);
    const double yaw = _client.controls->view.drawn_yaw();
    const Entity* best = nullptr;
    float nearest = 0;
    for (const auto& [id, thing] : _client.entities->all) {
        if (!_answers_tap(thing)) continue;
        const float height = thing.node ? thing.node->position().y : _client.footing->standing_y(thing.cell);
        glm::vec3 point;
        if (!ray.meets_height(height, point)) continue;
        for (const Cell& cell : thing.cells()) {
            const auto away = tap_distance(cell, glm::vec2(point.x, point.z) / Units::CELL_3D, yaw);
            if (!away) continue;
            const bool alike = best && best->kind->flat == thing.kind->flat;
            if (best && !(alike ? *away < nearest : best->kind->flat)) continue;
            best = &thing;
            nearest = *away;
        }
    }
    return best;
}

// --- What may be done with it ---

bool Handling::_take_tap(const glm::vec2& at) {
    const Entity* const thing = _thing_at(at);
    if (!thing) return false;
    const EntityId& id = thing->look.id;
    const LandView::TapChoices choices =
        LandView::tap_choices(*thing, _visit(), std::string(_client.resting->offer_of(id, *thing)));
    if (choices.walk_on) {
        dismiss_carryable();
        _client.log("CLIENT_EVENT type=portal_walk_on entityId=%s", id);
        return _client.own_land->walk_onto_portal(thing->cell);
    }
    if (!choices.offers_any()) return false;

    _client.controls->approach.give_up();
    _chosen = id;
    _outline(thing->node.get());
    if (choices.remove && thing->node) _client.own_land->mark(*thing->node);
    _client.log("CLIENT_EVENT type=carryable_tapped entityId=%s rest=%s carry=%s go=%s remove=%s", id, choices.rest,
                choices.pick_up, choices.go_through, choices.remove);
    carryable_tapped({id, choices, thing->is_afloat, choices.remove ? LandView::remove_label(*thing) : ""});
    return true;
}

void Handling::_outline(EntityNode* node) {
    _client.own_land->unmark();
    _client.controls->outlined.put_on(node);
}

void Handling::dismiss_carryable() {
    if (std::exchange(_chosen, {}).empty()) return;
    _outline(nullptr);
    carryable_dismissed();
}

// Somebody else may have taken it.
void Handling::frame() {
    if (!_chosen.empty() && !_client.entities->all.contains(_chosen)) dismiss_carryable();
}

void Handling::choose_carry_action(const std::string& action) {
    const EntityId id = _chosen;
    dismiss_carryable();
    const Entity* const thing = _client.entities->all.find(id);
    if (!thing) return;
    if (action == "go_through") return void(_client.own_land->walk_onto_portal(thing->cell));
    if (action == "remove") return void(_client.own_land->request_land_remove(id));

    EntityNode* const node = thing->node.get();
    _client.controls->errand.begin([this, id] { return _nearest_cell(id); },
                                   [this, id, action](Errand::End how) {
                                       _outline(nullptr);
                                       if (how == Errand::End::THERE) _do(action, id);
                                       if (how == Errand::End::NO_WAY)
                                           _client.carrying->carry_resolved(false, action, "Can't get to it from here");
                                   });
    if (_client.controls->errand.is_live()) _outline(node);
}

std::optional<Cell> Handling::_nearest_cell(const EntityId& id) const {
    const Entity* const thing = _client.entities->all.find(id);
    if (!thing) return std::nullopt;
    Cell nearest = thing->cell;
    for (const Cell& cell : thing->cells())
        if (chebyshev(cell, _client.me.cell) < chebyshev(nearest, _client.me.cell)) nearest = cell;
    return nearest;
}

void Handling::_do(const std::string& action, const EntityId& thing) {
    _client.log("CLIENT_EVENT type=carry_action action=%s entityId=%s", action, thing);
    if (action == "open") return void(_client.chests->open_chest(thing));
    const bool rests = action == "sit" || action == "sleep";
    _client.game.send(rests ? "rest_intent" : "pick_up_intent", Value::object({{"entityId", thing}}));
}
