#include "server/area_config.h"

#include "core/lists.h"
#include "rules/world/region_rules.h"

AreaConfig AreaConfig::read(const Value& area) {
    AreaConfig config;
    if (!area.is_object()) return config;
    config.told = area;
    const auto x = area["entryX"].whole(), y = area["entryY"].whole();
    if (x && y) config.entry = {int_of<int>(area, "entryX", -1), int_of<int>(area, "entryY", -1), 0};
    config.mini_game = text_of(area, "areaType") == "mini_game";
    config.home_of = text_of(area, "homeOf");
    config.land_of = text_of(area, "landOf");
    config.tag = flag_of(area, "tag", true);

    const Value& rules = area["rules"];
    if (!rules.is_array()) return config;
    config.jump = RegionRules::has_rule(rules, "jump");
    config.rise_here = RegionRules::has_rule(rules, "rise-here");
    config.harm = RegionRules::has_rule(rules, "harm");
    config.pvp = RegionRules::has_rule(rules, "pvp");
    config.cast = RegionRules::cast_keys(rules);
    return config;
}

bool AreaConfig::may_cast(std::string_view cast_key) const { return cast ? holds(*cast, cast_key) : !cast_key.empty(); }
