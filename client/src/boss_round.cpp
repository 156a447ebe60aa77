/*
 * Turns the raw value of a boss round into words for the player: the boss's name, a countdown and
 * the line about its death. A missing name falls back to that of the kind, and an unknown kind to
 * "The dragon", so even a bare value gives a whole sentence.
 */
#include "client/boss_round.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "rules/things/kinds.h"

namespace {

std::string title_of(const Value& boss) {
    const std::string &kind = text_of(boss, "kind"), &name = text_of(boss, "name");
    if (name.empty() && !Kinds::has_kind(kind)) return "The dragon";
    const std::string kind_name(Kinds::name_of(kind));
    if (name.empty() || name == kind_name) return "The " + kind_name;
    return name.starts_with("the ") ? Text::first_upper(name) : name;
}

}  // namespace

// A number in resetInSec is enough, even without the flag.
bool BossRound::is_won(const Value& round) { return flag_of(round, "won") || round["resetInSec"].is_number(); }

std::string BossRound::name_of(const Value& boss) {
    const std::string &kind = text_of(boss, "kind"), &name = text_of(boss, "name");
    if (!name.empty()) return name;
    return Kinds::has_kind(kind) ? std::string(Kinds::name_of(kind)) : "The dragon";
}

std::string BossRound::clock(double seconds) {
    // Rounded up, so the clock shows 0:00 only once the time is out: 59.2 seconds give "1:00", and
    // a negative time gives "0:00".
    const auto left = std::max<std::int64_t>(0, static_cast<std::int64_t>(std::ceil(seconds)));
    return Text::format("%d:%02d", left / 60, left % 60);
}

std::string BossRound::dead_line(const Value& boss) { return title_of(boss) + " is dead"; }

std::string BossRound::won_line(const Value& round) {
    const double seconds = real_of(round, "resetInSec");
    const std::string dead = dead_line(round["boss"]);
    return seconds > 0 ? Text::format("%s — it wakes again in %s", dead, clock(seconds)) : dead;
}
