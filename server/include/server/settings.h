// What an area is started with: texts of the form --key=value, read once.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "rules/world/cell.h"

struct AreaSettings {
    std::string area_id;
    int game_port = 0;        // 0: no players
    std::string control_url;  // empty: no director, and so no snapshots
    std::string spawn_token;
    std::string hydrate_path;
    int max_peers = 64;
    bool only_local_pages = false;  // pages of other machines may not speak with it, wherever they are open
    std::int64_t snapshot_interval_ms = 30'000;
    double away_fade_sec = 60;
    double away_gone_sec = 80;
    std::optional<double> arena_intro_sec, arena_over_sec, arena_forfeit_sec;  // nothing: as the rules have it
    std::optional<std::pair<double, double>> watcher_step_in_sec;              // nothing: as their table has it
    int ground_item_cap = 5000;
    int interest_radius = 0;  // 0: everybody hears of everything
    int creature_interval_ticks = 4;
    std::int64_t pathfind_budget_us = 2000;
    int load_test_ticks = 0;  // 0: no load test
    bool freeze_when_empty = true;
    bool debug_ground_edits = false;  // players' programs may change the ground without a spell
    int tick_stats_sec = 0;
    std::string map = "test";
    std::vector<Cell> castles;
    int creatures = 0;
    std::vector<Cell> spawn_points;

    // Nothing when one can't hold what is said: the log tells which. What is no setting is passed over with a warning,
    // since a newer director may send it.
    static std::optional<AreaSettings> read(const std::vector<std::string>& words);
    static std::string list();  // all of them, for people
    bool standalone() const { return control_url.empty(); }
};

// The environment's spawn token wins over an argument, which others on the machine could read.
std::optional<AreaSettings> settings_of_process(int argc, char** argv);
