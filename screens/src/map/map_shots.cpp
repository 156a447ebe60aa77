// The world map of the areas in the content files, as a realm would tell of them.
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "core/text.h"
#include "screens/manual/shot_sets.h"
#include "screens/map/world_map_screen.h"

namespace {

Value told_of(Value area) {
    const auto grid = ShotRigs::ground_grid_of(text_of(area, "slug"));
    if (!grid) ShotRun::end();
    std::string ground;
    Value holes = Value::array();
    for (int y = 0; y < grid->height; ++y)
        for (int x = 0; x < grid->width; ++x) {
            ground += static_cast<char>(grid->ground_at({x, y}));
            if (!grid->has_ground({x, y})) holes.push(Value::array({x, y}));
        }
    area.set("id", area["slug"]);
    area.set("access", "public");
    area.set("gridWidth", grid->width);
    area.set("gridHeight", grid->height);
    area.set("parentAreaId", area["parentAreaSlug"]);
    Value& rules = area.set("effectiveRules", area["rules"]);
    for (const Value& region : area["regions"].items())
        for (const Value& rule : region["rules"].items()) rules.push(rule);
    area.set("groundCells", Text::base64_encode(ground));
    area.set("holes", std::move(holes));
    return area;
}

}  // namespace

void take_world_map(ScreenShots& shots) {
    const auto world = ShotRigs::world_file();
    if (!world) ShotRun::end();
    Value areas = Value::array(), roads = Value::array();
    for (const Value& area : (*world)["areas"].items())
        if (area["mapX"].is_number()) areas.push(told_of(area));
    for (const Value& door : (*world)["portals"].items())
        roads.push(Value::object({{"id", Text::format("road-%d", roads.size())},
                                  {"fromAreaId", door["fromAreaSlug"]},
                                  {"toAreaId", door["toAreaSlug"]}}));
    const Value map =
        Value::object({{"server", Value::object({{"name", "Quillhaven"}})}, {"areas", areas}, {"portals", roads}});
    shots.screen("map-world", [&map](Panel& ground) { ground.make<WorldMapScreen>(Value::object()).show(map); });
}
