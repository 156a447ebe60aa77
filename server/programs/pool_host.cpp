// Runs several areas in one process: the first from the arguments, the others as the director asks.
#include <unistd.h>

#include <cmath>

#include "core/log.h"
#include "core/main_loop.h"
#include "core/memory.h"
#include "net/net.h"
#include "rules/wire/content.h"
#include "server/pool_host.h"

int main(int argc, char** argv) {
    keep_freed_memory();
    Content::load();
    MainLoop loop;
    loop.set_rate(AreaServer::AWAKE_HZ);
    loop.set_idle(Net::wait);

    PoolHost pool;
    pool.ended.connect([&](int code) { loop.quit(code); });
    pool.rate_changed.connect([&](int hz) { loop.set_rate(hz); });
    loop.ticked.connect([&](double seconds) { pool.tick(std::llround(seconds * 1e6)); });
    const AreaSettings first = AreaSettings::read(settings_of_process(argc, argv));
    Log::line("[pool] host pid=%d starting with its first Area %s", getpid(), first.area_id);
    pool.start(first);
    return loop.run();
}
