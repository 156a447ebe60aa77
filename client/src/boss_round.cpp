#include "client/boss_round.h"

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

bool BossRound::is_won(const Value& round) { return flag_of(round, "won") || round["resetInSec"].is_number(); }

std::string BossRound::won_line(const Value& round) {
    const std::string title = title_of(round["boss"]);
    const auto seconds = static_cast<std::int64_t>(std::ceil(real_of(round, "resetInSec")));
    if (seconds <= 0) return title + " is dead";
    return Text::format("%s is dead — it wakes again in %d:%02d", title, seconds / 60, seconds % 60);
}
