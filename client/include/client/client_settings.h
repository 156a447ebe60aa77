// What a client was started with, for development and automated runs.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/arguments.h"
#include "rules/world/cell.h"

struct ClientSettings {
    std::string label = "client";  // before each line of the log
    std::string area_id;           // to join in place of the one where the account starts

    // Walking by itself: steps, and what else the control understands.
    std::vector<std::string> script;
    int script_interval_ms = 250;
    bool arena_yes = false;                // to every question at an arena
    std::int64_t auto_quit_after_ms = -1;  // -1: never

    std::vector<Cell> portal_cells;   // that lead on, besides the area's own doors
    std::string portal_dest_area_id;  // to join when a door doesn't say where it leads

    static ClientSettings read(const Arguments& arguments);
};
