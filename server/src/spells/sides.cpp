#include "server/spells/sides.h"

#include "rules/rounds/duel_rules.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/creatures/hunters.h"
#include "server/rounds/arenas.h"

namespace {

// Between two players, or what is theirs.
bool are_foes(const AreaServer& area, const CastFrom& from, const ComplexItem& target) {
    const Region* here = area.region_at(from.cell);
    if (here && DuelRules::is_duel(*here)) {
        const auto duel = area.arenas->duel_of(from.side);
        if (!duel || duel->region != here->id) return false;
        const bool is_stray = !here->rect.holds(target.grid_position);
        return Sides::of(target) == duel->foe || (is_stray && here->pvp);
    }
    if (here && DuelRules::is_ffa(*here)) return here->pvp && here->rect.holds(target.grid_position);
    const Region* there = area.region_at(target.grid_position);
    return !(there && DuelRules::is_ffa(*there)) && Sides::pvp_at(area, from.cell);
}

}  // namespace

Side Sides::of(const ComplexItem& thing) {
    if (!thing.account_id.empty()) return Side::of_player(thing.account_id);
    if (!thing.owner_account_id.empty()) return Side::of_player(thing.owner_account_id);
    const KindRow& kind = Kinds::row(thing.kind);
    const bool is_hostile = kind.family == Family::CREATURE && (kind.is_hostile() || Hunters::hunts_players(thing));
    return {is_hostile ? Side::HOSTILE : Side::NOBODYS, {}};
}

bool Sides::harm_at(const AreaServer& area, const Cell& cell) {
    const Region* region = area.region_at(cell);
    return region ? region->harm : area.config.harm;
}

bool Sides::pvp_at(const AreaServer& area, const Cell& cell) {
    const Region* region = area.region_at(cell);
    return region ? region->pvp : area.config.pvp;
}

Sides::Relation Sides::relation(const AreaServer& area, const CastFrom& from, const ComplexItem& target) {
    if (target.id == from.caster) return SELF;
    const Side side = of(target);
    if (side.whose == Side::NOBODYS || from.side.whose == Side::NOBODYS) return NONE;
    if (side == from.side) return SIDE;
    const bool is_hunt = side.whose == Side::HOSTILE || from.side.whose == Side::HOSTILE;
    return is_hunt || are_foes(area, from, target) ? ENEMY : FRIEND;
}

bool Sides::are_kin(const AreaServer& area, const EntityId& attacker, const Side& side, const ComplexItem& target) {
    const ComplexItem *wild = &target, *player = nullptr;
    if (!target.account_id.empty()) {
        wild = area.find(attacker);
        player = &target;
        if (!wild || !wild->account_id.empty() || !wild->owner_account_id.empty()) return false;
    } else if (side.whose == Side::PLAYERS) {
        player = area.body_of(side.account);
    }
    return player && Kinds::is_kin(player->form, wild->kind);
}

bool Sides::attack_lands_on(const AreaServer& area, const CastFrom& from, const ComplexItem& target, Aim aim) {
    if (!harm_at(area, from.cell) || are_kin(area, from.caster, from.side, target)) return false;
    const Relation relation = Sides::relation(area, from, target);
    return relation == ENEMY || (relation == SELF && aim == Aim::AT_ONESELF);
}

bool Sides::help_reaches(const AreaServer& area, const CastFrom& from, const ComplexItem& target) {
    const Relation relation = Sides::relation(area, from, target);
    if (relation != ENEMY) return relation != NONE;
    const Side side = of(target);
    const auto duel = area.arenas->duel_of(from.side);
    return side.whose != Side::HOSTILE && from.side.whose != Side::HOSTILE && !(duel && duel->foe == side);
}
