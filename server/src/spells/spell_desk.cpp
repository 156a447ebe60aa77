#include "server/spells/spell_desk.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "rules/homes/house_rules.h"
#include "rules/spells/side_effect_rules.h"
#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/creatures/prey_list.h"
#include "server/door/player_channel.h"
#include "server/homes/land_casts.h"
#include "server/people/watchers.h"
#include "server/spells/arms_casts.h"
#include "server/spells/battle_casts.h"
#include "server/spells/cast_places.h"
#include "server/spells/form_casts.h"
#include "server/spells/ground_casts.h"
#include "server/spells/payments.h"
#include "server/spells/thing_casts.h"
#include "server/things/floats.h"

namespace {

// Whose road a cast is.
BattleCasts& road_of(AreaServer& area, const BattleCast&) { return *area.battle_casts; }
ThingCasts& road_of(AreaServer& area, const ThingCast&) { return *area.thing_casts; }
ArmsCasts& road_of(AreaServer& area, const ArmsCast&) { return *area.arms_casts; }
GroundCasts& road_of(AreaServer& area, const GroundCast&) { return *area.ground_casts; }
FormCasts& road_of(AreaServer& area, const FormCast&) { return *area.form_casts; }

}  // namespace

Aim Aim::read(const Value& message, int layer) {
    if (!message.has("x") && !message.has("y")) return {};
    const auto x = message["x"].whole<int>(), y = message["y"].whole<int>();
    if (!x || !y) return {NONSENSE, {}};
    constexpr int FAR_OUT = 1'000'000;
    return {CELL, {std::clamp(*x, -FAR_OUT, FAR_OUT), std::clamp(*y, -FAR_OUT, FAR_OUT), layer}};
}

SpellDesk::SpellDesk(AreaServer& area) : _area(area) {
    area.from_players.on("cast_spell", [this](Peer& peer, const Value& payload) {
        ComplexItem* body = _area.body_of(peer);
        if (!body) return;
        if (!payload["spellId"].is_text())
            return _area.outbox.refuse(peer, "BAD_PAYLOAD", "cast_spell needs a spellId string");
        cast(*body, text_of(payload, "spellId"), Aim::read(payload, body->grid_position.layer));
    });
}

void SpellDesk::cast(ComplexItem& caster, const std::string& spell, const Aim& aim) {
    const auto refuse = [&](const Refusal& refusal) { _refuse(caster.account_id, spell, refusal); };
    if (const auto refusal = _refusal(caster, spell)) return refuse(*refusal);
    const Peer* peer = _area.channel->driver_of(caster.id);
    const SpellFills fills = peer ? SpellFills::read(peer->account.spell_fills[spell]) : SpellFills();
    const CastWish wish{caster, spell, SpellRecipes::recipe(spell, fills), SpellRecipes::effect(spell, fills), aim};
    Judged judged = judge(wish);
    if (const auto* refusal = std::get_if<Refusal>(&judged)) return refuse(*refusal);
    if (_area.settings.standalone()) return refuse({"NOT_HERE", "Nobody to spend the ingredients with"});
    _area.prey->has_acted(caster.id);
    _pay_for(wish, std::get<Cast>(std::move(judged)));
}

std::optional<Refusal> SpellDesk::_refusal(const ComplexItem& caster, const std::string& spell) const {
    if (HouseRules::is_visitor(_area.config.home_of, caster.account_id))
        return Refusal{"VISITOR", std::string(HouseRules::VISITOR_MESSAGE)};
    if (!Spells::has_spell(spell)) return Refusal{"NO_SUCH_SPELL", "No such spell"};
    if (_area.floats->swims(caster)) return Refusal::swimming();
    if (auto refusal = LandCasts::rooting_refusal(_area, caster, spell)) return refusal;
    if (auto refusal = CastPlaces::refusal(_area, spell, caster.grid_position)) return refusal;
    if (!_knows(caster, spell)) return Refusal{"NOT_OWNED", "You don't know that spell yet"};
    if (auto refusal = LandCasts::owner_refusal(_area, caster, spell)) return refusal;
    if (_area.payments->is_waiting(caster.account_id)) return Refusal{"BUSY", "Still casting"};
    if (is_frozen(_area.doing(caster.id).statuses, Clock::now_ms())) return Refusal::frozen();
    return std::nullopt;
}

bool SpellDesk::_knows(const ComplexItem& caster, const std::string& spell) const {
    const Peer* peer = _area.channel->driver_of(caster.id);
    return peer ? peer->account.knows(spell) : _area.watchers->knows(caster.account_id, spell);
}

Judged SpellDesk::judge(const CastWish& wish) {
    const SpellRow& spell = Spells::spell_of(wish.spell);
    if (!spell.effect.empty()) return _area.battle_casts->judge(wish);
    if (!spell.becomes.empty()) return _area.form_casts->judge(wish);
    if (spell.ground) return _area.ground_casts->judge(wish);
    if (!SideEffectRules::arms_kind_of(wish.spell).empty()) return _area.arms_casts->judge(wish);
    if (spell.makes) return _area.thing_casts->judge(wish);
    return Refusal{"MAKES_NOTHING", "That spell makes nothing yet"};
}

void SpellDesk::_pay_for(const CastWish& wish, Cast cast) {
    PaidSpell paid{wish.spell, wish.caster.id, wish.caster.account_id};
    if (LandCasts::are_free(_area, wish.caster)) {
        _area.payments->note_free(wish.caster, wish.spell);
        return carry_out(paid, cast);
    }
    const Price price{
        .elements = wish.recipe, .catalysts = Spells::spell_of(wish.spell).catalysts, .reason = wish.spell};
    _area.payments->ask(wish.caster, price,
                        [this, paid = std::move(paid), cast = std::move(cast)](
                            const Payments::Receipt& receipt, const std::optional<Refusal>& refusal) mutable {
                            if (refusal) return _refuse(paid.account, paid.spell, *refusal);
                            paid.receipts = {receipt};
                            const ComplexItem* body = _area.body_of(paid.account);
                            if (body && _area.floats->swims(*body)) return call_off(paid, Refusal::swimming());
                            carry_out(paid, cast);
                        });
}

void SpellDesk::carry_out(const PaidSpell& paid, const Cast& cast) {
    std::visit([&](const auto& its) { road_of(_area, its).carry_out(paid, its); }, cast);
}

ComplexItem* SpellDesk::caster_of(const PaidSpell& paid) {
    ComplexItem* body = paid.account.empty() ? _area.find(paid.caster) : _area.body_of(paid.account);
    return body && !_area.doing(body->id).dying ? body : nullptr;
}

void SpellDesk::tell_done(const PaidSpell& paid, Value more) {
    if (paid.brewed) return;
    Value result = Value::object({{"ok", true}, {"spellId", paid.spell}});
    for (auto& [key, value] : more.entries()) result.set(key, std::move(value));
    _tell(paid.account, result);
}

void SpellDesk::call_off(const PaidSpell& paid, const Refusal& why) {
    if (paid.brewed)
        return Log::warning("[world %s] a brewed %s did not happen after all: %s", _area.settings.area_id, paid.spell,
                            why.message);
    if (why.reason != "GONE") give_back(paid);
    _refuse(paid.account, paid.spell, why);
}

void SpellDesk::give_back(const PaidSpell& paid) {
    if (paid.brewed) return;
    for (const Value& receipt : paid.receipts) _area.payments->give_back(receipt);
}

void SpellDesk::_refuse(const AccountId& caster, const std::string& spell, const Refusal& refusal) {
    if (refusal.reason != "BAD_PAYLOAD") return _tell(caster, refusal.about(spell));
    if (Peer* peer = _area.channel->peer_of(caster)) _area.outbox.refuse(*peer, refusal.reason, refusal.message);
}

void SpellDesk::_tell(const AccountId& caster, const Value& cast_result) {
    if (Peer* peer = _area.channel->peer_of(caster))
        _area.outbox.to_peer(*peer, "cast_result", cast_result);
    else
        _area.watchers->hear_result(caster, cast_result);
}
