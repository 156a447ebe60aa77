#include "server/spells/battle_casts.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "rules/spells/side_effect_rules.h"
#include "rules/spells/spells.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/rounds/arenas.h"
#include "server/spells/body_statuses.h"
#include "server/spells/flight_paths.h"
#include "server/spells/spell_desk.h"
#include "server/spells/targets.h"

namespace {

std::int64_t step_ms(const SpellEffect& effect) {
    constexpr double LONGEST = 1e9;
    const double speed = effect.speed.value_or(0);
    return speed > 0 ? static_cast<std::int64_t>(Numbers::hold_between(1000 / speed, 1.0, LONGEST)) : 1;
}

// Only what is thrown comes in numbers.
int count_of(const SpellEffect& effect) { return effect.creature.empty() ? 0 : effect.count.value_or(0); }

Value wire_of(const Shot& shot) {
    Value row = Value::object({{"shot", shot.number}});
    if (!shot.target.empty()) {
        row.set("targetId", shot.target);
        return row;
    }
    Value& path = row.set("path", Value::array());
    for (const Cell& cell : shot.path) path.push(Value::object({{"x", cell.x}, {"y", cell.y}}));
    return row;
}

}  // namespace

bool BattleCasts::must_wait(const ComplexItem& caster) const {
    const std::int64_t* ready_ms = _ready_ms.find(caster.id);
    return ready_ms && Clock::now_ms() < *ready_ms;
}

void BattleCasts::start_waiting(const ComplexItem& caster, const std::string& spell) {
    _ready_ms.set(caster.id, Clock::now_ms() + Clock::ms_of(Spells::cast_every_sec_of(spell)));
}

std::string BattleCasts::next_cast_id() { return Text::format("cast-%d", ++_casts); }

Judged BattleCasts::judge(const CastWish& wish) {
    if (!wish.cauldron && must_wait(wish.caster))
        return Refusal{"TOO_SOON", "Not so fast — give the last spell a moment"};
    if (const auto refusal = _refusal(wish.caster, wish.spell)) return *refusal;
    return BattleCast{wish.caster.grid_position, wish.numbers.effect};
}

std::optional<Refusal> BattleCasts::_refusal(ComplexItem& caster, const std::string& id) {
    const SpellRow& spell = Spells::spell_of(id);
    const Delivery delivery = spell.delivery;
    const Cell& cell = caster.grid_position;
    if (_area.arenas->holds_still(caster)) return Refusal::duel_begins();
    const bool needs_someone = SideEffectRules::is_disguise(id) && SideEffectRules::needs_someone(delivery);
    if (needs_someone && _to_disguise(caster, delivery).empty())
        return Refusal{SideEffectRules::NO_ONE_REASON, std::string(SideEffectRules::NO_ONE_MESSAGE)};
    if (delivery == Delivery::HOMING && !Targets::for_homing(_area, {caster.id, Sides::of(caster), cell}, id, cell))
        return Refusal{"NO_ONE", "No one in reach"};
    if (delivery == Delivery::SELF && spell.effect.heal.value_or(0) >= 1 && caster.hp_max > 0 && caster.is_whole())
        return Refusal{"FULL_HEALTH", "You're already at full health"};
    return std::nullopt;
}

void BattleCasts::carry_out(const PaidSpell& paid, const BattleCast& cast) {
    const auto readable = _area.entities.keep_erased();
    ComplexItem* body = _area.spell_desk->caster_of(paid);
    if (!body) return _area.spell_desk->call_off(paid, Refusal::gone());
    ComplexItem& caster = *body;
    start_waiting(caster, paid.spell);
    const bool attacks = Spells::is_attack(paid.spell);
    _area.statuses->end(caster, Statuses::DISGUISED);
    if (attacks) _area.statuses->end(caster, Statuses::INVISIBLE);

    const Delivery delivery = Spells::spell_of(paid.spell).delivery;
    const CastFrom from{caster.id, Sides::of(caster), cast.cell};
    const auto spell = std::make_shared<const ReleasedSpell>(
        ReleasedSpell{next_cast_id(), paid.spell, from, delivery, attacks, cast.effect});
    Release release = _set_out(caster, spell);
    _area.spell_desk->tell_done(paid, Value::object({{"castId", spell->cast_id}}));
    _announce(caster, *spell, release.shots);
    for (Shot& shot : release.shots) _area.shots->send(std::move(shot));
    for (const Landing& landing : release.landings)
        _area.shots->land(*spell, landing.number, landing.cell, landing.bodies);
}

BattleCasts::Release BattleCasts::_set_out(ComplexItem& caster, const std::shared_ptr<const ReleasedSpell>& spell) {
    const SpellEffect& effect = spell->effect;
    const Delivery delivery = spell->delivery;
    const Cell& from = caster.grid_position;
    const Way facing = _area.doing(caster.id).facing;
    const int thrown = count_of(effect), count = std::max(1, thrown);
    Release release;
    const auto send = [&](int number) -> Shot& {
        Shot& shot = release.shots.emplace_back();
        shot.spell = spell;
        shot.number = number;
        shot.at = from;
        shot.step_ms = step_ms(effect);
        shot.next_ms = Clock::now_ms() + shot.step_ms;
        return shot;
    };

    if (SideEffectRules::is_disguise(spell->spell)) {
        release.landings.push_back(_disguise(caster, *spell));
        return release;
    }
    switch (delivery) {
        case Delivery::SELF:
            for (int i = 0; i < count; ++i) release.landings.push_back({i, from, {&caster}});
            break;
        case Delivery::AREA: {
            if (thrown == 0) release.landings.push_back({0, from, _all_around(*spell, from)});
            const int radius = effect.radius.value_or(0);
            for (int i = 0; i < thrown; ++i)
                send(i).path =
                    FlightPaths::flight(_area.grid, from, FlightPaths::around(from, facing, radius, i, thrown));
            break;
        }
        case Delivery::AHEAD: {
            const int range = effect.range.value_or(0);
            for (int i = 0; i < count; ++i)
                send(i).path =
                    FlightPaths::flight(_area.grid, from, FlightPaths::fanned(from, facing, range, i, count));
            break;
        }
        case Delivery::HOMING: {
            const ComplexItem* target = Targets::for_homing(_area, spell->from, spell->spell, from);
            if (!target) release.landings.push_back({0, from, {}});  // gone since the cast was asked for
            // It can go as far as it has looked, whatever the recipe.
            const int range =
                std::max(effect.range.value_or(0), Spells::spell_of(spell->spell).effect.range.value_or(0));
            for (int i = 0; target && i < count; ++i) {
                Shot& shot = send(i);
                shot.target = target->id;
                shot.steps_left = 2 * range;
            }
            break;
        }
        case Delivery::NONE:
        case Delivery::NEAR:
        case Delivery::FAR:
        case Delivery::BURST:
            break;  // no battle spell is sent like this
    }
    return release;
}

std::vector<ComplexItem*> BattleCasts::_to_disguise(ComplexItem& caster, Delivery delivery) {
    return Targets::for_disguise(_area, caster, delivery, [this](const ComplexItem& body) {
        const std::int64_t* seen_until_ms = _seen_until_ms.find(body.id);
        return !seen_until_ms || Clock::now_ms() >= *seen_until_ms;
    });
}

// Players can end theirs. All others are seen for a while before the next: newcomers look for some of them.
BattleCasts::Landing BattleCasts::_disguise(ComplexItem& caster, const ReleasedSpell& spell) {
    constexpr std::int64_t SEEN_MS = 60'000;
    std::vector<ComplexItem*> bodies = _to_disguise(caster, spell.delivery);
    const std::int64_t ends_ms = Clock::now_ms() + Clock::ms_of(spell.effect.seconds.value_or(0));
    for (const ComplexItem* body : bodies)
        if (!_area.channel->driver_of(body->id)) _seen_until_ms.set(body->id, ends_ms + SEEN_MS);
    const bool is_elsewhere = SideEffectRules::needs_someone(spell.delivery) && !bodies.empty();
    const Cell cell = (is_elsewhere ? *bodies.front() : caster).grid_position;
    return {0, cell, std::move(bodies)};
}

std::vector<ComplexItem*> BattleCasts::_all_around(const ReleasedSpell& spell, const Cell& centre) {
    std::vector<ComplexItem*> bodies = Targets::within(_area, centre, spell.effect.radius.value_or(0));
    if (!spell.attacks)
        std::erase_if(bodies, [&](const ComplexItem* body) { return !Sides::help_reaches(_area, spell.from, *body); });
    return bodies;
}

void BattleCasts::_announce(const ComplexItem& caster, const ReleasedSpell& spell, const std::vector<Shot>& shots) {
    const Cell& cell = caster.grid_position;
    const int radius = SideEffectRules::is_disguise(spell.spell)
                           ? (spell.delivery == Delivery::BURST ? Spells::side_reach(Delivery::BURST) : 0)
                           : spell.effect.radius.value_or(0);
    Value rows = Value::array();
    for (const Shot& shot : shots) rows.push(wire_of(shot));
    _area.outbox.to_all("spell_cast", Value::object({{"castId", spell.cast_id},
                                                     {"spellId", spell.spell},
                                                     {"casterId", caster.id},
                                                     {"delivery", word_of(spell.delivery)},
                                                     {"x", cell.x},
                                                     {"y", cell.y},
                                                     {"layer", cell.layer},
                                                     {"facing", word_of(_area.doing(caster.id).facing)},
                                                     {"speed", spell.effect.speed.value_or(0)},
                                                     {"radius", radius},
                                                     {"at", Clock::wall_ms()},
                                                     {"shots", std::move(rows)}}));
    Log::line("[world %s] %s cast %s (%s) from %d,%d", _area.settings.area_id, caster.id, spell.spell,
              word_of(spell.delivery), cell.x, cell.y);
}
