#include "rules/sky/hour_table.h"

#include "core/text.h"
#include "rules/sky/sky_clock.h"
#include "rules/wire/table_reader.h"
#include "rules/world/ground_types.h"

namespace {

// Three or four numbers; nothing for anything else.
std::optional<HourFrame::Colour> colour_of(const Value& parts) {
    const Value::Array& numbers = parts.items();
    if (numbers.size() != 3 && numbers.size() != 4) return std::nullopt;
    HourFrame::Colour colour{1, 1, 1, 1};
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        if (!numbers[i].is_number()) return std::nullopt;
        colour[i] = numbers[i].as_real();
    }
    return colour;
}

// A number that nothing can be reckoned without.
double needed(TableReader& reader, std::string_view key) {
    const std::optional<double> number = reader.real(key);
    if (!number) reader.refuse("has no " + std::string(key));
    return number.value_or(0);
}

double above_zero(TableReader& reader, std::string_view key, double otherwise) {
    const double number = reader.amount(key, otherwise);
    if (number > 0) return number;
    reader.refuse("has no " + std::string(key) + " above 0");
    return otherwise;
}

HourTable::Lamp read_lamp(TableReader lamp) {
    if (!lamp.is_there()) lamp.refuse("is missing");
    lamp.leave({"sizePx", "colour", "haloOpacity"});
    return {above_zero(lamp, "periodCycles", 1), lamp.real("offsetCycles").value_or(0)};
}

HourFrame read_frame(TableReader row) {
    if (!row.is_there()) row.refuse("is missing");
    HourFrame frame;
    for (const auto& [key, member] : HourFrames::NUMBER_KEYS)
        if (const std::optional<double> number = row.real(key)) frame.*member = *number;
    for (const auto& [key, member] : HourFrames::COLOUR_KEYS) {
        frame.*member = colour_of(row[key]);
        if (row.has(key) && !(frame.*member)) row.refuse(Text::format("has a %s that is no colour", key));
    }
    return frame;
}

using Pairings = std::map<int, HourFrame>;  // by hexagram

Pairings read_pairings(TableReader& reader) {
    Pairings pairings;
    for (const auto& [hexagram, row] : reader["pairings"].entries()) {
        TableReader pairing = reader.of(row, Text::format("the pairing %s", hexagram));
        const int kw = static_cast<int>(Text::to_int(hexagram).value_or(0));
        if (!GroundTypes::is_kw(kw)) pairing.refuse("is no hexagram");
        pairings[kw] = read_frame(pairing.of(pairing.row()));
    }
    return pairings;
}

void read_phases(TableReader& reader, HourTable& table) {
    const Value::Array& rows = reader["phases"].items();
    if (rows.size() != table.phases.size()) return reader.refuse("has not eight phases");
    for (std::size_t i = 0; i < table.phases.size(); ++i) {
        TableReader phase = reader.of(rows[i], Text::format("phase %d", i));
        table.phases[i] = {phase.trigram("trigram"), needed(phase, "light"), {needed(phase, "x"), needed(phase, "y")}};
    }
}

// What is only drawn.
void leave_drawing(TableReader& reader) {
    reader.block("fireflies").leave({"cellsEach", "max", "sizeWorld", "colour"});
    reader.block("wanderer").leave({"periodCycles", "cx", "cy", "rx", "ry", "sizePx", "colour", "opacity"});
    reader.block("comet").leave({"everySec", "atSec", "durationSec", "lengthPx", "opacity"});
    reader.block("band").leave({"turnCycles", "opacity", "tint"});
    reader.block("stars").leave({"driftTilesPerCycle"});

    TableReader extras = reader.block("extras");
    extras.leave({"enabled"});
    extras.block("farStars").leave({"enabled", "opacity", "tilePx", "driftRatio", "offset"});
    extras.block("twinkle").leave({"enabled", "periodSec", "depth"});
    TableReader shooting = extras.block("shootingStars"), planets = extras.block("planets");
    shooting.leave({"enabled", "minSec", "maxSec", "starsAbove", "band", "angleDeg", "travelPx", "lengthPx",
                    "durationSec", "opacity"});
    shooting.block("flurry").leave({"enabled", "preludeSec", "gapMinSec", "gapMaxSec", "starsAbove"});
    planets.leave({"enabled", "aboveY", "sizePx", "opacity"});
    for (const Value& planet : planets["bodies"].items())
        planets.of(planet).leave({"cx", "cy", "rx", "ry", "periodCycles", "offsetCycles", "colour"});
}

// Each pair of phases has the look of its lights, and what is said of its hexagram over it.
void pair_up(const Pairings& said, HourTable& table) {
    for (int warm = 0; warm < HourTable::PHASES; ++warm)
        for (int cold = 0; cold < HourTable::PHASES; ++cold) {
            const auto light = [&](int phase) { return table.phases[static_cast<std::size_t>(phase)].light; };
            HourFrame& frame = table.pairings[static_cast<std::size_t>(warm * HourTable::PHASES + cold)];
            frame = SkyClock::corner_blend(table, light(warm), light(cold));
            const auto own = said.find(SkyClock::hexagram(table, warm, cold));
            if (own == said.end()) continue;
            const auto lay_over = [&](const auto& key) {
                if (own->second.*key.member) frame.*key.member = own->second.*key.member;
            };
            for (const auto& key : HourFrames::NUMBER_KEYS) lay_over(key);
            for (const auto& key : HourFrames::COLOUR_KEYS) lay_over(key);
        }
}

}  // namespace

HourTable HourTable::read(const Value& file, std::string& fault) {
    HourTable table;
    if (file.size() == 0) return table;
    TableReader reader(fault, "the table", file);
    table.cycle_sec = above_zero(reader, "cycleSec", table.cycle_sec);
    table.epoch_ms = reader["epochMs"].as_int();
    table.update_hz = std::max(0.5, reader.amount("updateHz", table.update_hz));
    TableReader eclipse = reader.block("eclipse"), lamps = reader.block("lamps"), skies = reader.block("skies");
    table.eclipse_sec = eclipse.amount("seconds", table.eclipse_sec);
    table.dark_above = eclipse.amount("darkAbove", table.dark_above);
    table.warm = read_lamp(lamps.of(lamps["warm"], "the lamp warm"));
    table.cold = read_lamp(lamps.of(lamps["cold"], "the lamp cold"));
    read_phases(reader, table);
    const auto sky = [&](std::string_view name) {
        return read_frame(skies.of(skies[name], Text::format("the sky %s", name)));
    };
    table.skies = {sky("day"), sky("gold"), sky("blue"), sky("night"), sky("eclipseDark"), sky("eclipseFlare")};
    for (const auto& [slug, zone] : reader["zones"].entries())
        table.zones[slug] = read_frame(reader.of(zone, Text::format("the zone %s", slug)));
    leave_drawing(reader);
    pair_up(read_pairings(reader), table);
    table.drawing = file;
    table.is_empty = false;
    return table;
}
