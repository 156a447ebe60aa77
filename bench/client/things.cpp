// What it costs in a frame that players can handle things, while they don't: with a chest in the arms, among 500 more.
#include <cstdio>

#include "client/client_main.h"
#include "client/session/account_session.h"
#include "client/things/carrying.h"
#include "client/things/chests.h"
#include "client/things/handling.h"
#include "client/things/knocking.h"
#include "core/deferred.h"
#include "core/log.h"

// The client is filled by hand: it is told a hello_ack message and handed the chest it carries,
// with no frame run before the clock starts. The timed loop then calls four frame methods and
// nothing else, so the figure is their sum and not that of a whole client frame.
int main() {
    constexpr int THINGS = 500, SIDE = 64, FRAMES = 100'000;
    Log::Catch quiet([](Log::Level, std::string_view) {});
    AccountSession session;
    ClientMain client(session);
    client.me.id = "me";
    Value placed = Value::array();
    // Rows of 64 on every second y: thing 130 stands at x 2, y 4, and the last, 499, at x 51, y
    // 14, well inside the 64 x 64 area.
    for (int i = 0; i < THINGS; ++i)
        placed.push(Value::object({{"entityId", "thing-" + std::to_string(i)},
                                   {"x", i % SIDE},
                                   {"y", i / SIDE * 2},
                                   {"layer", 0},
                                   {"kind", "chest"},
                                   {"carry", true}}));
    client.game.messages.tell(
        "hello_ack", Value::object({{"entityId", "me"},
                                    {"placed", placed},
                                    {"area", Value::object({{"areaId", "full"}, {"width", SIDE}, {"height", SIDE}})}}));
    Deferred::run();
    client.carrying->take_own(Value::object({{"carrying", "chest"}}));

    const std::int64_t start = Clock::now_us();
    for (int i = 0; i < FRAMES; ++i) {
        client.handling->frame();
        client.carrying->frame();
        client.chests->frame();
        client.knocking->frame();
    }
    // Microseconds by 1000 and by FRAMES: 50,000 us in all would be 0.00050 ms a frame, hence the
    // five decimals.
    std::printf("a frame among %d things: %.5f ms\n", THINGS,
                static_cast<double>(Clock::now_us() - start) / 1000 / FRAMES);
}
