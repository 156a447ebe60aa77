#include "client/rounds/arena_cards.h"

#include <algorithm>
#include <utility>

#include "core/text.h"
#include "rules/things/kinds.h"

using ArenaRules::Held;
using ArenaRules::State;

std::string ArenaCards::win_text(const std::string& winner) { return Text::format("%s wins!", winner); }

Fighter ArenaCards::fighter(const EntityId& id, const EntityLook* row) {
    Fighter fighter{.look = row ? *row : EntityLook(), .name = {}, .is_known = row != nullptr};
    EntityLook& look = fighter.look;
    look.id = id;
    if (look.kind.empty()) look.kind = "player";
    if (look.seed.empty()) look.seed = id;
    fighter.name = look.display_name;
    if (fighter.name.empty() && look.kind != "player") fighter.name = Kinds::name_of(look.kind);
    if (fighter.name.empty()) fighter.name = "A challenger";
    return fighter;
}

VersusFight ArenaCards::versus(Fighter a, Fighter b, const EntityId& me) {
    if (b.look.id == me && a.look.id != me) std::swap(a, b);
    return {std::move(a), std::move(b)};
}

std::int64_t ArenaCards::versus_ms(std::int64_t ends_at, const Held* held, std::int64_t now_ms) {
    const bool is_its_intro = held && held->state == State::INTRO && held->ends_at == ends_at;
    return std::clamp<std::int64_t>(is_its_intro ? ArenaRules::ms_left(*held, now_ms) : 2500, 1500, 4000);
}

ArenaCards::ResultKey ArenaCards::key_of(const Held& held) { return {held.ends_at, held.winner, held.is_tie}; }

std::optional<FightResult> ArenaCards::result(const Ending& ending, const Fighter& winner, const EntityId& me) {
    const auto& [before, now, versus, shown] = ending;
    if (now.state != State::OVER || me.empty() || !before) return std::nullopt;
    const ResultKey key = key_of(now);
    const bool ends = DuelRules::boundary_up(before->state);
    const bool is_reworded = before->state == State::OVER && shown && shown->ends_at == key.ends_at && *shown != key;
    if (!ends && !is_reworded) return std::nullopt;
    if (!versus && !is_reworded && !before->has(me)) return std::nullopt;
    if (now.is_tie || now.winner.empty()) return FightResult{};

    const Fighter* stood = nullptr;
    if (versus)
        for (const Fighter* const side : {&versus->left, &versus->right})
            if (side->look.id == now.winner) stood = side;
    if (!versus && !winner.is_known) return std::nullopt;  // nobody could name it
    return FightResult{.winner = stood && (stood->is_known || !winner.is_known) ? *stood : winner,
                       .is_left = stood ? stood == &versus->left : now.winner == me};
}
