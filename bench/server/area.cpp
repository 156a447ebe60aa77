// What an area costs, in a process of its own and over real sockets: players who all come in at once, walk among 500
// creatures, cast as fast as they can, and one who says hello again and again. First with messages as they are, then
// with packed ones. On a busy machine the processor's time tells more than the clock.
//
//   bench_area [PLAYERS] [SECONDS] [ITEMS ON THE GROUND]
#include "area_process.h"

namespace {

void run(int count, int seconds, int items, bool packed) {
    PlayedArea area(count, packed, items);
    Players& players = *area.players;
    std::puts(packed ? "packed:" : "as it is:");
    area.measure("all come in at once", 1900, 3'600'000, [&] { players.say_hello(); });
    if (!packed) std::printf("  the last was in after %ld ms\n", static_cast<long>(players.in_after_ms));
    area.measure("they walk", seconds * 1000, 200, [&] { players.act(); });
    area.measure("they cast, and cast", seconds * 1000, 10, [&] { players.cast(10); });
    area.run_for(1000, 2000, [] {});
    players.waits_ms.clear();
    area.run_for(seconds * 1000, 10, [&] { players.cast(200); });
    std::ranges::sort(players.waits_ms);
    if (!players.waits_ms.empty())
        std::printf("  %zu spells were in the air after %ld ms in the middle, %ld at most\n", players.waits_ms.size(),
                    static_cast<long>(players.waits_ms[players.waits_ms.size() / 2]),
                    static_cast<long>(players.waits_ms.back()));
    area.measure("one says hello again", 3000, 55, [&] { players.say_hello_again(); });
}

}  // namespace

int main(int count, char** arguments) {
    return bench_or_area(count, arguments, [](auto&& number) {
        const int players = number(1, 64), seconds = number(2, 10), items = number(3, 1000);
        std::printf("%d players, 500 creatures, %d items on the ground\n", players, items);
        run(players, seconds, items, false);
        run(players, seconds, items, true);
    });
}
