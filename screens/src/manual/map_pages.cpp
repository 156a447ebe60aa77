// The world map: of three areas, of sixty, and while nobody answers.
#include <cmath>

#include "client/session/device_choices.h"
#include "client/sky/sky_painted.h"
#include "core/random.h"
#include "core/text.h"
#include "screens/manual/page.h"
#include "screens/map/world_map_screen.h"

namespace {

// An island with a ragged shore.
Value island(int number, const glm::ivec2& at, int side) {
    Random chance(static_cast<std::uint64_t>(number) + 1);
    std::string ground;
    Value holes = Value::array();
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const float away = glm::distance(glm::vec2(x, y), glm::vec2(static_cast<float>(side - 1) / 2));
            const bool is_hole = away > static_cast<float>(side) * (0.46f + 0.08f * static_cast<float>(chance.real()));
            if (is_hole) holes.push(Value::array({x, y}));
            ground += static_cast<char>(is_hole ? 0 : away < 3 ? 19 : 2 + 3 * (number % 5));
        }
    return Value::object({{"gridWidth", side},
                          {"gridHeight", side},
                          {"mapX", at.x},
                          {"mapY", at.y},
                          {"access", "public"},
                          {"groundCells", Text::base64_encode(ground)},
                          {"holes", std::move(holes)}});
}

Value area(const std::string& id, const std::string& name, const std::string& type, Value row) {
    row.set("id", id);
    row.set("name", name);
    row.set("areaType", type);
    return row;
}

Value map_of(Value::Array areas, const std::string& server) {
    Value roads = Value::array();
    for (std::size_t i = 1; i < areas.size(); ++i)
        roads.push(Value::object({{"id", Text::format("road-%d", i)},
                                  {"fromAreaId", areas[i]["id"]},
                                  {"toAreaId", areas[i < 6    ? 0
                                                     : i < 20 ? i - 5
                                                              : i - 8]["id"]},
                                  {"bidirectional", i % 5 != 0},
                                  {"criteria", i % 7 == 3 ? Value::array({"key"}) : Value::array()}}));
    return Value::object({{"server", Value::object({{"name", server}})},
                          {"areas", std::move(areas)},
                          {"portals", std::move(roads)},
                          {"yourHouse", Value::object({{"areaId", "village"}, {"x", 12}, {"y", 30}})}});
}

// The sky is there from the first frame on.
void hold_sky() {
    static Node nobody;
    static std::shared_ptr<Texture> held;
    SkyPainted::request(nobody, SkyPref::look(), [](std::shared_ptr<Texture> sky) { held = std::move(sky); });
}

Value standing_in_the_village() {
    hold_sky();
    return Value::object({{"slug", "village"}, {"cell", Value::array({24, 20})}, {"width", 48}, {"height", 48}});
}

void map_page(Panel& ground, const std::string& player) {
    Value land = area("land-1", "Land of " + player, "land", island(3, {120, 60}, 24));
    land.set("ownerLabel", "yours");
    Value ring = area("ring", "The Sand Ring", "battle_arena", island(2, {-130, 10}, 26));
    ring.set("effectiveRules", Value::array({"pvp", "harm"}));
    ground.make<WorldMapScreen>(standing_in_the_village())
        .show(map_of({area("village", "The Village of Tev", "shared", island(0, {0, 0}, 48)), ring, land},
                     "Moonlit Bay"));
}

void map_sixty_page(Panel& ground, const std::string& player) {
    ground.make<WorldMapScreen>(standing_in_the_village()).show(many_areas(player));
}

void map_silent_page(Panel& ground, const std::string&) { ground.make<WorldMapScreen>(Value::object()).show({}); }

}  // namespace

Value many_areas(const std::string& player) {
    constexpr const char* NAMES[] = {"Cinder Hollow",  "Bazaar",          "The Old Grove", "Frog Parliament",
                                     "The Storm Peak", "Lantern Terrace", "Mudford",       "The Sand Ring"};
    constexpr const char* TYPES[] = {"shared", "mini_game", "shared", "battle_arena", "shared", "home"};
    Value::Array areas = {area("village", "The Village of Tev", "shared", island(0, {0, 0}, 48))};
    for (int i = 1; i < 60; ++i) {
        const double turn = 2.4 * i, away = 60 * std::sqrt(static_cast<double>(i));
        const glm::ivec2 at(static_cast<int>(1.6 * away * std::cos(turn)), static_cast<int>(away * std::sin(turn)));
        Value row = area(Text::format("area-%d", i), i == 7 ? "Land of " + player : NAMES[i % 8], TYPES[i % 6],
                         island(i, at, 20 + i % 4 * 8));
        if (i % 9 == 4) row.set("effectiveRules", Value::array({"pvp", "harm"}));
        if (i % 11 == 5) row.set("fogged", true), row.erase("groundCells"), row.erase("holes");
        if (i == 7) row.set("areaType", "land"), row.set("ownerLabel", "yours");
        areas.push_back(std::move(row));
    }
    return map_of(std::move(areas), "Moonlit Bay");
}

std::vector<ScreenPage> map_pages() {
    return {{"map", map_page}, {"map_sixty", map_sixty_page}, {"map_silent", map_silent_page}};
}
