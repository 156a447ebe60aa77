#include "rules/sky/sky_rules.h"

#include <algorithm>

#include "core/clock.h"
#include "core/lists.h"
#include "core/numbers.h"
#include "rules/sky/sky_clock.h"
#include "rules/wire/table_reader.h"
#include "rules/world/generation.h"
#include "rules/world/ground_types.h"

namespace {

using Span = SkyThings::Span;

Span read_span(TableReader& reader, std::string_view key, const Span& otherwise) {
    const Value::Array& ends = reader[key].items();
    if (ends.empty()) {
        const std::optional<double> one = reader.real(key);
        return one ? Span{*one, *one} : otherwise;
    }
    const Span span{ends.front().as_real(), ends.back().as_real()};
    if (ends.size() != 2 || span.low < 0 || span.high < span.low || span.high > TableReader::MOST)
        reader.refuse("has a pair that is none: " + std::string(key));
    return span;
}

int read_element(TableReader& reader, int otherwise) {
    const int kw = reader.count("kw", otherwise);
    if (kw > 64) reader.refuse("names what is no element");
    return kw;
}

void read_light(TableReader row, SkyThings::Light& light) {
    if (!row.is_there()) return;
    const SkyThings::Light own;
    light = {read_element(row, own.kw),
             row.count("max", own.max),
             read_span(row, "everySec", own.every_sec),
             read_span(row, "near", own.near),
             row.count("leaveBeyond", own.leave_beyond),
             row.amount("driftChance", own.drift_chance)};
}

void read_fall(TableReader& row, SkyThings::Fall& fall) {
    fall = {read_element(row, fall.kw), read_span(row, "everySec", fall.every_sec),
            read_span(row, "landSec", fall.land_sec), row.count("maxLying", fall.max_lying)};
}

// Exactly that far from the centre, to any side.
Cell ring_cell(const Cell& centre, const Span& near, Random& random) {
    const int far = SkyRules::roll_int(random, near);
    const int along = static_cast<int>(random.whole(-far, far));
    switch (random.whole(0, 3)) {
        case 0:
            return centre + Step{along, -far};
        case 1:
            return centre + Step{along, far};
        case 2:
            return centre + Step{-far, along};
        default:
            return centre + Step{far, along};
    }
}

}  // namespace

SkyThings SkyThings::read(const Value& file, std::string& fault) {
    SkyThings things;
    TableReader reader(fault, "skyThings", file["skyThings"]);
    const auto row = [&](const char* name) { return TableReader(fault, name, reader[name]); };
    things.tick_sec = reader.amount("tickSec", things.tick_sec);
    things.night_at = reader.amount("nightAt", things.night_at);
    things.night_slack = reader.amount("nightSlack", things.night_slack);
    read_light(row("fireflies"), things.fireflies);
    read_light(row("wisps"), things.wisps);
    TableReader star = row("star"), hail = row("hail"), lightning = row("lightning"), crystal = row("changeCrystal");
    read_fall(star, things.star);
    things.star_chance = star.amount("chancePerTick", things.star_chance);
    read_fall(hail, things.hail);
    things.hail_per_burst = read_span(hail, "perBurst", things.hail_per_burst);
    read_fall(lightning, things.lightning);
    read_fall(crystal, things.change_crystal);
    return things;
}

const SkyThings::Light& SkyRules::row_of(LightKind kind) {
    return kind == LightKind::WISP ? table().wisps : table().fireflies;
}

int SkyRules::roll_int(Random& random, const Span& span) {
    return static_cast<int>(random.whole(static_cast<std::int64_t>(span.low), static_cast<std::int64_t>(span.high)));
}

std::int64_t SkyRules::roll_ms(Random& random, const Span& span_sec) { return Clock::ms_of(roll(random, span_sec)); }

bool SkyRules::is_dark(double strength, double slack) { return strength >= table().night_at - slack; }

std::optional<double> SkyRules::realm_strength(const Value& sky, std::int64_t wall_ms) {
    const HourTable& hours = SkyClock::table();
    if (sky.size() == 0 || sky["mode"].as_text("cycle") != "cycle" || hours.is_empty) return std::nullopt;
    const double elapsed_sec = static_cast<double>(wall_ms - int_of(sky, "epochMs")) / 1000.0;
    const double cycle = SkyClock::cycle_sec(hours, sky["cycleSec"].real());
    return SkyClock::hour(hours, elapsed_sec, cycle).frame.fireflies.value_or(0);
}

bool SkyRules::realm_night(const Value& sky, std::int64_t wall_ms) {
    const std::optional<double> strength = realm_strength(sky, wall_ms);
    return strength && is_dark(*strength, table().night_slack);
}

bool SkyRules::is_shallows(const AreaGrid& grid, const Cell& cell) {
    return grid.has_ground(cell) && grid.is_liquid(cell) && !grid.is_swim(cell) &&
           GroundTypes::lower_of(grid.ground_at(cell)) == Trigram::WATER;
}

bool SkyRules::light_cell_ok(const AreaGrid& grid, const Cell& cell, LightKind kind) {
    if (!grid.has_ground(cell) || !grid.is_walkable(cell) || grid.is_portal(cell)) return false;
    return kind == LightKind::WISP ? is_shallows(grid, cell) : !grid.is_liquid(cell) && !grid.is_mountain(cell);
}

std::optional<Cell> SkyRules::pick_light_cell(const AreaGrid& grid, const Cell& player, LightKind kind, Random& random,
                                              const std::vector<Cell>& taken) {
    for (int i = 0; i < TRIES_NEAR; ++i)
        if (const Cell cell = ring_cell(player, row_of(kind).near, random);
            !holds(taken, cell) && light_cell_ok(grid, cell, kind))
            return cell;
    return std::nullopt;
}

Cell SkyRules::drift(const AreaGrid& grid, const Cell& light, LightKind kind, Random& random,
                     const std::vector<Cell>& taken) {
    if (!random.chance(row_of(kind).drift_chance)) return light;
    const int dx = static_cast<int>(random.whole(-1, 1)), dy = static_cast<int>(random.whole(-1, 1));
    const Cell next = light + Step{dx, dy};
    return !holds(taken, next) && light_cell_ok(grid, next, kind) ? next : light;
}

bool SkyRules::too_far(LightKind kind, const Cell& light, const Cell& player) {
    return chebyshev(light, player) > row_of(kind).leave_beyond;
}

bool SkyRules::fall_cell_ok(const AreaGrid& grid, const Cell& cell) {
    return Generation::may_shed_under(grid, cell) && !grid.is_mountain(cell);
}

std::optional<Cell> SkyRules::pick_fall_cell(const AreaGrid& grid, Random& random, const CellRect& within,
                                             const std::function<bool(const Cell&)>& also) {
    const bool anywhere = within.width <= 0 || within.height <= 0;
    const CellRect rect = anywhere ? CellRect{0, 0, grid.width, grid.height} : within;
    const std::int64_t left = std::max(0, rect.x), top = std::max(0, rect.y);
    const std::int64_t right = std::min<std::int64_t>(grid.width, std::int64_t{rect.x} + rect.width) - 1;
    const std::int64_t bottom = std::min<std::int64_t>(grid.height, std::int64_t{rect.y} + rect.height) - 1;
    if (left > right || top > bottom) return std::nullopt;
    for (int i = 0; i < TRIES_ANYWHERE; ++i) {
        const auto x = static_cast<int>(random.whole(left, right)), y = static_cast<int>(random.whole(top, bottom));
        if (fall_cell_ok(grid, {x, y}) && also({x, y})) return Cell{x, y};
    }
    return std::nullopt;
}

bool SkyRules::star_falls(Random& random, bool watched, int lying) {
    return watched && lying == 0 && random.chance(table().star_chance);
}

int SkyRules::hail_count(Random& random, int lying) {
    return Numbers::hold_between(roll_int(random, table().hail_per_burst), 0,
                                 std::max(0, table().hail.max_lying - lying));
}

SkyRules::Due SkyRules::clock_due(Random& random, const Span& every_sec, std::int64_t due_ms, std::int64_t now_ms) {
    if (due_ms > 0 && now_ms < due_ms) return {false, due_ms};
    return {due_ms > 0, now_ms + roll_ms(random, every_sec)};
}
