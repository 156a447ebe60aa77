#include "client/rounds/boss_round.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "rules/things/kinds.h"

namespace {

// Whoever is called like a kind is one of it; others have names of their own.
std::string title_of(const Value& boss) {
    const std::string name = BossRound::name_of(boss);
    if (name.starts_with("the ") || name.starts_with("The ")) return Text::first_upper(name);
    const std::vector<std::string>& kinds = Kinds::all_kinds();
    const bool is_kind = std::any_of(kinds.begin(), kinds.end(),
                                     [&name](const std::string& kind) { return Kinds::name_of(kind) == name; });
    return is_kind ? "The " + name : name;
}

}  // namespace

bool BossRound::is_won(const Value& round) { return flag_of(round, "won") || round["resetInSec"].is_number(); }

std::string BossRound::name_of(const Value& boss) {
    const std::string &kind = text_of(boss, "kind"), &name = text_of(boss, "name");
    if (!name.empty()) return name;
    return Kinds::has_kind(kind) ? std::string(Kinds::name_of(kind)) : "The dragon";
}

std::string BossRound::clock(double seconds) {
    const auto left = std::max<std::int64_t>(0, static_cast<std::int64_t>(std::ceil(seconds)));
    return Text::format("%d:%02d", left / 60, left % 60);
}

std::string BossRound::dead_line(const Value& boss) { return title_of(boss) + " is dead"; }

std::string BossRound::won_line(const Value& round) {
    const double seconds = real_of(round, "resetInSec");
    const std::string dead = dead_line(round["boss"]);
    return seconds > 0 ? Text::format("%s — it wakes again in %s", dead, clock(seconds)) : dead;
}
