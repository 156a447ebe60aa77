// What one tick takes of the processor when a spell changes 21 cells: planned, carried out, settled and told to 64
// players on real sockets, on 64 x 64 cells with 500 things.
#include <algorithm>
#include <cstdio>
#include <vector>

#include "core/log.h"
#include "guests.h"
#include "rules/wire/content.h"
#include "server/ground/live_ground.h"

namespace {

constexpr int SIDE = 64, PLAYERS = 64, THINGS = 500, ROUNDS = 200;
constexpr Cell MIDDLE{32, 32};

// Spreads i over 56 columns, and over the rows in proportion to how many there are. 10 of 64 gives
// x = 5 + 590 % 56 = 35 and y = 5 + 560 / 64 = 13. Both stay within 5 to 60 as long as i is below
// of.
Cell spread(int i, int of) { return {5 + i * 59 % 56, 5 + i * 56 / of}; }

struct Crowd : Guests {
    Crowd() : Guests({"--map=arena64"}) {
        area.grid = AreaGrid(SIDE, SIDE);
        area.grid.set_portal({0, 30}, {});
        // Copied once the grid is finished and before any spell, so that it holds the ground as it
        // was without changes.
        area.authored_ground = area.grid.ground;
        // Kind and stem go together by i % 4, so a chest is a "carry-" and a boulder a "made-".
        constexpr const char* KINDS[] = {"large-tree", "chest", "boulder", "fern-clump"};
        constexpr const char* STEMS[] = {"obj-", "carry-", "made-", "obj-"};
        for (int i = 0; i < THINGS; ++i)
            area.add(ComplexItem::thing(STEMS[i % 4] + std::to_string(i), spread(i, THINGS), KINDS[i % 4]));
        for (int i = 0; i < PLAYERS; ++i) join("player-" + std::to_string(i));
    }

    // How long it takes to raise a mountain and to lay grass again, the slower of the two.
    void measure(const char* what, const std::vector<Cell>& stands) {
        std::vector<std::int64_t> took_us;
        std::size_t moved = 0;
        for (int round = 0; round < ROUNDS; ++round) {
            // A change can move bodies aside, so all are put back before each round. Otherwise
            // later rounds would find the middle emptier than the first.
            for (int i = 0; i < PLAYERS; ++i)
                area.body_of("player-" + std::to_string(i))->grid_position = stands[static_cast<std::size_t>(i)];
            // Called before the clock starts, so what it costs is left out of the time.
            area.occupied_cells();
            GroundEditRules::Want want{MIDDLE, {}, {}};
            want.ground.side = 5;
            std::int64_t slowest_us = 0;
            // 2 comes last, so the next round begins on grass again and 52 is a real change each
            // time.
            for (const int ground : {52, 2}) {
                want.ground.to = ground;
                const std::int64_t start_us = processor_us();
                const auto planned = GroundEditRules::plan(area.live_ground->place_on(0), want);
                const auto done = area.live_ground->change(planned);
                // Covers the plan and the change. The tick below comes after the clock was read;
                // it lets the players take in what they were told, and its time is dropped.
                slowest_us = std::max(slowest_us, processor_us() - start_us);
                moved += done.moves.size();
                tick();
            }
            took_us.push_back(slowest_us);
        }
        std::ranges::sort(took_us);
        // moved is the sum over both changes of all rounds, divided in whole numbers: 500 moves in
        // 200 rounds are shown as 2.
        std::printf("%-44s %6.3f ms in the middle, %6.3f ms at most; %zu moved aside (goal: 2 ms)\n", what,
                    static_cast<double>(took_us[ROUNDS / 2]) / 1e3, static_cast<double>(took_us.back()) / 1e3,
                    moved / ROUNDS);
    }
};

}  // namespace

int main() {
    Content::load();
    const Log::Catch quiet([](Log::Level, std::string_view) {});
    Crowd crowd;
    std::vector<Cell> apart, together;
    for (int i = 0; i < PLAYERS; ++i) {
        apart.push_back(spread(i, PLAYERS));
        // An 8 x 8 block from {28, 28} to {35, 35}, one player to a cell, with the cell that the
        // spell is aimed at inside it.
        together.push_back(MIDDLE + Step{i % 8 - 4, i / 8 - 4});
    }
    crowd.measure("players all over the place", apart);
    crowd.measure("players shoulder to shoulder around it", together);
}
