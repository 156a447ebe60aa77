#include "server/rounds/melee.h"

#include <algorithm>

#include "rules/homes/house_rules.h"
#include "rules/homes/land_rules.h"
#include "rules/rounds/mini_game.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/bystanders.h"
#include "server/bodies/health.h"
#include "server/bodies/kills.h"
#include "server/creatures/creatures.h"
#include "server/creatures/kind_targets.h"
#include "server/creatures/prey_list.h"
#include "server/door/player_channel.h"
#include "server/rounds/arenas.h"
#include "server/rounds/combat.h"
#include "server/spells/targets.h"

namespace {

template <class Bodies>
ComplexItem* nearest_beside(const ComplexItem& striker, const Bodies& bodies) {
    ComplexItem* nearest = nullptr;
    const auto away = [&](const ComplexItem& body) { return chebyshev(striker.grid_position, body.grid_position); };
    for (ComplexItem* body : bodies)
        if (body->is_alive() && body->grid_position.layer == striker.grid_position.layer && away(*body) <= 1 &&
            (!nearest || away(*body) < away(*nearest)))
            nearest = body;
    return nearest;
}

}  // namespace

void Melee::strike(std::int64_t now_ms) {
    _foes.clear();
    _seen.clear();
    _sought_things.clear();
    std::vector<ComplexItem*> fallen, breathers;
    for (auto& [id, striker] : _area.entities) {
        const KindRow& kind = Kinds::row(striker.kind);
        if (kind.family == Family::TOWER || !striker.is_alive()) continue;
        const Side* foe = _foe_of(striker);
        const Strength strength = _strength_of(striker, foe != nullptr);
        if (strength.attack <= 0 || strength.every_sec <= 0) continue;
        if (_area.doing(id).statuses.holds(Statuses::FROZEN)) continue;
        if (HouseRules::is_visitor(_area.config.home_of, striker.account_id)) continue;

        ComplexItem* victim = _victim_of(striker, foe);
        if (!victim && kind.breath) breathers.push_back(&striker);
        if (!victim || Sides::are_kin(_area, id, Sides::of(striker), *victim)) continue;
        if (!_area.combat->is_ready(id, now_ms)) continue;
        _area.combat->wait(id, strength.every_sec, now_ms);
        const int blow = Spells::nature_damage(ComplexItem::damage_of(strength.attack, victim->defence), striker.nature,
                                               victim->nature);
        const int dealt = _area.health->take_damage(*victim, blow, id).dealt;
        _area.outbox.to_all("hit", Value::object({{"from", id}, {"to", victim->id}, {"damage", dealt}}));
        if (!victim->is_alive()) fallen.push_back(victim);
    }
    // One death can take others along.
    const auto is_here = [&](const ComplexItem* body) { return _area.find(body->id) == body; };
    for (ComplexItem* body : fallen)
        if (is_here(body)) Kills::kill(_area, *body, "blow");
    for (ComplexItem* body : breathers)
        if (is_here(body) && body->is_alive()) _area.creatures->breathe(*body, now_ms);
}

// In a duel, what a fighter owns goes for the other one.
const Side* Melee::_foe_of(const ComplexItem& striker) {
    if (!striker.account_id.empty() || striker.owner_account_id.empty() || !_area.arenas->any_duel()) return nullptr;
    const Side side = Sides::of(striker);
    const auto known = std::ranges::find(_foes, side, &std::pair<Side, Side>::first);
    if (known != _foes.end()) return &known->second;
    const auto duel = _area.arenas->duel_of(side);
    return duel ? &_foes.emplace_back(side, duel->foe).second : nullptr;
}

Melee::Strength Melee::_strength_of(const ComplexItem& striker, bool in_duel) const {
    const KindRow& made = Kinds::made_row(striker.kind);
    if (in_duel && made.duel_attack > 0) return {made.duel_attack, made.duel_attack_speed_sec};
    return {striker.attack, striker.attack_speed_sec};
}

// Only who is beside it.
ComplexItem* Melee::_victim_of(const ComplexItem& striker, const Side* foe) {
    if (!striker.account_id.empty()) return _hostile_beside(striker);
    if (foe) {
        auto seen = std::ranges::find(_seen, *foe, &std::pair<Side, std::vector<ComplexItem*>>::first);
        if (seen == _seen.end()) seen = _seen.emplace(_seen.end(), *foe, Targets::seen_of(_area, *foe));
        return nearest_beside(striker, seen->second);
    }
    if (const auto quarry = _area.creatures->quarry_of(striker))
        return _can_be_struck(striker, *quarry) ? *quarry : nullptr;
    const std::string& target = Kinds::row(striker.kind).targets;
    if (target.empty() || !striker.owner_account_id.empty()) return nullptr;
    if (ComplexItem* sought = _sought(target); _can_be_struck(striker, sought)) return sought;
    ComplexItem* in_its_way = _area.find(_area.creatures->barrier_of(striker));
    return _can_be_struck(striker, in_its_way) ? in_its_way : nullptr;
}

bool Melee::_can_be_struck(const ComplexItem& striker, const ComplexItem* victim) const {
    if (!victim || !victim->is_alive() || !AreaServer::is_present(*victim)) return false;
    const Doing& doing = _area.doing(victim->id);
    return !doing.dying && !doing.statuses.holds(Statuses::INVISIBLE) &&
           victim->grid_position.layer == striker.grid_position.layer &&
           MiniGame::in_melee_reach(striker.grid_position, victim->grid_position);
}

ComplexItem* Melee::_sought(std::string_view kind) {
    const auto known = std::ranges::find(_sought_things, kind, &std::pair<std::string_view, ComplexItem*>::first);
    if (known != _sought_things.end() && (!known->second || known->second->is_alive())) return known->second;
    ComplexItem* first = KindTargets::first_of(_area, kind);
    if (known != _sought_things.end()) return known->second = first;
    return _sought_things.emplace_back(kind, first).second;
}

// Players who are here strike what would strike them, and never each other.
ComplexItem* Melee::_hostile_beside(const ComplexItem& player) const {
    if (!AreaServer::is_present(player) || !_area.channel->driver_of(player.id) || _area.prey->is_spared(player.id))
        return nullptr;
    const bool is_visitor = LandRules::is_visitor(_area.config.land_of, player.account_id);
    std::vector<ComplexItem*> hostile = _area.bystanders->around(player.grid_position, 1);
    std::erase_if(hostile, [&](const ComplexItem* body) {
        const bool is_wild = body->owner_account_id.empty() && Kinds::row(body->kind).is_hostile();
        const bool bites = is_visitor && body->attack > 0 && LandRules::is_resident(_area.config.land_of, *body);
        return !body->account_id.empty() || !(is_wild || bites) ||
               _area.doing(body->id).statuses.holds(Statuses::INVISIBLE);
    });
    return nearest_beside(player, hostile);
}
