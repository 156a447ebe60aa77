#include "client/rule_presets.h"

#include <string>

#include "core/text.h"
#include "rules/wire/content_table.h"
#include "rules/wire/table_reader.h"
#include "rules/world/region_rules.h"

namespace {

// Without the table every flag is off.
struct PresetTable {
    static constexpr std::string_view FILE = "ui/data/rules.json";
    static constexpr bool MAY_LACK = true;
    static PresetTable read(const Value& file, std::string& fault) {
        PresetTable table;
        for (const Value& part : file["rules"].items()) {
            const std::string& key = text_of(part, "key");
            TableReader row(fault, Text::format("the rule %s", key), part);
            row.leave({"key", "name", "of"});
            const Value& defaults =
                row.block("defaults").leave({"shared", "home", "land", "mini_game", "battle_arena"});
            if (row.word("kind", std::array{"flag", "list"}) == "flag") table.flags.set(key, defaults);
        }
        return table;
    }

    Value flags = Value::object();  // by kind of area
};

const PresetTable& table() { return ContentTable<PresetTable>::get(); }

}  // namespace

void RulePresets::load() { table(); }

bool RulePresets::preset(std::string_view flag, std::string_view area_type) {
    return flag_of(table().flags[flag], area_type);
}

bool RulePresets::flag_on(const Value& rules, std::string_view flag, std::string_view area_type) {
    if (RegionRules::has_rule(rules, flag)) return true;
    return !RegionRules::has_rule(rules, "no-" + std::string(flag)) && preset(flag, area_type);
}

bool RulePresets::players_can_hurt(const Value& rules, std::string_view area_type) {
    return flag_on(rules, "pvp", area_type) && flag_on(rules, "harm", area_type);
}
