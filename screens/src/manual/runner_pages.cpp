// The run for times without a realm.
#include "page_realm.h"
#include "screens/manual/page.h"
#include "screens/runner/offline_runner.h"

namespace {

OfflineRunner& open_runner(Panel& ground, const std::string& player, const std::string& chosen_realm = {}) {
    PageRealm& realm = ground.make<PageRealm>();
    if (!chosen_realm.empty()) realm.session.director.url = chosen_realm;
    realm.session.adopt(PageRealm::player(player));
    OfflineRunner& runner = ground.make<OfflineRunner>(&realm.session);
    runner.paused = !Manual::is_played_with();
    return runner;
}

void run(OfflineRunner& runner, double seconds) {
    constexpr double STEP = 1.0 / 60;
    if (runner.sim.state != RunnerSim::RUNNING) runner.sim.tap();
    for (; seconds > 0; seconds -= STEP) {
        runner.advance(STEP);
        if (runner.sim.is_on_ground() && RunnerSim::policy_jumps(runner.sim.nearest_group())) runner.sim.tap();
    }
}

void runner_page(Panel& ground, const std::string& player) {
    open_runner(ground, player, "wss://manual.quillhaven.example/director/");
}

void runner_day_page(Panel& ground, const std::string& player) { run(open_runner(ground, player), 40); }

void runner_night_page(Panel& ground, const std::string& player) {
    OfflineRunner& runner = open_runner(ground, player);
    run(runner, 20);
    while (!runner.sim.night) run(runner, 0.1);
    run(runner, Manual::is_upright(ground) ? 0.9 : 3);
}

void runner_over_page(Panel& ground, const std::string& player) {
    OfflineRunner& runner = open_runner(ground, player);
    run(runner, 30);
    while (runner.sim.state == RunnerSim::RUNNING) runner.advance(1.0 / 60);
    runner.set_realm_back(true);
}

void runner_full_page(Panel& ground, const std::string& player) {
    OfflineRunner& runner = open_runner(ground, player);
    runner.set_full(true);
    runner.set_place_open(true);
}

}  // namespace

std::vector<ScreenPage> runner_pages() {
    return {{"runner", runner_page},
            {"runner_day", runner_day_page},
            {"runner_night", runner_night_page},
            {"runner_over", runner_over_page},
            {"runner_full", runner_full_page}};
}
