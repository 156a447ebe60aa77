/*
 * Sets the pace of the sky and decides from the area's rules what takes part in it. Each tick lets
 * due things land; the rest waits for a slower beat. On the beat the night lights go first,
 * because their answer, whether somebody watches, is needed for the falling stars.
 */
#include "server/sky/realm_sky.h"

#include "core/clock.h"
#include "rules/sky/sky_rules.h"
#include "rules/world/region_rules.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/realm/realm_news.h"
#include "server/sky/night_lights.h"
#include "server/sky/sky_falls.h"

// The table gives seconds and the beat takes microseconds: 0.5 would become 500000.
RealmSky::RealmSky(AreaServer& area)
    : _area(area), _beat(static_cast<std::int64_t>(SkyRules::table().tick_sec * 1'000'000)) {}

bool RealmSky::has(std::string_view rule) const { return RegionRules::has_rule(_area.config.told["rules"], rule); }

bool RealmSky::is_indoors() const {
    return !_area.config.home_of.empty() || !text_of(_area.config.told, "enclosure").empty();
}

bool RealmSky::wants_night() const {
    return !is_indoors() && (has("fireflies") || has("marsh-wisps") || has("falling-stars"));
}

void RealmSky::tick(std::int64_t elapsed_us) {
    const std::int64_t now_ms = Clock::now_ms();
    _area.sky_falls->land(now_ms);
    // Landing stands above this, so that things come down at their own time and not at the next
    // beat.
    if (!_beat.beats(elapsed_us)) return;

    const bool is_night = wants_night() && SkyRules::realm_night(_area.realm_news->sky(), Clock::wall_ms());
    const bool is_watched = _area.night_lights->step(is_night, now_ms);
    if (has("falling-stars") && !is_indoors()) _area.sky_falls->let_star_fall(is_watched, now_ms);
    if (has("storm") && !_area.channel->peers.empty()) _area.sky_falls->storm(now_ms);
    _area.sky_falls->turn_up_crystals(now_ms);
}
