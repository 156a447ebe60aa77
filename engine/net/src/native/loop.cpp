// Where all sockets of the process are at work.
#include "native/loop.h"

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/steady_timer.hpp>
#include <chrono>
#include <utility>
#include <vector>

#include "net/net.h"

namespace asio = boost::asio;
using std::chrono::steady_clock;

// Neither ends with the program: a look-up that hangs would hold up its exit.
asio::io_context& Net::loop() {
    static auto* const loop = new asio::io_context(1);
    static auto* const guard = new auto(asio::make_work_guard(*loop));
    (void)guard;
    return *loop;
}

asio::thread_pool& Net::helpers() {
    static auto* const helpers = new asio::thread_pool(4);
    return *helpers;
}

// Bounded, since a fast sender never runs dry.
void Net::turn() {
    const auto end = steady_clock::now() + std::chrono::milliseconds(2);
    while (loop().poll_one() > 0 && steady_clock::now() < end) {
    }
}

static std::vector<std::function<void()>>& due() {
    static std::vector<std::function<void()>> due;
    return due;
}

void Net::before_waiting(std::function<void()> work) { due().push_back(std::move(work)); }

void Net::wait(std::int64_t us) {
    for (const auto& work : std::exchange(due(), {})) work();
    if (us <= 0) return turn();
    asio::steady_timer alarm(loop(), std::chrono::microseconds(us));
    alarm.async_wait([](boost::system::error_code) { loop().stop(); });
    loop().run();
    loop().restart();
}
