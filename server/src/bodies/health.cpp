/*
 * Takes hit points from bodies and gives them back. take_damage() only counts, and hurt_player()
 * adds the death that may follow for a player. Two tables of due times drive tick(): one burns
 * whoever stands in lava, the other gives back a point at a time until the body is whole.
 */
#include "server/bodies/health.h"

#include <algorithm>

#include "core/clock.h"
#include "rules/bodies/death_rules.h"
#include "rules/homes/land_rules.h"
#include "server/area_server.h"
#include "server/bodies/dying.h"
#include "server/bodies/resting.h"
#include "server/rounds/arenas.h"
#include "server/spells/body_statuses.h"

// Leaves a victim at 0 hit points where it is; what becomes of it is up to the caller. An empty
// Damage means that nothing was done.
Health::Damage Health::take_damage(ComplexItem& victim, int amount, const EntityId& by) {
    if (victim.hp_max <= 0 || amount <= 0 || victim.hp <= 0 || _area.doing(victim.id).dying) return {};
    if (LandRules::unhurt(_area.config.land_of, victim.account_id)) return {};
    // The features hear of the blow even if the arena then lets it do nothing.
    for (Feature* feature : _area.features) feature->struck(victim, by);
    if (_area.arenas->holds_still(victim)) return {};
    const int soaked = _area.statuses->soak(victim, amount);
    // Dealt is never more than the victim had left: with 5 hit points, a blow of 9 of which 2 are
    // soaked deals 5, not 7.
    const Damage damage{std::min(victim.hp, amount - soaked), soaked};
    victim.hp -= damage.dealt;
    if (damage.dealt > 0) _area.statuses->end(victim, Statuses::INVISIBLE);
    if (victim.account_id.empty()) return damage;
    // Each blow puts the next healing off by a full turn, unlike heal_within(), which keeps the
    // earlier time.
    _heal_due_ms.set(victim.id, Clock::now_ms() + DeathRules::HEAL_EVERY_MS);
    _area.resting->get_up(victim);
    return damage;
}

void Health::hurt_player(ComplexItem& body, int damage, std::string_view cause) {
    if (body.account_id.empty()) return;
    if (take_damage(body, damage).dealt > 0 && body.hp <= 0) _area.dying->die(body, cause);
}

void Health::touch_ground(ComplexItem& body) {
    const Doing& doing = _area.doing(body.id);
    if (body.account_id.empty() || doing.dying || doing.flight_level) return;
    if (!_area.grid.is_lava(body.grid_position)) return void(_lava_due_ms.erase(body.id));
    // Set before the hurt: if the body dies of it, die() clears the entry through forget(), and
    // setting it afterwards would bring it back.
    _lava_due_ms.set(body.id, Clock::now_ms() + DeathRules::LAVA_STAND_EVERY_MS);
    hurt_player(body, DeathRules::LAVA_STEP_DAMAGE, "lava");
}

// Away, a body mends more slowly.
void Health::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* /*grant*/) {
    if (body.hp <= 0) return;
    if (body.away_at_unix_ms > 0)
        body.hp = DeathRules::healed_after(body.hp, body.hp_max, Clock::wall_ms() - body.away_at_unix_ms);
    heal_within(body, DeathRules::HEAL_EVERY_MS);
}

void Health::heal_within(const ComplexItem& body, std::int64_t ms) {
    if (body.hp <= 0 || body.is_whole()) return;
    const std::int64_t due_ms = Clock::now_ms() + ms;
    const std::int64_t* known = _heal_due_ms.find(body.id);
    // The earlier time wins: a body due in 2 seconds stays so when asked to heal within 5.
    _heal_due_ms.set(body.id, known ? std::min(*known, due_ms) : due_ms);
}

void Health::forget(const EntityId& body) {
    _lava_due_ms.erase(body);
    _heal_due_ms.erase(body);
}

void Health::tick() {
    const std::int64_t now_ms = Clock::now_ms();
    _burn_who_stands(now_ms);
    _mend(now_ms);
}

void Health::_burn_who_stands(std::int64_t now_ms) {
    for (auto& [id, due_ms] : _lava_due_ms) {
        ComplexItem& body = *_area.find(id);
        if (!_area.grid.is_lava(body.grid_position) || _area.doing(id).flight_level) {
            _lava_due_ms.erase(id);
        } else if (now_ms >= due_ms) {
            // Written first, as hurt_player() can end in a death that erases the very entry due_ms
            // refers to.
            due_ms = now_ms + DeathRules::LAVA_STAND_EVERY_MS;
            hurt_player(body, DeathRules::LAVA_STAND_DAMAGE, "lava");
        }
    }
}

// Who is away mends on coming back.
void Health::_mend(std::int64_t now_ms) {
    for (auto& [id, due_ms] : _heal_due_ms) {
        ComplexItem& body = *_area.find(id);
        if (body.is_whole()) {
            _heal_due_ms.erase(id);
        } else if (now_ms >= due_ms && AreaServer::is_present(body)) {
            ++body.hp;
            // The pose decides how long the next point takes, so it is asked anew each time.
            due_ms = now_ms + DeathRules::heal_every_ms(_area.resting->pose_of(id));
        }
    }
}
