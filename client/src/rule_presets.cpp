#include "client/rule_presets.h"

#include <string>

#include "core/files.h"
#include "core/json.h"
#include "rules/world/region_rules.h"

namespace {

// Flag → kind of area → whether it is on. Without the table every flag is off.
Value read_table() {
    Value flags = Value::object();
    const Value file = Json::read(GameFiles::read("ui/data/rules.json").value_or("")).value_or(Value());
    for (const Value& row : file["rules"].items())
        if (text_of(row, "kind") == "flag" && row["defaults"].is_object())
            flags.set(text_of(row, "key"), row["defaults"]);
    return flags;
}

}  // namespace

bool RulePresets::preset(std::string_view flag, std::string_view area_type) {
    static const Value table = read_table();
    return flag_of(table[flag], area_type);
}

bool RulePresets::flag_on(const Value& rules, std::string_view flag, std::string_view area_type) {
    if (RegionRules::has_rule(rules, flag)) return true;
    return !RegionRules::has_rule(rules, "no-" + std::string(flag)) && preset(flag, area_type);
}

bool RulePresets::players_can_hurt(const Value& rules, std::string_view area_type) {
    return flag_on(rules, "pvp", area_type) && flag_on(rules, "harm", area_type);
}
