#include "client/area/footing.h"

#include <algorithm>
#include <utility>

#include "client/area/entities.h"
#include "client/area/local_body.h"
#include "client/area/rafts.h"
#include "client/bodies/body_numbers.h"
#include "client/bodies/person_node.h"
#include "client/client_main.h"
#include "client/ground/ground_heights.h"
#include "client/units.h"
#include "core/lists.h"
#include "rules/bodies/mud_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/ground_types.h"

namespace {

constexpr float FLOAT_LIFT = 0.015f;    // of a kind that rides on shallow water
constexpr float MOST_UNDER = 2.0f / 3;  // of the height of whoever is in the mud: the rest is always seen

bool floats_on_shallows(const AreaGrid& grid, const Cell& cell) {
    const int kw = grid.ground_at(cell);
    return grid.in_bounds(cell) && GroundTypes::is_liquid(kw) && !GroundTypes::is_swim(kw) &&
           GroundTypes::lower_of(kw) == Trigram::WATER;
}

}  // namespace

Footing::Footing(ClientMain& client) : _client(client) {
    client.rafts->gone_under.connect([this](const std::vector<Cell>& cells) {
        const auto drop = [&](Tread& tread, const Cell& cell) { tread.is_dropped |= holds(cells, cell); };
        drop(_client.body->tread, _client.body->record.grid_position);
        for (auto& [id, entity] : _client.entities->all) drop(entity.tread, entity.cell);
    });
}

float Footing::standing_y(const Cell& cell) const {
    const AreaGrid& grid = *_client.area.grid;
    if (const auto sinking = _client.rafts->sinking_deck_at(cell)) return *sinking;
    if (_client.rafts->decks().contains({cell.x, cell.y}))
        return SwimLook::deck_top(GroundMesh::surface_height(grid, cell));
    return GroundMesh::standing_height(grid, cell);
}

glm::vec3 Footing::place_of(const Cell& cell) const { return Units::cell_to_world(cell, standing_y(cell)); }

float Footing::height_for(const EntityNode& node, const KindRow& kind, const Cell& cell, bool is_aloft) const {
    const AreaGrid& grid = *_client.area.grid;
    if ((kind.flies || is_aloft) && !grid.has_ground(cell)) return node.position().y;
    const float surface = GroundMesh::surface_height(grid, cell);
    if (is_aloft) return surface;  // where its shadow falls
    if (kind.floats && floats_on_shallows(grid, cell)) return surface + FLOAT_LIFT;
    const float standing = standing_y(cell);
    if (!GroundTypes::is_mud(grid.ground_at(cell))) return standing;
    return std::max(standing, surface - MOST_UNDER * (node.body_top() - node.aloft()));
}

void Footing::deal_slots() {
    Occupancy taken;
    for (auto& [id, entity] : _client.entities->all) {
        if (entity.is_away || entity.is_afloat || entity.kind->flat) continue;
        entity.slot = taken.take(entity.cell, entity.slot, entity.kind->big);
        if (!entity.kind->big) continue;
        for (const Cell& cell : entity.cells())
            if (cell != entity.cell) taken.take_whole(cell);
    }
    _taken = std::move(taken);
}

void Footing::step(Tread& tread, EntityNode& node, const KindRow& kind, const Cell& cell) {
    const AreaGrid& grid = *_client.area.grid;
    const int rafts = _client.rafts->version(), kw = grid.ground_at(cell);
    if (tread.cell == cell && tread.rafts == rafts && tread.kw == kw) return;
    const Tread before = tread;
    _judge_swimming(tread, node, cell);
    if (tread.cell != cell) {
        tread.foot = tread.cell ? -tread.foot : 1;
        _step_mud(tread, node, kind, cell);
    } else if (tread.kw != kw) {
        _stand_in_mud(tread, node, kw);
    }
    if (auto* const person = dynamic_cast<PersonNode*>(&node))
        person->set_burning(grid.is_lava(cell) && !tread.is_aloft);
    tread.cell = cell;
    tread.kw = kw;
    tread.rafts = rafts;
    tread.wet = WaterSteps::wet_at(grid, cell, _client.rafts->decks());
    const bool is_news = before.cell != cell || before.kw != kw || before.swims != tread.swims;
    if (is_news && before.cell && !tread.is_aloft && node.offers<Swims>()) stepped({node, kind, before, tread});
}

void Footing::_judge_swimming(Tread& tread, EntityNode& node, const Cell& cell) {
    auto* const body = node.offers<Swims>();
    if (!body) return;
    if (auto* const person = dynamic_cast<PersonNode*>(&node); person && !person->swim_ring) {
        person->swim_ring = [this](const glm::vec3& at) { swim_ring(at); };
        person->ground_at = [this](const Cell& at) { return GroundMesh::surface_height(*_client.area.grid, at); };
    }
    const AreaGrid& grid = *_client.area.grid;
    const bool now = !tread.is_aloft && grid.in_bounds(cell) &&
                     SwimRules::swims_at(grid, {cell.x, cell.y}, _client.rafts->decks()) &&
                     !_client.rafts->sinking_deck_at(cell);
    const bool was_dropped = std::exchange(tread.is_dropped, false);
    if (tread.cell && now == tread.swims) return;
    tread.swims = now;
    const Ground& ground = GroundTypes::ground_of(grid.ground_at(cell));
    body->set_swimming(now, SwimLook::surface_above_feet(ground.wade, ground.sink),
                       !tread.cell   ? SwimLook::AT_ONCE
                       : was_dropped ? SwimLook::DROPPED
                                     : SwimLook::GO_IN);
    if (&tread != &_client.body->tread || swims == now) return;
    swims = now;
    _client.log("CLIENT_EVENT type=swimming on=%s", now);
    swimming_changed(now);
}

void Footing::_step_mud(Tread& tread, EntityNode& node, const KindRow& kind, const Cell& cell) {
    auto* const person = dynamic_cast<PersonNode*>(&node);
    if ((!kind.muddy && !person) || tread.is_aloft) return;
    const double carried = tread.mud;
    tread.mud = kind.muddy ? 1 : MudRules::after_step(carried, _client.area.grid->ground_at(cell));
    if (!kind.muddy) person->set_mud(static_cast<float>(tread.mud));

    if (!tread.cell || _client.area.grid->is_liquid(*tread.cell)) return;
    MudPrint print{place_of(*tread.cell)};
    print.in_seconds = std::min(glm::distance(node.position(), print.at) / Bodies::MOVE_SPEED, 0.5f);
    if (kind.muddy) return left_print(print);  // made of it: mere dots
    if (carried <= 0) return;
    print.toward = place_of(cell) - print.at;
    print.mud = carried;
    print.foot = tread.foot;
    left_print(print);
}

// The ground has changed under it: that dirties or washes, but wears nothing off.
void Footing::_stand_in_mud(Tread& tread, EntityNode& node, int kw) {
    auto* const person = dynamic_cast<PersonNode*>(&node);
    if (!person || !(MudRules::is_muddy(kw) || MudRules::is_washing(kw))) return;
    tread.mud = MudRules::after_step(tread.mud, kw);
    person->set_mud(static_cast<float>(tread.mud));
}
