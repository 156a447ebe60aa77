#include "server/things/growing.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "server/area_server.h"
#include "server/things/covered_cells.h"
#include "server/things/ground_items.h"
#include "server/things/shedding.h"

namespace {

std::int64_t in_sec(double seconds) { return Clock::now_ms() + Clock::ms_of(seconds); }

}  // namespace

std::int64_t Growing::next_ms(const Generates& generates, Random& random) {
    const double least = std::max(1.0, generates.min_interval_sec);
    return in_sec(random.real(least, std::max(least, generates.longest_interval_sec())));
}

void Growing::begin_anew() {
    _sprouts.clear();
    _volcanoes.clear();
    survey();
}

void Growing::survey() {
    _is_outdated = false;
    std::unordered_map<Cell, std::int64_t> due_ms;
    for (const Sprout& sprout : std::exchange(_sprouts, {})) due_ms[sprout.cell] = sprout.next_ms;
    for (const Volcano& volcano : std::exchange(_volcanoes, {})) due_ms[volcano.centre] = volcano.next_ms;
    const auto due = [&](const Cell& cell, std::int64_t first_ms) {
        const auto known = due_ms.find(cell);
        return known == due_ms.end() ? first_ms : known->second;
    };
    _patches.clear();
    _patch_at.clear();
    for (int layer = 0; layer < _area.grid.layers; ++layer) {
        for (const Generation::Group& group : Generation::patch_groups(_area.grid, layer)) {
            const Generates& generates = group.generates;
            const std::optional<Cell> first =
                generates.first_interval_sec > 0 ? Generation::centre_of(group.cells) : std::nullopt;
            for (const Cell& cell : group.cells) {
                const std::int64_t first_ms =
                    cell == first ? in_sec(generates.first_interval_sec) : next_ms(generates, _random);
                _patch_at[cell] = _patches.size();
                _sprouts.push_back({cell, _patches.size(), due(cell, first_ms)});
            }
            _patches.push_back({generates, 0});
        }
        for (Generation::Group& group : Generation::scatter_groups(_area.grid, layer)) {
            const Cell centre = Generation::centre_of(group.cells).value();
            const double first_sec = group.generates.first_interval_sec;
            const std::int64_t first_ms = in_sec(first_sec > 0 ? first_sec : _random.real(8, 20));
            _volcanoes.push_back({std::move(group), centre, due(centre, first_ms)});
        }
    }
    for (const auto& [cell, pile] : _area.ground_items->piles())
        for (const GroundItem& item : pile)
            if (item.of.empty()) count(cell, item.kw, 1);
    if (!_sprouts.empty() || !_volcanoes.empty())
        Log::line("[world %s] %d ground-generator cell(s), %d of them volcano group(s)", _area.settings.area_id,
                  _sprouts.size() + _volcanoes.size(), _volcanoes.size());
}

void Growing::count(const Cell& cell, int kw, int more) {
    const auto patch = _patch_at.find(cell);
    if (patch != _patch_at.end() && _patches[patch->second].generates.kw == kw) _patches[patch->second].lying += more;
}

void Growing::tick(std::int64_t elapsed_us) {
    if (!_cadence.beats(elapsed_us)) return;
    if (_is_outdated) survey();
    if (_area.ground_items->is_full()) return;
    const std::int64_t now_ms = Clock::now_ms();
    std::vector<Sprout*> due;
    for (Sprout& sprout : _sprouts) {
        if (now_ms < sprout.next_ms) continue;
        sprout.next_ms = next_ms(_patches[sprout.patch].generates, _random);
        due.push_back(&sprout);
    }
    _random.shuffle(due);  // or all that may lie about would lie in the north
    for (const Sprout* sprout : due) _grow(*sprout);
    for (Volcano& volcano : _volcanoes) {
        if (now_ms < volcano.next_ms) continue;
        volcano.next_ms = next_ms(volcano.group.generates, _random);
        _erupt(volcano);
    }
    _area.shedding->shed_due(now_ms);
}

void Growing::_grow(const Sprout& sprout) {
    const auto& [generates, lying] = _patches[sprout.patch];
    const int kw = Generation::pick_kw(generates, _random.real());
    const bool is_enough = generates.max_on_ground > 0 && lying >= generates.max_on_ground;
    const auto here = std::ranges::count(_area.ground_items->at(sprout.cell), "", &GroundItem::of);
    if (is_enough || here >= generates.max || !_area.grid.is_walkable(sprout.cell)) return;
    if (!_area.ground_items->may_appear(kw)) return;
    if (CoveredCells::big(_area, sprout.cell.layer).contains(sprout.cell)) return;  // nobody would find it
    _area.ground_items->lay(sprout.cell, kw, {});
}

void Growing::_erupt(const Volcano& volcano) {
    const Generates& generates = volcano.group.generates;
    const int kw = Generation::pick_kw(generates, _random.real());
    const auto cell = landing_cell(volcano.group.cells, generates, kw, _random);
    if (!cell) return;
    const Cell& centre = volcano.centre;
    _area.outbox.to_all("volcano_erupted", Value::object({{"x", centre.x}, {"y", centre.y}, {"layer", centre.layer}}));
    _area.ground_items->lay(*cell, kw, {.thrown_from = centre, .fell = false});
}

std::optional<Cell> Growing::landing_cell(const std::vector<Cell>& source, const Generates& generates, int kw,
                                          Random& random) const {
    if (!_area.ground_items->may_appear(kw)) return std::nullopt;
    const auto lying_at = [&](const Cell& cell) { return _area.ground_items->count_at(cell, kw); };
    if (generates.max_on_ground > 0 &&
        Generation::count_on_ground(_area.grid, source, generates.scatter, lying_at) >= generates.max_on_ground)
        return std::nullopt;
    std::vector<Cell> cells = Generation::landing_cells(_area.grid, source, generates.scatter, lying_at, generates.max);
    std::erase_if(cells, [covered = CoveredCells::big(_area, source.front().layer)](const Cell& cell) {
        return covered.contains(cell);
    });
    return cells.empty() ? std::nullopt : std::optional(random.pick(cells));
}
