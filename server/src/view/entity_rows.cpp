/*
 * Appends one thing's JSON row to the caller's string and returns a second text of it without its
 * countdowns, so that later rows can be compared by what else changed. A thing that has been away
 * too long writes nothing. Otherwise the thing itself and then the area's features fill the same
 * object.
 */
#include "server/view/entity_rows.h"

#include <cmath>

#include "server/area_server.h"
#include "server/feature.h"
#include "server/view/wire_row.h"

namespace {

// The offsets count from the start of the whole output, and the parts must come in rising order,
// since begin moves to the end of the last cut. No parts gives nullopt: the full row is steady
// already.
std::optional<std::string> steady(const std::string& text, std::size_t begin, const std::vector<WireRow::Part>& gone) {
    if (gone.empty()) return std::nullopt;
    std::string rest;
    for (const WireRow::Part& part : gone) {
        rest.append(text, begin, part.begin - begin);
        begin = part.end;
    }
    return rest.append(text, begin);
}

double away_sec_of(const ComplexItem& thing, std::int64_t now_unix_ms) {
    return AreaServer::is_present(thing) ? 0 : static_cast<double>(now_unix_ms - thing.away_at_unix_ms) / 1000.0;
}

}  // namespace

bool EntityRows::is_seen(const AreaServer& area, const ComplexItem& thing, std::int64_t now_unix_ms) {
    return AreaServer::is_present(thing) || away_sec_of(thing, now_unix_ms) < area.settings.away_gone_sec;
}

EntityRows::Written EntityRows::write(const AreaServer& area, const ComplexItem& thing, std::int64_t now_unix_ms,
                                      std::string& out) {
    const bool is_away = !AreaServer::is_present(thing);
    const double away_sec = away_sec_of(thing, now_unix_ms);
    const double fade_sec = area.settings.away_fade_sec, gone_sec = area.settings.away_gone_sec;
    if (!is_seen(area, thing, now_unix_ms)) return {.told = false, .steady = {}};

    const std::size_t begin = out.size();
    JsonWriter json(out);
    json.begin_object();
    WireRow row(json, out, now_unix_ms);
    thing.write_row(row);
    if (const auto& level = area.doing(thing.id).flight_level; level && !thing.form.empty())
        row.add("flying", true).add("flyLevel", *level);
    for (const Feature* feature : area.features) feature->add_to_row(thing, row);
    if (is_away) row.add("away", true);
    // is_seen has kept away_sec below gone_sec, so the divisor is above zero here. With fade 10,
    // gone 30 and away 15 it is 5 / 20, told as 0.25.
    if (is_away && away_sec > fade_sec)
        row.add("fade", std::round((away_sec - fade_sec) / (gone_sec - fade_sec) * 100) / 100);
    json.end_object();
    return {.told = true, .steady = steady(out, begin, row.countdowns)};
}
