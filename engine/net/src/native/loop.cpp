// Where all sockets of the process are at work.
#include "native/loop.h"

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/steady_timer.hpp>
#include <chrono>

#include "net/net.h"

namespace asio = boost::asio;
using std::chrono::steady_clock;

// Neither ends with the program: a look-up that hangs would hold up its exit.
asio::io_context& Net::loop() {
    static auto* const loop = new asio::io_context(1);
    static auto* const guard = new asio::executor_work_guard(loop->get_executor());
    (void)guard;
    return *loop;
}

asio::thread_pool& Net::helpers() {
    static auto* const helpers = new asio::thread_pool(4);
    return *helpers;
}

void Net::wait(std::int64_t us) {
    if (us <= 0) {
        // Bounded, since a fast sender never runs dry.
        const auto end = steady_clock::now() + std::chrono::milliseconds(2);
        while (loop().poll_one() > 0 && steady_clock::now() < end) {
        }
        return;
    }
    asio::steady_timer alarm(loop(), std::chrono::microseconds(us));
    alarm.async_wait([](boost::system::error_code) { loop().stop(); });
    loop().run();
    loop().restart();
}
