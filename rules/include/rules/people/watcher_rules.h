// Watchers: wizards who stand around an arena, follow the fights with their eyes, and step in when somebody waits
// there.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/random.h"
#include "rules/people/fighter_rules.h"
#include "rules/wire/content_table.h"
#include "rules/world/area_grid.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"

struct WatcherTable {
    static constexpr std::string_view FILE = "ui/data/watchers.json";
    static constexpr bool MAY_LACK = true;
    static WatcherTable read(const Value& file, std::string& fault);

    // Where they stand: around one arena, and wherever else they like to gather.
    struct Place {
        std::string area, region;
        CellRect stand;
        int band_from = 2, band_to = 3;  // cells outside of the arena
    };
    struct Watcher {
        std::optional<Place> place;  // its own
        std::map<int, int> bag;      // elements, as it comes and after each death
        std::vector<std::string> spells;
        std::string skill;
    };
    struct Span {
        double low_sec, high_sec;
    };

    OrderedMap<std::string, Watcher> watchers;  // by key
    std::map<std::string, FighterRules::Skill> skills;
    Place place;
    Span looks{6, 16};                    // before a stroll
    std::array<int, 2> strolls = {2, 5};  // cells
    Span steps_in{10, 20};                // after somebody began to wait
};

namespace WatcherRules {

inline const WatcherTable& table() { return ContentTable<WatcherTable>::get(); }
const WatcherTable::Place& place_for_area(std::string_view slug);

// How far outside of the arena: 0 on its sand, 1 on the ring around it, and a long way from one that isn't there.
int cells_out(const Cell& cell, const CellRect& arena);
inline bool is_forbidden(const Cell& cell, const CellRect& arena) { return cells_out(cell, arena) <= 1; }
std::vector<Cell> watch_cells(const AreaGrid& grid, const CellRect& arena, const WatcherTable::Place& place);
Cell focus(const CellRect& arena, const std::vector<Cell>& fighters);  // where they look

std::optional<Cell> stroll_goal(const std::vector<Cell>& watch_cells, const Cell& at, const Occupancy& occupied,
                                Random& random);
// From where it comes to its goal, so that its last step leads towards what it looks at. The goal itself for none.
Cell approach_cell(const AreaGrid& grid, const Cell& goal, const Cell& looks_at, const CellRect& arena,
                   const Occupancy& occupied);
enum class Ring : bool { KEEPS_OFF, MAY_CROSS };
Way step_toward(const AreaGrid& grid, const Cell& at, const Cell& goal, const Occupancy& occupied,
                const CellRect& arena, Ring ring = Ring::KEEPS_OFF);

// Into the arena: the nearest cell of its sand, and the one on the ring from which it steps there.
struct Entry {
    Cell sand, ring;
};
Entry entry_for(const CellRect& arena, const Cell& at);
Cell way_out(const CellRect& arena, const Cell& at);  // onto the ring

}  // namespace WatcherRules
