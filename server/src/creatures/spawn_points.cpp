#include "server/creatures/spawn_points.h"

#include <algorithm>

#include "core/clock.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"
#include "rules/world/free_cells.h"
#include "server/area_server.h"
#include "server/bodies/kills.h"
#include "server/creatures/belonging.h"

void SpawnPoints::hydrate(const Value& saved) {
    for (const auto& [creature, point] : saved["broodOf"].entries())
        if (_area.find(creature) && _area.find(point.as_text())) _point_of.set(creature, point.as_text());
}

void SpawnPoints::save(Value& state) const {
    if (_point_of.empty()) return;
    Value& links = state.set("broodOf", Value::object());
    for (const auto& [creature, point] : _point_of) links.set(creature, point);
}

void SpawnPoints::tick(std::int64_t elapsed_us) {
    if (!_cadence.beats(elapsed_us)) return;
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, point] : _area.entities) {
        const KindRow& kind = Kinds::row(point.kind);
        if (kind.spawns.empty() || !LandRules::is_owner(_area.config.land_of, point.owner_account_id)) continue;
        const auto after = [&](double seconds) { return now_ms + Clock::ms_of(seconds); };
        const std::int64_t* next_ms = _next_ms.find(id);
        if (!next_ms) {
            _next_ms.set(id, after(kind.first_sec > 0 ? kind.first_sec : kind.every_sec));
        } else if (now_ms >= *next_ms) {
            _next_ms.set(id, after(std::max(0.25, kind.every_sec)));
            _let_out(point);
        }
    }
}

void SpawnPoints::_let_out(const ComplexItem& point) {
    const KindRow& kind = Kinds::row(point.kind);
    int alive = 0;
    for (const auto& [creature, its_point] : _point_of)
        alive += its_point == point.id && _area.find(creature)->is_alive();
    if (alive >= kind.max_alive) return;
    const auto cell = FreeCells::free_cell_near(_area.grid, point.grid_position, _area.occupied_cells());
    if (!cell) return;
    ComplexItem& creature = _area.add(ComplexItem::creature(_area.free_id(kind.spawns), *cell, kind.spawns));
    _point_of.set(creature.id, point.id);
    Belonging::give(_area, creature, point.owner_account_id);
}

void SpawnPoints::entity_gone(const ComplexItem& thing) {
    for (const auto& [creature, point] : _point_of)
        if (point == thing.id) Kills::kill(_area, *_area.find(creature), "removed");
}
