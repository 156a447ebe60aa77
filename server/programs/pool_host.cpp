// Runs several areas in one process: the first from the arguments, the others as the director asks.
#include <unistd.h>

#include "core/log.h"
#include "server/pool_host.h"
#include "server/server_process.h"

int main(int argc, char** argv) {
    ServerProcess process(argc, argv);
    PoolHost pool;
    pool.ended.connect([&](int code) { process.end(code); });
    pool.rate_changed.connect([&](int hz) { process.set_rate(hz); });
    process.ticked.connect([&](std::int64_t us) { pool.tick(us); });
    process.stopped.connect([&] { pool.shut_down(); });
    Log::line("[pool] host pid=%d starting with its first Area %s", getpid(), process.settings.area_id);
    pool.start(process.settings);
    return process.run();
}
