// Runs one area in a process of its own.
#include "server/area_server.h"
#include "server/realm/snapshots.h"
#include "server/server_process.h"

int main(int argc, char** argv) {
    ServerProcess process(argc, argv);
    AreaServer area;
    area.finished.connect([&](int code) { process.end(code); });
    area.freeze_changed.connect(
        [&] { process.set_rate(area.is_frozen() ? AreaServer::FROZEN_HZ : AreaServer::AWAKE_HZ); });
    process.ticked.connect([&](std::int64_t us) { area.tick(us); });
    process.stopped.connect([&] { area.snapshots->shut_down(); });
    area.configure(process.settings);
    return process.run();
}
