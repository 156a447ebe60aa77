/*
 * Turns the regions of an area from data into structs and back, and finds the rules that hold at a
 * cell. parse works out harm, pvp and the cast keys once from the list of rules, so whoever
 * changes a region's rules later must renew these as well. Where regions overlap, the first in the
 * list wins.
 */
#include "rules/world/region_rules.h"

std::vector<Region> RegionRules::parse(const Value& raw) {
    std::vector<Region> regions;
    for (const Value& item : raw.items()) {
        const Value& rect = item["rect"];
        Region region;
        region.rect = {int_of<int>(rect, "x"), int_of<int>(rect, "y"), int_of<int>(rect, "w"), int_of<int>(rect, "h")};
        // Regions without a surface are dropped, so an index counts the kept ones: if the second
        // of three has width 0, the third gets index 1.
        if (region.rect.width <= 0 || region.rect.height <= 0) continue;
        region.id = text_of(item, "id");
        region.name = text_of(item, "name");
        region.type = text_of(item, "type");
        // An empty arena stays null, and to_wire then leaves the key out.
        if (item["arena"].is_object() && item["arena"].size() > 0) region.arena = item["arena"];
        region.rules = Value(item["rules"].items());
        region.harm = has_rule(region.rules, "harm");
        region.pvp = has_rule(region.rules, "pvp");
        region.cast = cast_keys(region.rules);
        regions.push_back(std::move(region));
    }
    return regions;
}

int RegionRules::index_at(const std::vector<Region>& regions, const Cell& cell) {
    for (std::size_t i = 0; i < regions.size(); ++i)
        if (regions[i].rect.holds(cell)) return static_cast<int>(i);
    return -1;
}

// The rules of a region replace those of the area and aren't added to them, so a region with an
// empty list has no rules at all. The reference lives only as long as the argument it comes from.
const Value& RegionRules::rules_at(const std::vector<Region>& regions, const Value& area_rules, const Cell& cell) {
    const int index = index_at(regions, cell);
    return index < 0 ? area_rules : regions[static_cast<std::size_t>(index)].rules;
}

bool RegionRules::has_rule(const Value& rules, std::string_view rule) {
    for (const Value& item : rules.items())
        if (item.is_text() && item.as_text() == rule) return true;
    return false;
}

std::vector<std::string> RegionRules::cast_keys(const Value& rules) {
    constexpr std::string_view CAST = "cast:";
    std::vector<std::string> keys;
    // "cast:fire" gives the key "fire"; rules without the prefix are passed over.
    for (const Value& rule : rules.items())
        if (rule.as_text().starts_with(CAST)) keys.push_back(rule.as_text().substr(CAST.size()));
    return keys;
}

// Uses the keys that parse reads. harm, pvp and cast aren't sent, as they follow from the rules.
Value RegionRules::to_wire(const std::vector<Region>& regions) {
    Value list = Value::array();
    for (const Region& region : regions) {
        const CellRect& rect = region.rect;
        Value row = Value::object(
            {{"id", region.id},
             {"name", region.name},
             {"type", region.type},
             {"rect", Value::object({{"x", rect.x}, {"y", rect.y}, {"w", rect.width}, {"h", rect.height}})},
             {"rules", region.rules}});
        if (!region.arena.is_null()) row.set("arena", region.arena);
        list.push(std::move(row));
    }
    return list;
}
