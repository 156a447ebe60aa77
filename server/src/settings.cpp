#include "server/settings.h"

#include <algorithm>
#include <cstdlib>

#include "core/numbers.h"
#include "core/text.h"
#include "rules/world/area_grid.h"

namespace {

// What is no number counts as not said.
template <class T>
void read_whole(const Arguments& arguments, std::string_view key, T& into) {
    const std::string* text = arguments.find(key);
    if (!text) return;
    if (const auto number = Text::to_real(*text)) into = Numbers::to_whole<T>(*number).value_or(into);
}

void read_real(const Arguments& arguments, std::string_view key, double& into) {
    if (const std::string* text = arguments.find(key)) into = Text::to_real(*text).value_or(into);
}

void read_real(const Arguments& arguments, std::string_view key, std::optional<double>& into) {
    if (const std::string* text = arguments.find(key)) into = Text::to_real(*text);
}

// "3,4;5,6"
std::vector<Cell> cells_of(const std::string& list) {
    std::vector<Cell> cells;
    for (const std::string& chunk : Text::split(list, ";")) {
        const std::vector<std::string> pair = Text::split(chunk, ",");
        if (pair.size() != 2) continue;
        const auto x = Text::to_int(pair[0]), y = Text::to_int(pair[1]);
        if (x && y && std::max(std::abs(*x), std::abs(*y)) <= AreaGrid::MAX_SIDE)
            cells.push_back({static_cast<int>(*x), static_cast<int>(*y), 0});
    }
    return cells;
}

// "10,20"
std::optional<std::pair<double, double>> span_of(const std::string& pair) {
    const std::vector<std::string> ends = Text::split(pair, ",");
    if (ends.size() != 2) return std::nullopt;
    const auto low = Text::to_real(ends[0]), high = Text::to_real(ends[1]);
    if (!low || !high || *low < 0) return std::nullopt;
    return std::pair(*low, *high);
}

}  // namespace

AreaSettings AreaSettings::read(const Arguments& arguments) {
    AreaSettings s;
    s.area_id = arguments.get("area-id");
    read_whole(arguments, "game-port", s.game_port);
    s.control_url = arguments.get("control-url");
    s.spawn_token = arguments.get("spawn-token");
    s.hydrate_path = arguments.get("hydrate-path");
    read_whole(arguments, "max-peers", s.max_peers);
    s.only_local_pages = arguments.get("only-local-pages") == "1";
    read_whole(arguments, "snapshot-interval-ms", s.snapshot_interval_ms);
    read_real(arguments, "away-fade-sec", s.away_fade_sec);
    read_real(arguments, "away-gone-sec", s.away_gone_sec);
    read_real(arguments, "arena-intro-sec", s.arena_intro_sec);
    read_real(arguments, "arena-over-sec", s.arena_over_sec);
    read_real(arguments, "arena-forfeit-sec", s.arena_forfeit_sec);
    s.watcher_step_in_sec = span_of(arguments.get("watcher-step-in-sec"));
    read_whole(arguments, "ground-item-cap", s.ground_item_cap);
    read_whole(arguments, "interest-radius", s.interest_radius);
    read_whole(arguments, "creature-interval-ticks", s.creature_interval_ticks);
    read_whole(arguments, "pathfind-budget-usec", s.pathfind_budget_us);
    read_whole(arguments, "load-test-ticks", s.load_test_ticks);
    read_whole(arguments, "tick-stats-sec", s.tick_stats_sec);
    s.freeze_when_empty = s.load_test_ticks <= 0 && arguments.get("freeze-when-empty", "1") != "0";
    s.debug_ground_edits = arguments.get("debug-ground-edits") == "1";
    s.map = arguments.get("map", s.map);
    s.castles = cells_of(arguments.get("castles"));
    read_whole(arguments, "creatures", s.creatures);
    s.spawn_points = cells_of(arguments.get("spawn-points"));

    s.max_peers = std::max(s.max_peers, 1);
    s.creature_interval_ticks = std::max(s.creature_interval_ticks, 1);
    s.tick_stats_sec = std::max(s.tick_stats_sec, 0);
    s.away_gone_sec = std::max(s.away_gone_sec, s.away_fade_sec + 1);
    return s;
}

Arguments settings_of_process(int argc, char** argv) {
    Arguments arguments(argc, argv);
    const std::string token = environment("TEV_SPAWN_TOKEN");
    if (!token.empty()) arguments.set("spawn-token", token);
    return arguments;
}
