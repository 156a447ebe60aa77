#include "server/spells/brew_results.h"

#include <utility>
#include <variant>
#include <vector>

#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/homes/house_rules.h"
#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/bodies/health.h"
#include "server/bodies/kills.h"
#include "server/homes/land_casts.h"
#include "server/realm/recipe_choices.h"
#include "server/spells/body_statuses.h"
#include "server/spells/brewed_spells.h"
#include "server/spells/cast_places.h"
#include "server/spells/hits.h"
#include "server/spells/spell_desk.h"
#include "server/spells/targets.h"

BrewResults::Outcome BrewResults::of(const Brew& brew, const EntityId& cauldron, const Cell& cell) {
    Outcome outcome{Value::object(
        {{"cauldronId", cauldron}, {"by", brew.brewer}, {"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}})};
    const BrewRules::Reading reading = BrewRules::read(brew.tosses);
    ComplexItem* brewer = _area.find(brew.brewer);
    if (reading.state == BrewRules::State::COMPLETE) {
        _brew_spell(outcome, brew.receipts, reading, brewer, cell);
        _area.brewed_spells->note(brew.brewer, {reading.spell_id, reading.fills});
        _area.recipe_choices->learn(brew.brewer, reading.spell_id, reading.fills);
    } else {
        _go_off(outcome, reading, {brew.brewer, brewer ? Sides::of(*brewer) : Side(), cell});
        _area.brewed_spells->forget(brew.brewer);
    }
    _note(brew, cell, outcome);
    return outcome;
}

void BrewResults::_brew_spell(Outcome& outcome, const std::vector<Value>& receipts, const BrewRules::Reading& reading,
                              ComplexItem* brewer, const Cell& cell) {
    const std::string& spell = reading.spell_id;
    outcome.told.set("spellId", spell);
    outcome.told.set("fills", SpellRecipes::wire_of(reading.fills));
    const auto fizzle = [&](const Refusal& refusal) {
        outcome.told.set("kind", "fizzle");
        outcome.told.set("reason", refusal.reason);
        outcome.told.set("message", refusal.message);
    };
    if (const auto refusal = _refusal(brewer, spell)) return fizzle(*refusal);
    Judged judged = _area.spell_desk->judge({.caster = *brewer,
                                             .spell = spell,
                                             .recipe = SpellRecipes::filled(spell, reading.fills),
                                             .numbers = Spells::scaled_effect(spell, reading.fills),
                                             .cauldron = cell});
    if (const auto* refusal = std::get_if<Refusal>(&judged)) return fizzle(*refusal);
    outcome.told.set("kind", "spell");
    outcome.effect = [this, paid = PaidSpell{spell, brewer->id, brewer->account_id, receipts, true},
                      cast = std::get<Cast>(std::move(judged))] { _area.spell_desk->carry_out(paid, cast); };
}

std::optional<Refusal> BrewResults::_refusal(const ComplexItem* brewer, const std::string& spell) const {
    if (!brewer || !brewer->is_alive() || _area.doing(brewer->id).dying) return Refusal::gone();
    if (HouseRules::is_visitor(_area.config.home_of, brewer->account_id))
        return Refusal{"VISITOR", std::string(HouseRules::VISITOR_MESSAGE)};
    if (auto refusal = LandCasts::rooting_refusal(_area, *brewer, spell)) return refusal;
    if (auto refusal = LandCasts::owner_refusal(_area, *brewer, spell)) return refusal;
    if (auto refusal = CastPlaces::refusal(_area, spell, brewer->grid_position)) return refusal;
    if (is_frozen(_area.doing(brewer->id).statuses, Clock::now_ms())) return Refusal::frozen();
    return std::nullopt;
}

void BrewResults::_go_off(Outcome& outcome, const BrewRules::Reading& reading, const CastFrom& from) {
    const BrewRules::Accident accident = BrewRules::accident_of(reading.blast_kw, reading.look_kw);
    std::vector<EntityId> dead;
    Value& told = outcome.told;
    told.set("kind", "accident");
    told.set("blastKw", reading.blast_kw);
    told.set("lookKw", reading.look_kw);
    told.set("reach", accident.reach);
    told.set("hurts", accident.hurts);
    told.set("damage", accident.damage);
    told.set("who", word_of(reading.who));
    told.set("seconds", accident.seconds);
    told.set("hits", _blast(from, accident, dead));
    ComplexItem* brewer = _area.find(from.caster);
    told.set("tinted", brewer ? _colour(*brewer, reading.who, accident) : Value::array());
    outcome.effect = [this, dead = std::move(dead)] {
        for (const EntityId& id : dead)
            if (ComplexItem* body = _area.find(id)) Kills::kill(_area, *body, "cauldron");
    };
}

Value BrewResults::_blast(const CastFrom& from, const BrewRules::Accident& accident, std::vector<EntityId>& dead) {
    Value hits = Value::array();
    if (accident.damage <= 0) return hits;
    for (ComplexItem* body : Targets::within(_area, from.cell, accident.reach)) {
        if (!_is_hurt(from, *body)) continue;
        const Health::Damage done = _area.health->take_damage(*body, accident.damage, from.caster);
        Hit hit;
        hit.body = body->id;
        hit.damage = done.dealt;
        hit.soaked = done.soaked;
        hit.died = !body->is_alive();
        if (hit.died) dead.push_back(body->id);
        hits.push(hit.wire());
    }
    return hits;
}

// Brewers can always hurt themselves, others only where that is allowed.
bool BrewResults::_is_hurt(const CastFrom& from, const ComplexItem& body) const {
    if (body.account_id.empty()) return Sides::harm_at(_area, from.cell);
    return body.id == from.caster || Sides::attack_lands_on(_area, from, body, Sides::Aim::AT_OTHERS);
}

// It never goes off without colouring somebody.
Value BrewResults::_colour(ComplexItem& brewer, Delivery who, const BrewRules::Accident& accident) {
    std::vector<ComplexItem*> bodies = Targets::for_disguise(_area, brewer, who);
    if (bodies.empty()) bodies = {&brewer};
    Value coloured = Value::array();
    for (ComplexItem* body : bodies) {
        if (!body->is_alive() || _area.doing(body->id).dying) continue;
        _area.statuses->give(*body, {.id = Statuses::TINTED,
                                     .ms = Clock::ms_of(accident.seconds),
                                     .data = Value::object({{"kw", accident.tint}})});
        coloured.push(body->id);
    }
    return coloured;
}

void BrewResults::_note(const Brew& brew, const Cell& cell, const Outcome& outcome) {
    const Value tosses = Value::array(brew.tosses);
    const std::string& kind = text_of(outcome.told, "kind");
    Log::line("[world %s] %s brewed %s at %d,%d: %s", _area.settings.area_id, brew.brewer, Json::write(tosses), cell.x,
              cell.y, kind);
    const ComplexItem* brewer = _area.find(brew.brewer);
    if (!brewer || brewer->account_id.empty() || _area.settings.standalone()) return;
    Value log = Value::object({{"accountId", brewer->account_id}, {"kind", kind}, {"seq", tosses}});
    if (outcome.told.has("spellId")) log.set("spellId", outcome.told["spellId"]);
    _area.outbox.to_director("brew_log", std::move(log));
}
