#include "server/things/shedding.h"

#include <algorithm>

#include "core/clock.h"
#include "server/area_server.h"
#include "server/things/ground_items.h"

void Shedding::begin(const ComplexItem& thing, const Value& own) {
    if (thing.is_living()) return;
    for (Generation::Source& from : Generation::object_generators(thing.kind, thing.grid_position, own)) {
        const double first_sec = from.generates.first_interval_sec;
        const std::int64_t next_ms =
            first_sec > 0 ? Clock::now_ms() + static_cast<std::int64_t>(first_sec * 1000) : _next_ms(from.generates);
        _sources.push_back({thing.id, std::move(from), next_ms});
    }
}

std::int64_t Shedding::_next_ms(const Generates& generates) {
    const double wait_sec = _random.real(generates.min_interval_sec, generates.longest_interval_sec());
    return Clock::now_ms() + static_cast<std::int64_t>(wait_sec * 1000);
}

void Shedding::tick(std::int64_t elapsed_us) {
    if (!_cadence.beats(elapsed_us)) return;
    const std::int64_t now_ms = Clock::now_ms();
    for (Source& source : _sources) {
        if (now_ms < source.next_ms) continue;
        source.next_ms = _next_ms(source.from.generates);
        _shed(source.from);
    }
}

void Shedding::_shed(const Generation::Source& from) {
    const Generates& generates = from.generates;
    const int kw = Generation::pick_kw(generates, _random.real());
    if (!_area.ground_items->may_appear(kw)) return;
    const auto lying_at = [&](const Cell& cell) {
        return static_cast<int>(std::ranges::count(_area.ground_items->at(cell), kw, &GroundItem::kw));
    };
    const bool is_enough =
        generates.max_on_ground > 0 &&
        Generation::count_on_ground(_area.grid, from.cells, generates.scatter, lying_at) >= generates.max_on_ground;
    if (is_enough) return;
    const std::vector<Cell> cells =
        Generation::landing_cells(_area.grid, from.cells, generates.scatter, lying_at, generates.max);
    if (!cells.empty()) _area.ground_items->lay(_random.pick(cells), kw, {.thrown_from = {}, .fell = true});
}

// What designers placed goes on shedding, even when somebody has taken it away.
void Shedding::entity_gone(const ComplexItem& thing) {
    if (!thing.owner_account_id.empty())
        std::erase_if(_sources, [&](const Source& source) { return source.thing == thing.id; });
}
