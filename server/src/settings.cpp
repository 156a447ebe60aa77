/*
 * Turns the words of the command line into AreaSettings. One table holds each setting's name, help
 * text and reader, and serves the check of the words, the reading and the list for --help. The
 * type of a field chooses the read_into that parses it. Mistakes are logged together before read
 * gives up with nullopt, and what was read is then brought into ranges that the area can work
 * with.
 */
#include "server/settings.h"

#include <algorithm>
#include <cstdlib>

#include "core/arguments.h"
#include "core/log.h"
#include "core/numbers.h"
#include "core/text.h"
#include "rules/world/area_grid.h"

namespace {

// Each gives false when the text can't be meant.
bool read_into(std::string& value, const std::string& text) {
    value = text;
    return true;
}

bool read_into(bool& value, const std::string& text) {
    // The opposite of the default has to be said exactly: a setting that is on goes off with "0"
    // alone, and one that is off goes on with "1" alone. "yes" leaves either as it was, without an
    // error.
    value = value ? text != "0" : text == "1";
    return true;
}

// Whoever says so in other words than "1" means it, too.
bool shut_pages_out(AreaSettings& settings, const std::string& text) {
    settings.only_local_pages = text != "0";
    return true;
}

// Takes whole numbers of each width. bool is integral too, but the plain overload above wins for
// it. A number that to_whole can't fit into T leaves the value as it was and gives false.
template <std::integral T>
bool read_into(T& value, const std::string& text) {
    const auto number = Text::to_real(text);
    const auto whole = number ? Numbers::to_whole<T>(*number) : std::nullopt;
    value = whole.value_or(value);
    return whole.has_value();
}

bool read_into(std::optional<double>& value, const std::string& text) {
    // Unlike the other readers of numbers, this one empties the value when the text is no number.
    value = Text::to_real(text);
    return value.has_value();
}

bool read_into(double& value, const std::string& text) {
    // The detour through an optional keeps the default in value when the text can't be read.
    std::optional<double> number;
    if (!read_into(number, text)) return false;
    value = *number;
    return true;
}

// "3,4;5,6"
bool read_into(std::vector<Cell>& cells, const std::string& list) {
    // A chunk that isn't a pair of numbers within the grid's limit is dropped, and the rest still
    // counts: "3,4;x;5,6" gives two cells. The limit is checked before the casts, so these can't
    // cut a number short. Every cell is put on layer 0.
    for (const std::string& chunk : Text::split(list, ";")) {
        const std::vector<std::string> pair = Text::split(chunk, ",");
        if (pair.size() != 2) continue;
        const auto x = Text::to_int(pair[0]), y = Text::to_int(pair[1]);
        if (x && y && std::max(std::abs(*x), std::abs(*y)) <= AreaGrid::MAX_SIDE)
            cells.push_back({static_cast<int>(*x), static_cast<int>(*y), 0});
    }
    return true;
}

// "10,20"
bool read_into(std::optional<std::pair<double, double>>& span, const std::string& pair) {
    const std::vector<std::string> ends = Text::split(pair, ",");
    // Anything but two parts leaves the span unset and passes as sound, so "10" changes nothing.
    // Two parts that aren't numbers, or a start below 0, are an error: "10,x" and "-1,5" both give
    // false.
    if (ends.size() != 2) return true;
    const auto low = Text::to_real(ends[0]), high = Text::to_real(ends[1]);
    if (!low || !high || *low < 0) return false;
    span = std::pair(*low, *high);
    return true;
}

// Makes a plain function for one field, so that the table can hold a pointer to it. The overload
// of read_into follows from the field's type. One for a new type belongs above this template,
// where the lookup can find it.
template <auto VALUE>
bool read(AreaSettings& settings, const std::string& text) {
    return read_into(settings.*VALUE, text);
}

struct Setting {
    // The usual value is text for --help alone. The defaults that apply are those in AreaSettings,
    // so a change of one has to be made in both places.
    std::string_view key, usual, means;
    bool (*read)(AreaSettings&, const std::string&);
};

using S = AreaSettings;
// A row here is enough for a setting to be accepted, read and listed. The order is that of the
// help and of the reading.
constexpr Setting SETTINGS[] = {
    {"area-id", "…", "by which the director knows the area", read<&S::area_id>},
    {"game-port", "0", "where players come in, from this machine; 0 lets nobody in", read<&S::game_port>},
    {"control-url", "…", "the director's address, ws:// or wss://; without it nothing is saved", read<&S::control_url>},
    {"spawn-token", "…", "the director's; the environment's TEV_SPAWN_TOKEN wins, which nobody else here can read",
     read<&S::spawn_token>},
    {"hydrate-path", "…", "the saved world; without it the area starts empty", read<&S::hydrate_path>},
    {"max-peers", "64", "players at a time", read<&S::max_peers>},
    {"only-local-pages", "0", "1: browsers come in from this machine's own pages alone", shut_pages_out},
    {"snapshot-interval-ms", "30000", "from one saving to the next", read<&S::snapshot_interval_ms>},
    {"away-fade-sec", "60", "until somebody who has lost the link fades", read<&S::away_fade_sec>},
    {"away-gone-sec", "80", "until he isn't seen any more", read<&S::away_gone_sec>},
    {"ground-item-cap", "5000", "elements that may lie on the ground", read<&S::ground_item_cap>},
    {"arena-intro-sec", "…", "before a duel", read<&S::arena_intro_sec>},
    {"arena-over-sec", "…", "after a duel", read<&S::arena_over_sec>},
    {"arena-forfeit-sec", "…", "until a fighter who is away has lost", read<&S::arena_forfeit_sec>},
    {"watcher-step-in-sec", "…", "as in 10,20: when a watcher joins somebody who waits alone",
     read<&S::watcher_step_in_sec>},
    {"interest-radius", "0", "how far players see others, in cells; 0: all of them", read<&S::interest_radius>},
    {"creature-interval-ticks", "4", "between the steps of a creature without a pace of its own",
     read<&S::creature_interval_ticks>},
    {"pathfind-budget-usec", "2000", "of a tick, for the ways of creatures", read<&S::pathfind_budget_us>},
    {"freeze-when-empty", "1", "0: it never sleeps", read<&S::freeze_when_empty>},
    {"tick-stats-sec", "0", "how often the log tells what ticks cost; 0: never", read<&S::tick_stats_sec>},
    {"load-test-ticks", "0", "it runs so many, reports, and ends", read<&S::load_test_ticks>},
    {"map", "test", "arena64: a drawn one of 64 by 64 cells", read<&S::map>},
    {"creatures", "0", "more of them, for a load test", read<&S::creatures>},
    {"spawn-points", "…", "as in 3,4;5,6: where those stand", read<&S::spawn_points>},
    {"castles", "…", "as in 3,4;5,6: where those walk", read<&S::castles>},
    {"debug-ground-edits", "0", "1: players' programs may change the ground", read<&S::debug_ground_edits>},
};

// Only the name of a word is told: the rest can be a secret.
bool is_understood(std::string_view word) {
    // Without "=" find gives npos, and the name is then the whole word. "--map=test" has the name
    // "--map".
    const std::string_view name = word.substr(0, word.find('='));
    const bool is_setting = std::ranges::any_of(
        SETTINGS, [&](const Setting& each) { return name.starts_with("--") && name.substr(2) == each.key; });
    if (!is_setting && word != "--")
        Log::warning("[settings] %s is no setting, and changes nothing. --help lists them all",
                     name.starts_with("--") ? name : "A word without --");
    // An unknown word draws a warning at most and doesn't stop the start. Only a known setting
    // without "=" does: "--map" fails here, while "--map=" goes on to its reader.
    if (!is_setting || name != word) return true;
    Log::error("[settings] %s has no value. Write it as %s=…", name, name);
    return false;
}

}  // namespace

std::optional<AreaSettings> AreaSettings::read(const std::vector<std::string>& words) {
    AreaSettings s;
    bool is_sound = true;
    // is_understood stands before the &&, so each word is looked at and each mistake logged, even
    // after the first bad one.
    for (const std::string& word : words) is_sound = is_understood(word) && is_sound;
    if (!is_sound) return std::nullopt;
    const Arguments arguments(words);
    for (const Setting& setting : SETTINGS) {
        const std::string* text = arguments.find(setting.key);
        // A setting that wasn't given keeps its default. After a failure the loop goes on, so that
        // one start shows all the bad values.
        if (!text || setting.read(s, *text)) continue;
        Log::error("[settings] --%s=%s is no number that it could be", setting.key, *text);
        is_sound = false;
    }
    if (!is_sound) return std::nullopt;

    // A load test has to go on ticking though nobody is there, so it overrides the wish to freeze.
    s.freeze_when_empty = s.freeze_when_empty && s.load_test_ticks <= 0;
    // Numbers that are too low are raised without a word: 0 or -5 players become 1.
    s.max_peers = std::max(s.max_peers, 1);
    s.creature_interval_ticks = std::max(s.creature_interval_ticks, 1);
    s.tick_stats_sec = std::max(s.tick_stats_sec, 0);
    // Somebody has to fade before he is gone, by a second at least: with a fade of 60 and a gone
    // of 50, gone becomes 61.
    s.away_gone_sec = std::max(s.away_gone_sec, s.away_fade_sec + 1);
    return s;
}

std::string AreaSettings::list() {
    std::string list;
    for (const Setting& setting : SETTINGS)
        list += Text::format("  %-32s %s\n", Text::format("--%s=%s", setting.key, setting.usual), setting.means);
    return list;
}

std::optional<AreaSettings> settings_of_process(int argc, char** argv) {
    std::vector<std::string> words(argv + 1, argv + argc);
    const std::string token = environment("TEV_SPAWN_TOKEN");
    // The token joins the words as one more setting, after those of the command line, and so
    // passes through the same checks. An unset or empty variable adds nothing.
    if (!token.empty()) words.push_back("--spawn-token=" + token);
    return AreaSettings::read(words);
}
