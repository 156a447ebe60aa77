#include "server/things/held_creatures.h"

#include <utility>

#include "core/log.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/creatures/swimmers.h"
#include "server/spells/body_statuses.h"
#include "server/things/carry_result.h"
#include "server/things/floats.h"

const ComplexItem* HeldCreatures::held_by(const AccountId& account) const {
    const Held* held = _held.find(account);
    return held ? &held->creature : nullptr;
}

void HeldCreatures::pick_up(const ComplexItem& body, const ComplexItem& creature) {
    const Held held{creature, _area.doing(creature.id).statuses};
    _area.remove(creature.id);
    _held.set(body.account_id, held);
    Log::line("[world %s] %s picked up %s", _area.settings.area_id, body.account_id, held.creature.id);
    CarryResult::tell(_area, body.id, "pick_up", held.creature.kind);
}

void HeldCreatures::put_down(const ComplexItem& body) {
    const std::string kind = held_by(body.account_id)->kind;
    Cell cell = body.grid_position + step_of(_area.doing(body.id).facing);
    if (!_area.grid.is_walkable(cell) || _area.grid.is_portal(cell)) cell = body.grid_position;
    if (!_set_down(body, cell)) return CarryResult::tell(_area, body.id, "burn", kind);
    CarryResult::tell(_area, body.id, "put_down", kind, spot(cell));
}

void HeldCreatures::let_go(const ComplexItem& body, const Cell& cell) {
    if (held_by(body.account_id)) _set_down(body, cell);
}

void HeldCreatures::let_swim(const ComplexItem& body) {
    const ComplexItem* creature = held_by(body.account_id);
    if (!creature || !_area.floats->swims(body)) return;
    const std::string kind = creature->kind;
    _set_down(body, body.grid_position);
    CarryResult::tell(_area, body.id, "put_down", kind, spot(body.grid_position));
}

bool HeldCreatures::_set_down(const ComplexItem& body, const Cell& cell) {
    Held held = *_held.find(body.account_id);
    _held.erase(body.account_id);
    const std::string &area_id = _area.settings.area_id, &id = held.creature.id;
    if (_area.grid.is_lava(cell)) {
        Log::line("[world %s] %s put %s into the lava", area_id, body.account_id, id);
        Value burned = spot_on_layer(cell);
        burned.set("kind", held.creature.kind);
        burned.set("from", body.id);
        _area.outbox.to_all("burned", burned);
        return false;
    }
    held.creature.grid_position = cell;
    held.creature.cell_slot = 0;
    ComplexItem& creature = _area.add(std::move(held.creature));
    _area.statuses->take_back(creature, std::move(held.statuses));
    _area.swimmers->begin(creature);
    Log::line("[world %s] %s put %s down at %d,%d%s", area_id, body.account_id, creature.id, cell.x, cell.y,
              _area.swimmers->is_stranded(creature) ? "" : ", in the water");
    return true;
}

void HeldCreatures::dry_out(std::int64_t now_ms) {
    for (const auto& [account, held] : _held) {
        const Status* stranded = held.statuses.find(Statuses::STRANDED);
        if (stranded && now_ms < stranded->ends_ms) continue;
        const ComplexItem creature = held.creature;
        _held.erase(account);
        Log::line("[world %s] %s died out of the water in %s's arms", _area.settings.area_id, creature.id, account);
        const ComplexItem* body = _area.body_of(account);
        if (!body) continue;
        const std::string name = Text::lower(Kinds::name_of(creature.kind));
        CarryResult::tell(_area, body->id, "died", creature.kind,
                          Value::object({{"message", Text::format("The %s died out of the water", name)}}));
    }
}

void HeldCreatures::save_all(JsonWriter& entities) const {
    for (const auto& [account, held] : _held) {
        const ComplexItem* body = _area.body_of(account);
        if (!body) continue;
        ComplexItem lying = held.creature;
        lying.grid_position = body->grid_position;
        entities.value(lying.to_dict());
    }
}
