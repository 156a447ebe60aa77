/*
 * Loads the table of watchers and works out where they stand, stroll and step around an arena.
 * WatcherTable::read fills the table, with skills read before the watchers that name them.
 * watch_cells lists the cells a watcher may use and stroll_goal picks from such a list, while
 * entry_for and way_out link the arena with the cells just outside it. Distances from the arena
 * come from cells_out, which the band and the stepping rule share.
 */
#include "rules/people/watcher_rules.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <utility>

#include "core/numbers.h"
#include "rules/creatures/npc_rules.h"
#include "rules/spells/spells.h"
#include "rules/wire/table_reader.h"

namespace {

WatcherTable::Place read_place(TableReader row) {
    WatcherTable::Place place;
    place.area = row.text("area");
    place.region = row.text("region");
    TableReader stand = row.block("stand");
    place.stand = {stand.count("x"), stand.count("y"), stand.count("w"), stand.count("h")};
    // The struct's own value goes in as the default, so it has to be set before this read.
    place.band_from = row.count("bandFrom", place.band_from);
    place.band_to = row.count("bandTo", place.band_to);
    return place;
}

// A missing key quietly keeps otherwise. A malformed pair keeps it too, but reports a fault as
// well. A valid one has a start of at least 0 and an end no smaller, so {3, 3} is accepted.
WatcherTable::Span read_span(TableReader& reader, std::string_view key, const WatcherTable::Span& otherwise) {
    if (!reader.has(key)) return otherwise;
    const Value::Array& pair = reader[key].items();
    const bool is_span = pair.size() == 2 && pair[0].as_real() >= 0 && pair[1].as_real() >= pair[0].as_real();
    if (!is_span) return reader.refuse("has a " + std::string(key) + " that is no span of seconds"), otherwise;
    return {pair[0].as_real(), pair[1].as_real()};
}

std::optional<std::array<int, 2>> read_cells(const Value& value) {
    const Value::Array& pair = value.items();
    if (pair.size() != 2) return std::nullopt;
    return std::array{pair[0].as_int<int>(), pair[1].as_int<int>()};
}

FighterRules::Skill read_skill(TableReader row) {
    FighterRules::Skill skill;
    skill.mistake = row.amount("mistake");
    skill.stumble = row.amount("stumble");
    skill.dodge = row.amount("dodge");
    skill.near_miss = row.amount("nearMiss");
    skill.wild_cast = row.amount("wildCast");
    skill.prefer = row.texts("prefer");
    for (const std::string& spell : skill.prefer) row.check_word("prefer", spell, Spells::has_spell(spell));
    skill.prefer_chance = row.amount("preferChance");
    skill.status_every_sec = row.amount("statusEverySec");
    // Stays unset without a pair of values, and the fighter then keeps between 1 cell and its
    // reach.
    skill.keep = read_cells(row["keep"]);
    skill.start_delay_ms = row.count("startDelayMs", 1000);
    skill.think_ms = row.count("thinkMs", 600);
    // Falls back to think_ms, which therefore has to be read first.
    skill.step_think_ms = row.count("stepThinkMs", static_cast<int>(skill.think_ms));
    return skill;
}

// The table's skills must be filled in already, as the skill name is checked against them. From
// the kit just the spell names are taken.
WatcherTable::Watcher read_watcher(TableReader& row, const WatcherTable& table) {
    WatcherTable::Watcher watcher;
    if (row["place"].is_object()) watcher.place = read_place(row.block("place"));
    for (const Value& part : row["bag"].items()) {
        TableReader pile = row.of(part);
        watcher.bag[pile.element("kw")] = pile.count("quantity");
    }
    for (const auto& [spell, casts] : row["kit"].entries()) {
        row.check_word("kit", spell, Spells::has_spell(spell));
        watcher.spells.push_back(spell);
    }
    watcher.skill = row.text("skill");
    row.check_word("skill", watcher.skill, table.skills.contains(watcher.skill));
    return watcher;
}

}  // namespace

WatcherTable WatcherTable::read(const Value& file, std::string& fault) {
    WatcherTable table;
    TableReader reader(fault, "the table", file);
    table.place = read_place(reader.of(reader["place"], "the place"));
    TableReader watch = reader.block("watch");
    table.looks = read_span(watch, "lookSec", table.looks);
    table.strolls = read_cells(watch["strollCells"]).value_or(table.strolls);
    table.steps_in = read_span(reader, "stepInSec", table.steps_in);
    // Must stay ahead of the watchers, or their skill names would be checked against an empty map.
    for (const auto& [name, row] : reader["skills"].entries())
        table.skills[name] = read_skill(reader.of(row, "the skill " + name));
    for (const Value& row : reader.rows("watchers", "key")) {
        const std::string& key = text_of(row, "key");
        TableReader watcher = reader.of(row, "the watcher " + key);
        watcher.leave({"key"});
        table.watchers.set(key, read_watcher(watcher, table));
    }
    return table;
}

// The table's own place answers for an empty slug, for its own area and for an area that no
// watcher claims. Otherwise the first watcher whose place has that area decides.
const WatcherTable::Place& WatcherRules::place_for_area(std::string_view slug) {
    if (!slug.empty() && slug != table().place.area)
        for (const auto& [key, watcher] : table().watchers)
            if (watcher.place && watcher.place->area == slug) return *watcher.place;
    return table().place;
}

// Counts cells to the arena's edge, diagonals as one, and gives 0 inside. With arena x 10 and
// width 10 the last column is 19, so a cell at x 22 level with the arena is 3 out. An arena
// without size counts as very far off, so nothing seems to be inside it.
int WatcherRules::cells_out(const Cell& cell, const CellRect& arena) {
    constexpr int NOWHERE_NEAR = 1 << 20;
    if (arena.width <= 0 || arena.height <= 0) return NOWHERE_NEAR;
    return std::max({arena.x - cell.x, cell.x - (arena.x + arena.width - 1), arena.y - cell.y,
                     cell.y - (arena.y + arena.height - 1), 0});
}

std::vector<Cell> WatcherRules::watch_cells(const AreaGrid& grid, const CellRect& arena,
                                            const WatcherTable::Place& place) {
    std::vector<Cell> cells;
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x) {
            const Cell cell{x, y};
            const int out = cells_out(cell, arena);
            // The stand rectangle and the band are alternatives: a cell in the stand counts
            // whatever its distance.
            const bool is_meant = place.stand.holds(cell) || (out >= place.band_from && out <= place.band_to);
            // Tested against an empty Occupancy, so the list depends on the ground and not on who
            // stands there now; stroll_goal checks for people when it picks.
            if (is_meant && !is_forbidden(cell, arena) && NpcRules::may_stand(grid, cell, Occupancy()))
                cells.push_back(cell);
        }
    return cells;
}

// The average position of the fighters, or the arena's middle without any, which also avoids
// dividing by zero.
Cell WatcherRules::focus(const CellRect& arena, const std::vector<Cell>& fighters) {
    if (fighters.empty()) return {arena.x + arena.width / 2, arena.y + arena.height / 2};
    double x = 0, y = 0;
    for (const Cell& cell : fighters) x += cell.x, y += cell.y;
    const auto count = static_cast<double>(fighters.size());
    return {static_cast<int>(Numbers::round_half_away(x / count)),
            static_cast<int>(Numbers::round_half_away(y / count))};
}

std::optional<Cell> WatcherRules::stroll_goal(const std::vector<Cell>& watch_cells, const Cell& at,
                                              const Occupancy& occupied, Random& random) {
    constexpr int TRIES = 16;
    const auto [near, far] = table().strolls;
    // The empty test comes before the pick, which needs a cell to choose from. Sixteen misses give
    // nothing, even if a fitting cell exists.
    for (int i = 0; i < TRIES && !watch_cells.empty(); ++i) {
        const Cell& cell = random.pick(watch_cells);
        const int away = chebyshev(cell, at);
        // The floor of 1 rules out the cell the watcher is on, even if the strolls begin at 0.
        if (away >= std::max(1, near) && away <= far && !occupied.anyone_at(cell)) return cell;
    }
    return std::nullopt;
}

Cell WatcherRules::approach_cell(const AreaGrid& grid, const Cell& goal, const Cell& looks_at, const CellRect& arena,
                                 const Occupancy& occupied) {
    // One cell past the goal as seen from looks_at. Coming from there, the last step onto the goal
    // heads towards looks_at, so the watcher ends up facing it.
    const Cell behind = goal - step_of(NpcRules::heading(goal, looks_at));
    return is_forbidden(behind, arena) || !NpcRules::may_stand(grid, behind, occupied) ? goal : behind;
}

Way WatcherRules::step_toward(const AreaGrid& grid, const Cell& at, const Cell& goal, const Occupancy& occupied,
                              const CellRect& arena, Ring ring) {
    // Cells at distance 1 form the ring right around the arena, open just to MAY_CROSS. The arena
    // itself, at distance 0, stays closed for both.
    const int nearest = ring == Ring::MAY_CROSS ? 1 : 2;
    return NpcRules::step_toward(grid, at, goal, occupied, {},
                                 [&](const Cell& cell) { return cells_out(cell, arena) >= nearest; });
}

// Pairs the arena cell nearest to at with the cell beside it to step in from. For an arena of 0 to
// 9 both ways and at (12,11), sand is (9,9) and the offset (3,2) leans to x, so the other cell is
// (10,9). The diagonal is cut to one axis because a diagonal from a corner cell would not lie
// straight beside it.
WatcherRules::Entry WatcherRules::entry_for(const CellRect& arena, const Cell& at) {
    const Cell sand{Numbers::hold_between(at.x, arena.x, arena.x + arena.width - 1),
                    Numbers::hold_between(at.y, arena.y, arena.y + arena.height - 1), at.layer};
    const Step way = at - sand;
    Step out = step_of(NpcRules::heading(sand, at));
    if (way.dx != 0 && std::abs(way.dx) >= std::abs(way.dy))
        out.dy = 0;
    else
        out.dx = 0;
    // With at inside the arena there is no outward direction, so the step (0,1) is used.
    return {sand, sand + (out == Step() ? Step{0, 1} : out)};
}

// Goes straight out over the nearest side, to the first cell past it. For an arena of 0 to 9 both
// ways and at (2,5) the distances are 2, 7, 5 and 4, giving (-1,5). On a tie the side listed first
// wins, as min_element returns the first smallest.
Cell WatcherRules::way_out(const CellRect& arena, const Cell& at) {
    const std::array sides = {
        std::pair(at.x - arena.x, Cell(arena.x - 1, at.y, at.layer)),
        std::pair(arena.x + arena.width - 1 - at.x, Cell(arena.x + arena.width, at.y, at.layer)),
        std::pair(at.y - arena.y, Cell(at.x, arena.y - 1, at.layer)),
        std::pair(arena.y + arena.height - 1 - at.y, Cell(at.x, arena.y + arena.height, at.layer)),
    };
    return std::min_element(sides.begin(), sides.end(), [](const auto& a, const auto& b) { return a.first < b.first; })
        ->second;
}
