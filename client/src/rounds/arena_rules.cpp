#include "client/rounds/arena_rules.h"

#include <algorithm>

#include "core/lists.h"
#include "core/text.h"

namespace {

using ArenaRules::Held;
using ArenaRules::State;
using ArenaRules::Words;

constexpr std::int64_t OVER_MS_DEFAULT = 30'000;
constexpr int CLOCK_URGENT_SEC = 10;
constexpr std::size_t BOARD_LINE_CHARS = 26;

constexpr Words MODES[] = {
    {"duel", "One against one", "One against one, a fight to the death.", "Attack spells can be used in here.",
     "You leave victorious or dead.", "A duel is under way."},
    {"free_for_all", "All against all", "Every wizard for themselves.", "Attack and tower spells can be used in here.",
     "Walk in when you dare; walk out if you can.", "A fight is under way."},
    {"teams", "Team against team", "Team against team, a fight to the death.", "Attack spells can be used in here.",
     "One side leaves victorious.", "A team fight is under way."},
    {"boss", "Against the beast", "Everyone against the beast.", "Attack spells can be used in here.",
     "Die in here and you wake at home.", "The beast is being fought."},
};

State state_named(std::string_view word) {
    for (const State state : {State::WAITING, State::INTRO, State::FIGHTING, State::OVER})
        if (DuelRules::word_of(state) == word) return state;
    return State::EMPTY;
}

std::vector<EntityId> ids_in(const Value& list) {
    std::vector<EntityId> ids;
    for (const Value& id : list.items()) ids.push_back(id.as_text());
    return ids;
}

}  // namespace

// --- Words ---

const Words& ArenaRules::words_of(const Region& region) {
    const std::string& mode = text_of(region.arena, "mode");
    const auto* const known =
        std::find_if(std::begin(MODES), std::end(MODES), [&](const Words& w) { return w.mode == mode; });
    return known == std::end(MODES) ? MODES[0] : *known;
}

std::string ArenaRules::name_of(const Region& region) { return region.name.empty() ? "the arena" : region.name; }

bool ArenaRules::draws_boundary(const Region& region) {
    return DuelRules::is_duel(region) || DuelRules::is_ffa(region);
}

ArenaRules::Prompt ArenaRules::prompt_parts(const Region& region) {
    const Words& words = words_of(region);
    return {Text::format("Enter %s?", name_of(region)),
            Text::format("%s %s %s", words.line, words.attack, words.outcome)};
}

std::string ArenaRules::no_attack_text(const Region& region) {
    return Text::format("You need an attack spell to go into %s.", name_of(region));
}

std::string ArenaRules::board_line(std::string_view text) {
    const std::string line = Text::trim(Text::split(Text::trim(text), "\n").front());
    if (Text::length(line) <= BOARD_LINE_CHARS) return line;
    std::string cut = Text::part(line, 0, BOARD_LINE_CHARS);
    const std::size_t space = cut.rfind(' ');
    if (space != std::string::npos && Text::length(cut.substr(0, space)) > BOARD_LINE_CHARS / 2) cut.resize(space);
    return Text::trim(cut) + "…";
}

// --- How a fight stands ---

bool Held::has(const EntityId& id) const { return !id.empty() && holds(fighters, id); }

Held ArenaRules::held_state(const Value& told, std::int64_t now_ms, const Held* before) {
    Held held;
    held.state = state_named(text_of(told, "state"));
    held.fighters = ids_in(told["fighters"]);
    held.ends_at = int_of(told, "endsAt");
    held.winner = text_of(told, "winnerId");
    held.got_ms = now_ms;
    const bool has_span = told["endsAt"].is_number() && told["since"].is_number();
    held.left_ms = std::max<std::int64_t>(0, int_of(told, "left", has_span ? held.ends_at - int_of(told, "since") : 0));
    if (held.state != State::OVER) return held;

    held.is_tie = flag_of(told, "tie");
    if (held.is_tie && before) held.fought = before->state == State::OVER ? before->fought : before->fighters;
    const bool is_same = before && before->state == State::OVER && before->ends_at == held.ends_at;
    held.over_ms = is_same ? before->over_ms : held.left_ms;
    if (held.over_ms <= 1) held.over_ms = OVER_MS_DEFAULT;
    return held;
}

std::int64_t ArenaRules::ms_left(const Held& held, std::int64_t now_ms) {
    return std::max<std::int64_t>(0, held.left_ms - (now_ms - held.got_ms));
}

int ArenaRules::seconds_left(const Held& held, std::int64_t now_ms) {
    return static_cast<int>((ms_left(held, now_ms) + 999) / 1000);
}

std::string ArenaRules::clock_text(int seconds) {
    seconds = std::max(0, seconds);
    return Text::format("%d:%02d", seconds / 60, seconds % 60);
}

bool ArenaRules::fight_clock(const Held& held) { return held.state == State::FIGHTING && held.left_ms > 0; }

bool ArenaRules::line_urgent(const Held& held, std::int64_t now_ms) {
    const int left = seconds_left(held, now_ms);
    return fight_clock(held) && left > 0 && left <= CLOCK_URGENT_SEC;
}

// --- A step over an edge ---

ArenaRules::Gate ArenaRules::gate(const std::vector<Region>& regions, const HeldStates& states, const EntityId& me,
                                  const Cell& from, const Cell& to) {
    if (states.empty()) return {};
    const auto ring_at = [&](const Cell& cell) -> const Region* {
        const int index = RegionRules::index_at(regions, cell);
        return index < 0 ? nullptr : &regions[static_cast<std::size_t>(index)];
    };
    for (const Region& region : regions)
        if (const Held* const held = states.find(region.id); held && held->state == State::INTRO && held->has(me))
            return {Gate::HELD, &region};

    const Region *const left = ring_at(from), *const entered = ring_at(to);
    if (left == entered) return {};
    const auto bars = [&](const Region* region, bool entering) {
        const Held* const held = region && DuelRules::is_duel(*region) ? states.find(region->id) : nullptr;
        return held &&
               !DuelRules::may_cross(held->state, {.entering = entering, .is_body = true, .admitted = held->has(me)});
    };
    if (bars(left, false)) return {Gate::BOUNDARY, left};
    if (!bars(entered, true)) return {};
    const State state = states.find(entered->id)->state;
    return {DuelRules::boundary_up(state) ? Gate::UNDER_WAY : state == State::OVER ? Gate::CLOSED : Gate::ASK, entered};
}

std::string ArenaRules::reopens_text(const Region& region, const Held& held, std::int64_t now_ms) {
    return Text::format("%s reopens in %d.", name_of(region), std::max(1, seconds_left(held, now_ms)));
}

std::string ArenaRules::refusal_text(const Region& region, const Held& held, std::int64_t now_ms) {
    if (DuelRules::boundary_up(held.state)) return std::string(words_of(region).under_way);
    return held.state == State::OVER ? reopens_text(region, held, now_ms) : "";
}

std::string ArenaRules::refused_text(const Region& region, std::string_view reason, const Held& held,
                                     std::int64_t now_ms) {
    if (reason == "DUEL_UNDER_WAY") return std::string(words_of(region).under_way);
    if (reason == "CLOSED") return reopens_text(region, held, now_ms);
    if (reason == "NO_ATTACK_SPELL") return no_attack_text(region);
    return Text::format(reason == "GONE" ? "You're no longer at the edge of %s." : "You can't go into %s just now.",
                        name_of(region));
}

// --- What is seen of it ---

float ArenaRules::boundary_strength(const Held& held, std::int64_t now_ms) {
    if (DuelRules::boundary_up(held.state)) return 1;
    if (held.state != State::OVER) return 0;
    return std::min(1.0f, static_cast<float>(ms_left(held, now_ms)) / static_cast<float>(held.over_ms));
}

ArenaRules::Boundary ArenaRules::boundary_look(const Held& held, std::int64_t now_ms) {
    if (DuelRules::boundary_up(held.state)) return Boundary::UP;
    return boundary_strength(held, now_ms) > 0 ? Boundary::SINKING : Boundary::EMBER;
}

std::string ArenaRules::hud_line(const Region& region, const Held& held, const EntityId& me, std::int64_t now_ms) {
    if (me.empty()) return "";
    const int left = seconds_left(held, now_ms);
    if (held.state == State::WAITING && held.has(me)) return "Waiting for a challenger…";
    if (fight_clock(held) && left > 0)
        return (held.has(me) ? "" : name_of(region) + " — ") + clock_text(left) + " left";
    if (held.state != State::OVER || left == 0) return "";
    if (held.winner == me) return "You won — " + reopens_text(region, held, now_ms);
    if (holds(held.fought, me)) return "A tie — nobody fell. " + reopens_text(region, held, now_ms);
    return "";
}
