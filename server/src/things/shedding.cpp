#include "server/things/shedding.h"

#include <algorithm>

#include "core/clock.h"
#include "server/area_server.h"
#include "server/things/ground_items.h"
#include "server/things/growing.h"

void Shedding::begin(const ComplexItem& thing, const Value& own) {
    if (thing.is_living()) return;
    for (Generation::Source& from : Generation::object_generators(thing.kind, thing.grid_position, own)) {
        const std::int64_t next_ms = _first_ms(from.generates);
        _things.push_back({thing.id, std::move(from), next_ms});
    }
}

// Players' creatures shed nothing.
void Shedding::follow(const ComplexItem& creature) {
    if (!creature.account_id.empty() || !creature.owner_account_id.empty() || _trails.contains(creature.id)) return;
    if (const auto generates = Generation::creature_shed_block(creature.kind))
        _trails.set(creature.id, {*generates, _first_ms(*generates)});
}

std::int64_t Shedding::_first_ms(const Generates& generates) {
    const double first_sec = generates.first_interval_sec;
    return first_sec > 0 ? Clock::now_ms() + Clock::ms_of(first_sec) : Growing::next_ms(generates, _random);
}

void Shedding::shed_due(std::int64_t now_ms) {
    for (Source& source : _things) {
        if (now_ms < source.next_ms) continue;
        source.next_ms = Growing::next_ms(source.from.generates, _random);
        _shed(source.from);
    }
    for (auto& [id, trail] : _trails) {
        if (now_ms < trail.next_ms) continue;
        trail.next_ms = Growing::next_ms(trail.generates, _random);
        const int kw = Generation::pick_kw(trail.generates, _random.real()), most = trail.generates.max_on_ground;
        if (most <= 0 || _area.ground_items->count_of(kw) < most) shed_from(*_area.find(id), kw, trail.generates.max);
    }
}

void Shedding::_shed(const Generation::Source& from) {
    const Generates& generates = from.generates;
    const int kw = Generation::pick_kw(generates, _random.real());
    if (const auto cell = _area.growing->landing_cell(from.cells, generates, kw, _random))
        _area.ground_items->lay(*cell, kw, {.thrown_from = {}, .fell = true});
}

Shedding::Shed Shedding::shed_from(const ComplexItem& creature, int kw, int most) {
    const Cell& cell = creature.grid_position;
    if (!creature.is_alive() || !_area.ground_items->may_appear(kw)) return Shed::SPENT;
    const bool lies_enough = _area.ground_items->count_at(cell, kw) >= std::max(1, most);
    if (!Generation::may_shed_under(_area.grid, cell) || lies_enough) return Shed::WAITS;
    _area.ground_items->lay(cell, kw, {.thrown_from = {}, .fell = true});
    return Shed::FELL;
}

// What designers placed goes on shedding, even when somebody has taken it away.
void Shedding::entity_gone(const ComplexItem& thing) {
    if (!thing.owner_account_id.empty())
        std::erase_if(_things, [&](const Source& source) { return source.thing == thing.id; });
}
