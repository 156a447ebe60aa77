#include "server/rounds/towers.h"

#include <algorithm>

#include "core/clock.h"
#include "core/log.h"
#include "core/numbers.h"
#include "rules/rounds/duel_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/bystanders.h"
#include "server/bodies/kills.h"
#include "server/rounds/arenas.h"
#include "server/rounds/combat.h"
#include "server/spells/hits.h"
#include "server/spells/sides.h"
#include "server/spells/targets.h"

namespace {

// As the rules of towers know it.
std::string word_of(const Side& side) {
    return side.whose == Side::PLAYERS ? "acct:" + side.account : side.whose == Side::HOSTILE ? "hostile" : "";
}

TowerRules::Numbers numbers_of(const ComplexItem& tower) {
    const SpellRow* spell = tower.tower_spec ? &Spells::spell_of(tower.tower_spec->spell) : nullptr;
    return TowerRules::numbers(tower.tower_spec, spell ? spell->tower : std::nullopt, Kinds::row(tower.kind).range,
                               tower.attack_speed_sec, tower.attack);
}

// The free-for-all that a cell lies in; "" for none.
std::string free_for_all_at(const AreaServer& area, const Cell& cell) {
    const Region* region = area.region_at(cell);
    return region && DuelRules::is_ffa(*region) ? region->id : "";
}

}  // namespace

void Towers::strike(std::int64_t now_ms) {
    _let_due_fall();
    std::optional<Bodies> bodies;  // as they were when the first tower looked
    for (auto& [id, tower] : _area.entities) {
        if (Kinds::row(tower.kind).family != Family::TOWER || !_area.combat->is_ready(id, now_ms)) continue;
        if (!tower.is_alive() || (tower.tower_spec && tower.tower_spec->blocks)) continue;
        if (_area.doing(id).statuses.holds(Statuses::FROZEN)) continue;
        const TowerRules::Numbers numbers = numbers_of(tower);
        if (numbers.reach <= 0 || numbers.every_sec <= 0) continue;
        const auto is_one = [&](const ComplexItem* body) { return Targets::is_one(_area, *body); };
        if (std::ranges::none_of(_area.bystanders->around(tower.grid_position, numbers.reach), is_one)) continue;
        const TowerRules::Striker striker = _striker(tower, numbers);
        if (numbers.attack && !striker.harm) continue;

        if (!bodies) bodies = _bodies();
        const TowerRules::Candidate* target = TowerRules::target(striker, *bodies);
        if (!target) continue;
        _area.combat->wait(id, numbers.every_sec, now_ms);
        _hit(tower, numbers, (*bodies)[static_cast<std::size_t>(target - bodies->data())]);
    }
}

void Towers::_let_due_fall() {
    std::int64_t now_ms = 0;  // read when somebody has to know
    for (auto& [id, thing] : _area.entities) {
        if (!thing.tower_spec || !thing.tower_spec->expires_at) continue;
        if (now_ms == 0) now_ms = Clock::wall_ms();
        if (!TowerRules::expired(thing.tower_spec, now_ms)) continue;
        Log::line("[world %s] %s's time is up", _area.settings.area_id, id);
        Kills::kill(_area, thing, "expired");
    }
}

Towers::Bodies Towers::_bodies() const {
    Bodies bodies;
    for (const auto& [id, thing] : _area.entities) {
        if (!Targets::is_one(_area, thing)) continue;
        const bool is_wild = thing.account_id.empty() && thing.owner_account_id.empty();
        bodies.push_back({.id = id,
                          .cell = thing.grid_position,
                          .alive = true,
                          .held = _area.arenas->holds_still(thing),
                          .invisible = _area.doing(id).statuses.holds(Statuses::INVISIBLE),
                          .hostile = is_wild && Kinds::row(thing.kind).is_hostile(),
                          .side = word_of(Sides::of(thing)),
                          .kind = thing.kind,
                          .ffa = free_for_all_at(_area, thing.grid_position),
                          .whole = thing.is_whole()});
    }
    return bodies;
}

TowerRules::Striker Towers::_striker(const ComplexItem& tower, const TowerRules::Numbers& numbers) const {
    const Cell& cell = tower.grid_position;
    const AccountId& owner = tower.owner_account_id;
    TowerRules::Striker striker{.cell = cell,
                                .reach = numbers.reach,
                                .attack = numbers.attack,
                                .harm = numbers.attack && Sides::harm_at(_area, cell),
                                .owner = owner,
                                .foe = {},
                                .ffa = {},
                                .spares = {},
                                .only_heals = numbers.strike.only_heals()};
    if (owner.empty()) return striker;
    if (const auto duel = _area.arenas->duel_of(Side::of_player(owner))) striker.foe = word_of(duel->foe);
    if (numbers.attack && Sides::pvp_at(_area, cell)) striker.ffa = free_for_all_at(_area, cell);
    if (const ComplexItem* body = _area.body_of(owner)) striker.spares = body->form;
    return striker;
}

void Towers::_hit(const ComplexItem& tower, const TowerRules::Numbers& numbers, TowerRules::Candidate& target) {
    ComplexItem* body = _area.find(target.id);
    if (!body) return;
    const std::string nature = tower.tower_spec ? Spells::spell_of(tower.tower_spec->spell).nature : "";
    const int strength = static_cast<int>(Numbers::round_half_away(numbers.strike.damage.value_or(0)));
    const int damage = strength > 0 ? ComplexItem::damage_of(strength, body->defence) : 0;
    const Hit hit = Hits::hit(_area, *body, numbers.strike, {damage, nature, "blow", tower.id});
    _area.combat->tell_bolt(tower.id, numbers.type, hit);
    // The next tower finds it as it is now.
    target.alive = _area.find(target.id) == body && Targets::is_one(_area, *body);
    target.invisible = target.alive && _area.doing(target.id).statuses.holds(Statuses::INVISIBLE);
    target.whole = target.alive && body->is_whole();
}
