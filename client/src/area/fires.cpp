#include "client/area/fires.h"

#include <memory>
#include <utility>

#include "client/area/entities.h"
#include "client/area/ground_items.h"
#include "client/area/world_scene.h"
#include "client/bodies/thing_node.h"
#include "client/client_main.h"
#include "client/effects/burn_effect.h"
#include "client/effects/flames.h"
#include "client/ground/ground_heights.h"
#include "client/models/models.h"
#include "client/models/stand_in.h"
#include "client/units.h"
#include "rules/things/kinds.h"
#include "told_cell.h"

namespace {

constexpr glm::vec3 SPARKS_ABOVE{0, 0.1f, 0};

Node3D& burn_at(Node& view, const glm::vec3& place, std::unique_ptr<Node3D> model, bool flames, float scale) {
    auto burning = std::make_unique<BurnEffect>(std::move(model), flames, scale);
    burning->set_position(place);
    return view.add(std::move(burning));
}

}  // namespace

Fires::Fires(ClientMain& client) : _client(client) {
    const auto hear = [&client](const char* type, auto show) {
        client.game.messages.on(type, [&client, show](const Value& payload) {
            if (client.scene->view()) show(payload);
        });
    };
    hear("burned", [this](const Value& payload) { _burn_thing(payload); });
    hear("loot_burned", [this](const Value& payload) { _burn_loot(payload); });
    hear("volcano_erupted", [this](const Value& payload) { _erupt(payload); });
}

void Fires::burst(const glm::vec3& at) const {
    AreaView* const view = _client.scene->view();
    if (view) view->add(death_burst()).set_position(at);
}

// As it stood there, or out of somebody's arms.
void Fires::_burn_thing(const Value& payload) const {
    AreaView& view = *_client.scene->view();
    const std::string& kind = text_of(payload, "kind");
    const bool flames = text_of(payload, "how") != "apart";
    if (auto stood = _client.entities->take_remains(text_of(payload, "from")))
        burn_at(view, stood->place, std::move(stood->model), flames, 1).set_yaw(stood->yaw);
    else
        burn_at(view, _ground_at(cell_of(payload)), Models::make(Kinds::row(kind).model, StandIn::colour_of(kind)),
                flames, 1);
}

// What was spilled flies there first.
void Fires::_burn_loot(const Value& payload) const {
    AreaView& view = *_client.scene->view();
    const int kw = int_of<int>(payload, "kw");
    const Cell cell = cell_of(payload);
    const Cell source(int_of<int>(payload["from"], "x", cell.x), int_of<int>(payload["from"], "y", cell.y), cell.layer);
    const glm::vec3 place = _ground_at(cell);
    const auto burn = [&view, kw, place] {
        burn_at(view, place, Models::of_element(kw), true, BurnEffect::LOOT_SCALE);
    };
    auto model = Models::of_element(kw);
    if (source == cell || !model) return burn();
    Node3D& thrown = view.make<Node3D>("thrown");
    thrown.add(std::move(model));
    GroundItems::fly(thrown, view.thrown_from(source), [place] { return place; })
        .to(Drive::scale(thrown), glm::vec3(BurnEffect::LOOT_SCALE), GroundItems::ARC_SECONDS, Curve::QUAD_IN)
        .at_end([&thrown, burn] {
            thrown.free_later();
            burn();
        });
}

void Fires::_erupt(const Value& payload) const {
    AreaView& view = *_client.scene->view();
    view.add(eruption_sparks()).set_position(view.thrown_from(cell_of(payload)) + SPARKS_ABOVE);
}

glm::vec3 Fires::_ground_at(const Cell& cell) const {
    return Units::cell_to_world(cell, GroundMesh::surface_height(*_client.area.grid, cell));
}
