#include "rules/sky/hour_table.h"

#include "core/log.h"
#include "rules/sky/sky_clock.h"
#include "rules/world/ground_types.h"
#include "wire/table_reader.h"

namespace {

HourFrame::Colour colour_of(const Value& parts) {
    HourFrame::Colour colour{1, 1, 1, 1};
    for (std::size_t i = 0; i < colour.size() && i < parts.size(); ++i) colour[i] = parts.items()[i].as_real();
    return colour;
}

// A number that nothing can be reckoned without.
double needed(TableReader& reader, const Value& row, std::string_view key) {
    const std::optional<double> number = reader.real(row, key);
    if (!number) reader.refuse("has no " + std::string(key));
    return number.value_or(0);
}

double above_zero(TableReader& reader, const Value& row, std::string_view key, double otherwise) {
    const double number = reader.amount(row, key, otherwise);
    if (number > 0) return number;
    reader.refuse("has no " + std::string(key) + " above 0");
    return otherwise;
}

HourTable::Lamp read_lamp(TableReader& reader, const Value& lamps, std::string_view name) {
    reader.at("the lamp " + std::string(name));
    const Value& row = lamps[name];
    if (!row.is_object()) reader.refuse("is missing");
    return {above_zero(reader, row, "periodCycles", 1), reader.real(row, "offsetCycles").value_or(0)};
}

HourFrame read_sky(TableReader& reader, const Value& skies, std::string_view name) {
    reader.at("the sky " + std::string(name));
    if (!skies[name].is_object()) reader.refuse("is missing");
    return HourFrames::read(skies[name]);
}

void read_phases(TableReader& reader, const Value& rows, HourTable& table) {
    reader.at("the lamps' way");
    if (rows.size() != table.phases.size()) return reader.refuse("has not eight phases");
    for (std::size_t i = 0; i < table.phases.size(); ++i) {
        const Value& row = rows.items()[i];
        reader.at("phase " + std::to_string(i));
        table.phases[i] = {reader.trigram(text_of(row, "trigram")),
                           needed(reader, row, "light"),
                           {needed(reader, row, "x"), needed(reader, row, "y")}};
    }
}

// Each pair of phases has the look of its lights, and what is said of its hexagram over it.
void pair_up(const Value& said, HourTable& table) {
    for (int warm = 0; warm < HourTable::PHASES; ++warm)
        for (int cold = 0; cold < HourTable::PHASES; ++cold) {
            const auto light = [&](int phase) { return table.phases[static_cast<std::size_t>(phase)].light; };
            HourFrame& frame = table.pairings[static_cast<std::size_t>(warm * HourTable::PHASES + cold)];
            frame = SkyClock::corner_blend(table, light(warm), light(cold));
            const HourFrame own = HourFrames::read(said[std::to_string(SkyClock::hexagram(table, warm, cold))]);
            const auto lay_over = [&](const auto& key) {
                if (own.*key.member) frame.*key.member = own.*key.member;
            };
            for (const auto& key : HourFrames::NUMBER_KEYS) lay_over(key);
            for (const auto& key : HourFrames::COLOUR_KEYS) lay_over(key);
        }
}

}  // namespace

HourFrame HourFrames::read(const Value& row) {
    HourFrame frame;
    for (const auto& [key, member] : NUMBER_KEYS)
        if (row[key].is_number()) frame.*member = row[key].as_real();
    for (const auto& [key, member] : COLOUR_KEYS)
        if (row[key].size() >= 3) frame.*member = colour_of(row[key]);
    return frame;
}

HourTable HourTable::read(const Value& file, std::string& /*fault*/) {
    HourTable table;
    if (file.size() == 0) return table;
    std::string why;
    TableReader reader(why);

    reader.at("the table");
    table.cycle_sec = above_zero(reader, file, "cycleSec", table.cycle_sec);
    table.epoch_ms = int_of(file, "epochMs");
    table.update_hz = std::max(0.5, reader.amount(file, "updateHz", table.update_hz));
    table.eclipse_sec = reader.amount(file["eclipse"], "seconds", table.eclipse_sec);
    table.dark_above = reader.amount(file["eclipse"], "darkAbove", table.dark_above);
    table.warm = read_lamp(reader, file["lamps"], "warm");
    table.cold = read_lamp(reader, file["lamps"], "cold");
    read_phases(reader, file["phases"], table);
    const auto sky = [&](std::string_view name) { return read_sky(reader, file["skies"], name); };
    table.skies = {sky("day"), sky("gold"), sky("blue"), sky("night"), sky("eclipseDark"), sky("eclipseFlare")};
    for (const auto& [slug, zone] : file["zones"].entries())
        if (zone.size() > 0) table.zones[slug] = HourFrames::read(zone);

    if (!why.empty()) {
        Log::warning("hours.json can't be used: %s", why);
        return {};
    }
    pair_up(file["pairings"], table);
    table.drawing = file;
    table.is_empty = false;
    return table;
}
