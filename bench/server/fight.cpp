// What a tick takes of the processor while 64 players and 500 creatures fight among 50 towers, and the one in which a
// hollow of 300 things starts anew.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "core/json.h"
#include "core/log.h"
#include "guests.h"
#include "rules/wire/content.h"
#include "server/bodies/kills.h"

namespace {

double ms(std::int64_t us) { return static_cast<double>(us) / 1000; }

void measure_fight() {
    constexpr int PLAYERS = 64, CREATURES = 500, TOWERS = 50, TICKS = 2000;
    constexpr const char* KINDS[] = {"fire-hound", "stone-golem", "glombi", "earth-dragon", "mud-monster"};
    Guests guests({"--map=arena64"});
    AreaServer& area = guests.area;
    // The new grid must be in place before anything is added. The cells that spread gives lie in 2
    // to 61 both ways, so they fit on 64 x 64.
    area.grid = AreaGrid(64, 64);
    area.config.harm = area.config.pvp = true;
    // Scatters without chance, so that one run is like the next. 1 gives {39, 55}: 37 and 53 are
    // below 60, and 2 is added. The pair comes round again after 60, so foe-60 is put where foe-0
    // is.
    const auto spread = [](int i) { return Cell{2 + i * 37 % 60, 2 + i * 53 % 60}; };
    const auto strong = [](ComplexItem& body) { body.hp = body.hp_max = 1'000'000; };
    // 11 shares no factor with 60, so the fifty towers get fifty different cells.
    for (int i = 0; i < TOWERS; ++i)
        strong(area.add(ComplexItem::thing(Text::format("tower-%d", i), spread(i * 11), "lightning-tower")));
    strong(area.add(ComplexItem::thing("tree", {30, 30}, "grove-tree")));
    for (int i = 0; i < CREATURES; ++i)
        strong(area.add(ComplexItem::creature(Text::format("foe-%d", i), spread(i), KINDS[i % 5])));
    // A join runs ticks until the body is there, so the fight is already going on while later
    // players come. Those ticks are not among the measured ones.
    for (int i = 0; i < PLAYERS; ++i) {
        const std::string name = Text::format("player-%d", i);
        guests.join(name);
        area.body_of(name)->grid_position = spread(i * 7);
        strong(*area.body_of(name));
    }
    std::vector<std::int64_t> took_us;
    for (int i = 0; i < TICKS; ++i) took_us.push_back(guests.tick());
    // Once sorted, a place in the list is a percentile: 2000 * 99 / 100 is 1980, with 19 ticks
    // after it.
    std::ranges::sort(took_us);
    std::printf("a tick of the fight takes %.2f ms in the middle, %.2f ms at the 99th percentile (goal: 5 ms)\n",
                ms(took_us[TICKS / 2]), ms(took_us[TICKS * 99 / 100]));
}

void measure_new_round() {
    constexpr int THINGS = 300, ROUNDS = 3;
    Value placements =
        Value::array({Value::object({{"kind", "object"}, {"objectKind", "spawn-point"}, {"x", 2}, {"y", 2}}),
                      Value::object({{"kind", "object"}, {"objectKind", "grove-tree"}, {"x", 30}, {"y", 61}})});
    // Rows of 28, two cells apart, and four cells from row to row. The last, 299, comes to x = 4 +
    // 19 * 2 = 42 and y = 4 + 10 * 4 = 44, well away from the grove-tree at y = 61.
    for (int i = 0; i < THINGS; ++i)
        placements.push(Value::object(
            {{"kind", "object"}, {"objectKind", "large-tree"}, {"x", 4 + i % 28 * 2}, {"y", 4 + i / 28 * 4}}));
    const std::string path = std::filesystem::temp_directory_path() / "bench-hollow.json";
    // The stream is a temporary and closes at the end of this statement, so the file is whole
    // before Guests reads it in its constructor.
    std::ofstream(path) << Json::write(Value::object(
        {{"area",
          Value::object({{"areaType", "mini_game"}, {"rules", Value::array({"harm"})}, {"width", 64}, {"height", 64}})},
         {"placements", placements}}));
    Guests guests({"--hydrate-path=" + path});
    std::filesystem::remove(path);
    guests.join("ada");

    std::vector<std::int64_t> took_us;
    while (took_us.size() < ROUNDS) {
        // Counted before the kill, as this is the number that tells when the hollow is complete
        // again.
        const std::size_t things = guests.area.entities.size();
        for (auto& [id, thing] : guests.area.entities)
            if (thing.kind == "grove-tree") Kills::kill(guests.area, thing, "blow");
        while (guests.area.entities.size() < things) {
            Net::wait(50'000);
            // A time is taken back if things are still missing after the tick. So one time stays
            // for a round, that of the tick which brought the number back, and not those of the
            // wait before it.
            took_us.push_back(guests.tick());
            if (guests.area.entities.size() < things) took_us.pop_back();
        }
    }
    std::printf("a hollow of %d things starts anew in a tick of %.2f ms at most (goal: 10 ms)\n", THINGS,
                ms(*std::ranges::max_element(took_us)));
}

}  // namespace

int main() {
    Content::load();
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    measure_fight();
    measure_new_round();
}
