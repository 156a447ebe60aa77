#include "rules/rounds/mini_game.h"

#include <algorithm>
#include <array>
#include <cstddef>

#include "core/lists.h"
#include "core/text.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/free_cells.h"

MiniGame::Pace MiniGame::wave_for(const Value& waves, int spawned, const Pace& base) {
    const Value* latest = nullptr;
    for (const Value& wave : waves.items()) {
        const std::int64_t from = int_of(wave, "from");
        if (wave.is_object() && from <= spawned && (!latest || from > int_of(*latest, "from"))) latest = &wave;
    }
    if (!latest) return base;
    return {real_of(*latest, "everySec", base.every_sec), int_of<int>(*latest, "batch", base.batch),
            int_of<int>(*latest, "maxAlive", base.max_alive)};
}

bool MiniGame::spell_hint_due(const std::vector<std::string>& standing, std::string_view made_by_spell,
                              bool already_shown) {
    return !already_shown && !holds(standing, made_by_spell) &&
           std::any_of(standing.begin(), standing.end(),
                       [](const std::string& kind) { return !Kinds::row(kind).targets.empty(); });
}

std::vector<int> MiniGame::spill_kws(const Value& spills, Random& random) {
    std::vector<int> rolled;
    if (spills["roll"].is_array()) {
        for (const Value& part : spills["roll"].items())
            for (const int kw : spill_kws(part, random)) rolled.push_back(kw);
        return rolled;
    }
    const Value::Array& kws = spills["kws"].items();
    if (kws.empty()) return rolled;
    const std::int64_t least = std::max<std::int64_t>(0, int_of(spills, "min", 1));
    for (std::int64_t left = random.whole(least, int_of(spills, "max", least)); left > 0; --left)
        rolled.push_back(random.pick(kws).as_int<int>());
    return rolled;
}

std::vector<Cell> MiniGame::spill_cells(const AreaGrid& grid, const Cell& origin, Random& random, int ring) {
    std::vector<Cell> cells = FreeCells::ring_cells(origin, ring);
    std::erase_if(cells, [&](const Cell& cell) { return !grid.is_walkable(cell) || grid.is_portal(cell); });
    random.shuffle(cells);
    return cells;
}

bool MiniGame::loot_may_lie(const AreaGrid& grid, const Cell& cell) {
    return grid.is_walkable(cell) && !grid.is_portal(cell) && !grid.is_swim(cell) && !grid.is_lava(cell);
}

std::vector<Cell> MiniGame::boss_spill_cells(const AreaGrid& grid, const Cell& origin, int reach, std::size_t want,
                                             Random& random) {
    constexpr std::array WAYS_ON = {Way::NORTH, Way::EAST, Way::SOUTH, Way::WEST};
    std::vector<Cell> reached;
    if (want == 0 || !loot_may_lie(grid, origin)) return reached;
    CellSet seen{origin};
    reached.push_back(origin);
    for (std::size_t i = 0; i < reached.size() && i < want; ++i)
        for (const Way way : WAYS_ON) {
            const Cell from = reached[i], next = from + step_of(way);
            if (chebyshev(next, origin) > reach || !seen.insert(next).second) continue;
            if (loot_may_lie(grid, next) && grid.step_levels_meet(from, step_of(way))) reached.push_back(next);
        }
    reached.resize(std::min(reached.size(), want));
    random.shuffle(reached);
    return reached;
}

std::vector<MiniGame::Spilled> MiniGame::spill_plan(const std::vector<int>& kws, const std::vector<Cell>& cells) {
    std::vector<Spilled> plan;
    for (std::size_t i = 0; i < kws.size() && !cells.empty(); ++i) plan.push_back({kws[i], cells[i % cells.size()]});
    return plan;
}

std::vector<MiniGame::Standing> MiniGame::keep_clear(const std::vector<Standing>& standing) {
    std::vector<std::string> guarded;
    for (const Standing& thing : standing)
        if (const std::string& brood = Kinds::row(thing.kind).spawns; !brood.empty())
            if (const std::string& target = Kinds::row(brood).targets; !target.empty()) add_once(guarded, target);
    std::vector<Standing> kept;
    for (const Standing& thing : standing)
        if (!Kinds::row(thing.kind).spawns.empty() || holds(guarded, thing.kind)) kept.push_back(thing);
    return kept;
}

std::string MiniGame::too_close_to(const Cell& cell, const std::vector<Standing>& kept) {
    for (const Standing& thing : kept)
        for (const Cell& covered : PlacementRules::cells_of(thing.kind, thing.cell))
            if (chebyshev(covered, cell) <= 1) return thing.kind;
    return "";
}

std::string MiniGame::too_close_message(std::string_view kind) {
    return Text::format("Too close to the %s — leave room round it", Kinds::name_of(kind));
}

EntityId MiniGame::spawner_for(std::string_view kind, const Cell& cell,
                               const OrderedMap<EntityId, Standing>& standing) {
    for (const auto& [id, thing] : standing)
        if (Kinds::row(thing.kind).spawns == kind && chebyshev(thing.cell, cell) <= 1) return id;
    return {};
}
