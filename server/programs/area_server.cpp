// Runs one area in a process of its own.
#include <cmath>

#include "core/main_loop.h"
#include "core/memory.h"
#include "net/net.h"
#include "rules/wire/content.h"
#include "server/area_server.h"

int main(int argc, char** argv) {
    keep_freed_memory();
    Content::load();
    MainLoop loop;
    loop.set_rate(AreaServer::AWAKE_HZ);
    loop.set_idle(Net::wait);

    AreaServer area;
    area.finished.connect([&](int code) { loop.quit(code); });
    area.freeze_changed.connect(
        [&] { loop.set_rate(area.is_frozen() ? AreaServer::FROZEN_HZ : AreaServer::AWAKE_HZ); });
    loop.ticked.connect([&](double seconds) { area.tick(std::llround(seconds * 1e6)); });
    area.configure(AreaSettings::read(settings_of_process(argc, argv)));
    return loop.run();
}
