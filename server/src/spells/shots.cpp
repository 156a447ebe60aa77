#include "server/spells/shots.h"

#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/numbers.h"
#include "server/area_server.h"
#include "server/spells/flight_paths.h"
#include "server/spells/targets.h"
#include "server/spells/thrown_creatures.h"

namespace {

constexpr int sign(int value) { return (value > 0) - (value < 0); }

Sides::Aim aim_of(const ReleasedSpell& spell) {
    return spell.delivery == Delivery::SELF ? Sides::Aim::AT_ONESELF : Sides::Aim::AT_OTHERS;
}

}  // namespace

void Shots::fly(std::int64_t now_ms) {
    for (Shot& shot : std::exchange(_flying, {}))
        if (!_lands_by(now_ms, shot)) _flying.push_back(std::move(shot));
}

bool Shots::_lands_by(std::int64_t now_ms, Shot& shot) {
    while (now_ms >= shot.next_ms) {
        shot.next_ms += shot.step_ms;
        if (_step(shot)) return true;
    }
    return false;
}

bool Shots::_step(Shot& shot) {
    if (!shot.target.empty()) return _follow(shot);
    const ReleasedSpell& spell = *shot.spell;
    if (ComplexItem* met = shot.flown == 0 ? _met_at_hand(shot) : nullptr)
        return land(spell, shot.number, shot.at, {met}), true;
    if (shot.flown == shot.path.size()) return land(spell, shot.number, shot.at, {}), true;
    const Cell cell = shot.path[shot.flown++];
    const Step way = cell - std::exchange(shot.at, cell);
    const std::vector<ComplexItem*> near = Targets::within(_area, cell, 1);
    ComplexItem* met = _met_on(cell, spell, near);
    if (!met) met = _met_beside(shot, way, near);
    if (met) return land(spell, shot.number, met->grid_position, {met}), true;
    if (shot.flown < shot.path.size()) return false;
    return land(spell, shot.number, cell, {}), true;
}

// Nothing stands in the way of a spell that knows whom it wants.
bool Shots::_follow(Shot& shot) {
    ComplexItem* target = _area.find(shot.target);
    if (!target || target->grid_position.layer != shot.at.layer || !Targets::is_one(_area, *target))
        return land(*shot.spell, shot.number, shot.at, {}), true;
    if (shot.at != target->grid_position) {
        const Step way = target->grid_position - shot.at;
        shot.at = shot.at + Step{sign(way.dx), sign(way.dy)};
        --shot.steps_left;
    }
    if (shot.at == target->grid_position) return land(*shot.spell, shot.number, shot.at, {target}), true;
    if (shot.steps_left > 0) return false;
    return land(*shot.spell, shot.number, shot.at, {}), true;
}

// A foe on the caster's own cell. Friends there are in nobody's way.
ComplexItem* Shots::_met_at_hand(const Shot& shot) const {
    const ReleasedSpell& spell = *shot.spell;
    if (!spell.attacks || spell.delivery != Delivery::AHEAD) return nullptr;
    for (ComplexItem* body : Targets::within(_area, shot.at, 0))
        if (Sides::attack_lands_on(_area, spell.from, *body, Sides::Aim::AT_OTHERS)) return body;
    return nullptr;
}

ComplexItem* Shots::_met_on(const Cell& cell, const ReleasedSpell& spell, const std::vector<ComplexItem*>& near) const {
    for (ComplexItem* body : near) {
        if (body->grid_position != cell) continue;
        const Sides::Relation relation = Sides::relation(_area, spell.from, *body);
        if (relation != Sides::SELF && !(spell.attacks && relation == Sides::SIDE)) return body;
    }
    return nullptr;
}

// Who aims ahead need not aim well: whoever may be hurt right beside the way is struck.
ComplexItem* Shots::_met_beside(const Shot& shot, const Step& way, const std::vector<ComplexItem*>& near) const {
    const ReleasedSpell& spell = *shot.spell;
    if (!spell.attacks || spell.delivery != Delivery::AHEAD) return nullptr;
    const ComplexItem* caster = _area.find(spell.from.caster);
    for (ComplexItem* body : near) {
        const Cell& cell = body->grid_position;
        const Step aside = cell - shot.at;
        const bool is_behind = aside.dx * way.dx + aside.dy * way.dy < 0;
        const bool is_casters = cell.same_spot(spell.from.cell) || (caster && cell.same_spot(caster->grid_position));
        if (is_behind || is_casters || holds(shot.path, cell) || _met_on(cell, spell, near) != body) continue;
        if (Sides::attack_lands_on(_area, spell.from, *body, Sides::Aim::AT_OTHERS) &&
            !FlightPaths::flight(_area.grid, shot.at, cell).empty())
            return body;
    }
    return nullptr;
}

void Shots::land(const ReleasedSpell& spell, int number, const Cell& cell, const std::vector<ComplexItem*>& bodies) {
    const auto readable = _area.entities.keep_erased();
    Value hits = Value::array();
    bool spares_anyone = false;
    for (ComplexItem* body : bodies) {
        // The one before can have been its end.
        if (_area.find(body->id) != body || !Targets::is_one(_area, *body)) continue;
        const std::vector<Hit> its = _hit(spell, *body);
        spares_anyone = spares_anyone || its.empty();
        for (const Hit& hit : its) hits.push(hit.wire());
    }
    Value landed = Value::object({{"castId", spell.cast_id},
                                  {"spellId", spell.spell},
                                  {"shot", number},
                                  {"x", cell.x},
                                  {"y", cell.y},
                                  {"layer", cell.layer},
                                  {"at", Clock::wall_ms()},
                                  {"hits", std::move(hits)}});
    if (!spares_anyone && (!spell.attacks || Sides::harm_at(_area, spell.from.cell))) {
        const EntityId made = ThrownCreatures::land(_area, spell.effect.creature, spell.from.side.account, cell);
        if (!made.empty()) landed.set("made", made);
    }
    _area.outbox.to_all("spell_landed", landed);
}

std::vector<Hit> Shots::_hit(const ReleasedSpell& spell, ComplexItem& body) {
    if (!spell.attacks) return {_work_on(spell, body)};
    if (!Sides::attack_lands_on(_area, spell.from, body, aim_of(spell))) return {};
    const bool goes_back = body.id != spell.from.caster && _area.doing(body.id).statuses.holds(Statuses::REBOUND);
    if (!goes_back) return {_work_on(spell, body)};
    std::vector<Hit> hits(1);
    hits[0].body = body.id;
    hits[0].rebound = true;
    ComplexItem* caster = _area.find(spell.from.caster);
    if (caster && Targets::is_one(_area, *caster)) hits.push_back(_work_on(spell, *caster));
    return hits;
}

Hit Shots::_work_on(const ReleasedSpell& spell, ComplexItem& body) {
    std::string_view nature = Spells::spell_of(spell.spell).nature;
    const ComplexItem* caster = _area.find(spell.from.caster);
    if (caster && !caster->form.empty()) nature = Spells::strike_nature(nature, caster->nature, body.nature);
    const int damage = static_cast<int>(Numbers::round_half_away(spell.effect.damage.value_or(0)));
    return Hits::hit(_area, body, spell.effect, {damage, nature, "spell", spell.from.caster});
}
