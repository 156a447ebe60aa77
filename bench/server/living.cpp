// What a tick takes of the processor while 500 creatures of all kinds live among 64 players, who walk about with their
// pets.
#include <algorithm>
#include <array>
#include <cstdio>

#include "core/log.h"
#include "guests.h"
#include "rules/things/kinds.h"
#include "rules/wire/content.h"
#include "server/creatures/beginnings.h"
#include "server/creatures/belonging.h"
#include "server/creatures/creatures.h"
#include "server/creatures/kind_targets.h"

namespace {

constexpr int PLAYERS = 64, CREATURES = 500, TICKS = 2000;

struct Island : Guests {
    Island() : Guests({"--map=arena64"}) {
        area.grid = AreaGrid(64, 64);
        // A pond of 10 x 6 cells, x from 20 to 29 and y from 20 to 25. The inner loop sets x back
        // for each row.
        for (Cell pond{20, 20}; pond.y < 26; ++pond.y)
            for (pond.x = 20; pond.x < 30; ++pond.x) area.grid.set_ground(pond, 7);
        constexpr std::array DENS = {"hound-den", "pigeon-roost", "rams-rock", "spawn-point", "frogspawn"};
        area.add(ComplexItem::thing("tree", {50, 50}, "grove-tree"));
        // The first ten rounds also put up a den, two of each kind. Ten is a multiple of the five
        // kinds, so den i % 10 is of the kind that the creature comes from: wild-13 belongs to a
        // spawn-point, and so does den-3. A den stands before the first creature is let out of it.
        for (int i = 0; i < CREATURES; ++i) {
            const char* den = DENS[static_cast<std::size_t>(i) % DENS.size()];
            if (i < 10) area.add(ComplexItem::thing(Text::format("den-%d", i), spread(i * 7), den));
            ComplexItem& creature =
                area.add(ComplexItem::creature(Text::format("wild-%d", i), spread(i), Kinds::row(den).spawns));
            creature.hp = creature.hp_max = 1'000'000;
            area.beginnings->let_out(creature, *area.find(Text::format("den-%d", i % 10)));
        }
        KindTargets::keep(area);
        // As 5 divides 60, the players begin on twelve cells, five or six to each. The pet is put
        // on the next cell of the spread, not on its owner's.
        for (int i = 0; i < PLAYERS; ++i) {
            const std::string name = Text::format("player-%d", i);
            join(name);
            ComplexItem& body = *area.body_of(name);
            body.grid_position = spread(i * 5);
            body.hp = body.hp_max = 1'000'000;
            Belonging::give(area, area.add(ComplexItem::creature("pet-" + name, spread(i * 5 + 1), "ram")), name);
        }
    }
    static Cell spread(int i) { return {2 + i * 37 % 60, 2 + i * 53 % 60}; }

    // All turn to the next way after eight steps, and neighbours in the list go different ways.
    // players[i] is "player-i" because they joined in that order. seq begins at 1 and rises with
    // each step.
    void walk(int step) {
        for (std::size_t i = 0; i < players.size(); ++i)
            players[i]->send(Protocol::encode(
                "move_intent", "b",
                Value::object({{"entityId", Text::format("player-%d", i)},
                               {"direction", word_of(WAYS[(i + static_cast<std::size_t>(step) / 8) % WAYS.size()])},
                               {"seq", step + 1}})));
    }
};

}  // namespace

int main() {
    Content::load();
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    Island island;
    std::vector<std::int64_t> took_us;
    std::int64_t all_us = 0;
    for (int i = 0; i < TICKS; ++i) {
        // A step every five ticks, so a way is kept for 40 ticks, or two seconds of the area's
        // time. Sending comes before the tick and isn't counted.
        if (i % 5 == 0) island.walk(i / 5);
        took_us.push_back(island.tick());
        all_us += took_us.back();
    }
    std::ranges::sort(took_us);
    // The share of a core is the average over the 50'000 µs that a tick stands for: 2'000 µs would
    // be 4%.
    std::printf("a tick takes %.2f ms on average, %.2f ms at the 99th percentile (goal: 5 ms), %.1f%% of a core\n",
                static_cast<double>(all_us) / TICKS / 1000, static_cast<double>(took_us[TICKS * 99 / 100]) / 1000,
                static_cast<double>(all_us) / TICKS / 50'000 * 100);

    // Measured in a second run, in which only the creatures have their turn. Nobody walks and no
    // message is read meanwhile.
    std::int64_t creatures_us = 0;
    for (int i = 0; i < TICKS; ++i) {
        // area.tick isn't called here, so the count has to be moved on by hand, or all turns would
        // fall into the same tick.
        ++island.area.ticks;
        const std::int64_t start_us = processor_us();
        island.area.creatures->tick();
        creatures_us += processor_us() - start_us;
    }
    std::printf("of that the creatures' own turn: %.2f ms (goal: 1 ms)\n",
                static_cast<double>(creatures_us) / TICKS / 1000);
}
