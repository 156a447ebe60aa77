// Regions: rectangles of an area where other rules hold.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/world/cell.h"

struct Region {
    std::string id, name;
    std::string type;  // "arena" for the arenas
    CellRect rect;     // on every layer
    Value arena;       // its block, null for a region that is none
    Value rules;       // take the place of the area's
    bool harm = false;
    bool pvp = false;
    std::vector<std::string> cast;  // what may be cast
};

namespace RegionRules {

std::vector<Region> parse(const Value& raw);                         // leaves out what has no rectangle
int index_at(const std::vector<Region>& regions, const Cell& cell);  // the first that holds it, else -1
const Value& rules_at(const std::vector<Region>& regions, const Value& area_rules, const Cell& cell);
bool has_rule(const Value& rules, std::string_view rule);
std::vector<std::string> cast_keys(const Value& rules);
Value to_wire(const std::vector<Region>& regions);

}  // namespace RegionRules
