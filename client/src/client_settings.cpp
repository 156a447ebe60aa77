/*
 * Reads the command line into settings, with the page's query standing in for a missing area id.
 * Numbers that can't be read fall back to 250 for the script's interval and to -1 for the quitting
 * time.
 */
#include "client/client_settings.h"

#include "core/page.h"
#include "core/text.h"

ClientSettings ClientSettings::read(const Arguments& arguments) {
    ClientSettings settings;
    settings.label = arguments.get("label", settings.label);
    settings.area_id = arguments.get("area-id", Page::query("area"));
    for (std::string& step : Text::split(arguments.get("script"), ","))
        if (!step.empty()) settings.script.push_back(std::move(step));
    settings.script_interval_ms = static_cast<int>(Text::to_int(arguments.get("script-interval-ms")).value_or(250));
    // Whatever text is given counts as yes, even "no".
    settings.arena_yes = !arguments.get("arena-yes").empty();
    settings.auto_quit_after_ms = Text::to_int(arguments.get("auto-quit-after-ms")).value_or(-1);
    settings.portal_dest_area_id = arguments.get("portal-dest-area-id");
    for (const std::string& cell : Text::split(arguments.get("portal-cell"), ";")) {
        std::vector<int> places;
        for (const std::string& place : Text::split(cell, ","))
            if (const auto number = Text::to_int(place)) places.push_back(static_cast<int>(*number));
        // "3,4,0;5,6" gives one cell, since the second has only two numbers. Words that aren't
        // numbers drop out before the count.
        if (places.size() == 3) settings.portal_cells.emplace_back(places[0], places[1], places[2]);
    }
    return settings;
}
