// What one tick takes of the processor when a spell changes 21 cells: planned, carried out, settled and told to 64
// players on real sockets, on 64 x 64 cells with 500 things.
#include <time.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "net/socket_client.h"
#include "net/socket_server.h"
#include "rules/wire/content.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"
#include "server/ground/live_ground.h"

namespace {

constexpr int SIDE = 64, PLAYERS = 64, THINGS = 500, ROUNDS = 200;
constexpr Cell MIDDLE{32, 32};

std::int64_t processor_us() {
    timespec used;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return std::int64_t{used.tv_sec} * 1'000'000 + used.tv_nsec / 1000;
}

Cell spread(int i, int of) { return {5 + i * 59 % 56, 5 + i * 56 / of}; }

struct Crowd {
    Crowd() {
        Arguments arguments({"--area-id=bench", "--game-port=" + std::to_string(port), "--map=arena64"});
        area.configure(AreaSettings::read(arguments));
        area.grid = AreaGrid(SIDE, SIDE);
        area.grid.set_portal({0, 30}, {});
        area.authored_ground = area.grid.ground;
        constexpr const char* KINDS[] = {"large-tree", "chest", "boulder", "fern-clump"};
        constexpr const char* STEMS[] = {"obj-", "carry-", "made-", "obj-"};
        for (int i = 0; i < THINGS; ++i)
            area.add(ComplexItem::thing(STEMS[i % 4] + std::to_string(i), spread(i, THINGS), KINDS[i % 4]));
        for (int i = 0; i < PLAYERS; ++i) _join("player-" + std::to_string(i));
    }

    void tick() {
        for (const auto& player : players) {
            player->poll();
            while (player->next()) {
            }
        }
        area.tick(50'000);
    }

    // How long it takes to raise a mountain and to lay grass again, the slower of the two.
    void measure(const char* what, const std::vector<Cell>& stands) {
        std::vector<std::int64_t> took_us;
        std::size_t moved = 0;
        for (int round = 0; round < ROUNDS; ++round) {
            for (int i = 0; i < PLAYERS; ++i)
                area.body_of("player-" + std::to_string(i))->grid_position = stands[static_cast<std::size_t>(i)];
            area.occupied_cells();
            GroundEditRules::Want want{MIDDLE, {}, {}};
            want.ground.side = 5;
            std::int64_t slowest_us = 0;
            for (const int ground : {52, 2}) {
                want.ground.to = ground;
                const std::int64_t start_us = processor_us();
                const auto planned = GroundEditRules::plan(area.live_ground->place_on(0), want);
                const auto done = area.live_ground->change(planned);
                slowest_us = std::max(slowest_us, processor_us() - start_us);
                moved += done.moves.size();
                tick();
            }
            took_us.push_back(slowest_us);
        }
        std::ranges::sort(took_us);
        std::printf("%-44s %6.3f ms in the middle, %6.3f ms at most; %zu moved aside (goal: 2 ms)\n", what,
                    static_cast<double>(took_us[ROUNDS / 2]) / 1e3, static_cast<double>(took_us.back()) / 1e3,
                    moved / ROUNDS);
    }

    const int port = SocketServer::free_port();
    AreaServer area;
    std::vector<std::unique_ptr<SocketClient>> players;

private:
    void _join(const std::string& name) {
        area.from_director.tell("register_join_grant", Value::object({{"grant", name},
                                                                      {"accountId", name},
                                                                      {"entityId", name},
                                                                      {"displayName", name},
                                                                      {"expiresAtMs", Clock::wall_ms() + 60'000}}));
        SocketClient& player = *players.emplace_back(std::make_unique<SocketClient>());
        player.connect("ws://127.0.0.1:" + std::to_string(port));
        while (player.state() != SocketClient::OPEN) tick();
        player.send(Protocol::encode("hello", "b", Value::object({{"joinGrant", name}, {"placed", true}})));
        while (!area.body_of(name)) tick();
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
        together.push_back(MIDDLE + Step{i % 8 - 4, i / 8 - 4});
    }
    crowd.measure("players all over the place", apart);
    crowd.measure("players shoulder to shoulder around it", together);
}
