#include "server/spells/spell_desk.h"

#include <utility>

#include "rules/homes/house_rules.h"
#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/creatures/watchers.h"
#include "server/door/player_channel.h"
#include "server/homes/land_casts.h"
#include "server/spells/cast_places.h"
#include "server/spells/payments.h"
#include "server/things/floats.h"

namespace {

Refusal swimming() { return {"SWIMMING", std::string(Refusal::SWIMMING_MESSAGE)}; }

}  // namespace

SpellDesk::SpellDesk(AreaServer& area) : _area(area) {
    area.from_players.on("cast_spell", [this](Peer& peer, const Value& payload) {
        ComplexItem* body = _area.body_of(peer);
        if (!body) return;
        if (!payload["spellId"].is_text())
            return _area.outbox.refuse(peer, "BAD_PAYLOAD", "cast_spell needs a spellId string");
        cast(*body, text_of(payload, "spellId"));
    });
}

void SpellDesk::cast(ComplexItem& caster, const std::string& spell) {
    if (const auto refusal = _refusal(caster, spell)) return tell(caster.account_id, refusal->about(spell));
    const Peer* peer = _area.channel->driver_of(caster.id);
    const SpellFills fills = peer ? SpellFills::read(peer->account.spell_fills[spell]) : SpellFills();
    _pay_for(caster, spell, SpellRecipes::recipe(spell, fills),
             BattleCast{spell, caster.grid_position, SpellRecipes::effect(spell, fills).effect});
}

std::optional<Refusal> SpellDesk::_refusal(ComplexItem& caster, const std::string& spell) const {
    if (HouseRules::is_visitor(_area.config.home_of, caster.account_id))
        return Refusal{"VISITOR", std::string(HouseRules::VISITOR_MESSAGE)};
    if (!Spells::has_spell(spell)) return Refusal{"NO_SUCH_SPELL", "No such spell"};
    if (_area.floats->swims(caster)) return swimming();
    if (auto refusal = LandCasts::rooting_refusal(_area, caster, spell)) return refusal;
    if (auto refusal = CastPlaces::refusal(_area, spell, caster.grid_position)) return refusal;
    if (!_knows(caster, spell)) return Refusal{"NOT_OWNED", "You don't know that spell yet"};
    if (auto refusal = LandCasts::owner_refusal(_area, caster, spell)) return refusal;
    if (_area.payments->is_waiting(caster.account_id)) return Refusal{"BUSY", "Still casting"};
    if (_area.doing(caster.id).statuses.holds(Statuses::FROZEN))
        return Refusal{"FROZEN", "You're frozen — you can't cast"};

    if (Spells::spell_of(spell).effect.empty()) return Refusal{"MAKES_NOTHING", "That spell makes nothing yet"};
    if (_area.battle_casts->must_wait(caster)) return Refusal{"TOO_SOON", "Not so fast — give the last spell a moment"};
    if (auto refusal = _area.battle_casts->refusal(caster, spell)) return refusal;
    if (_area.settings.standalone()) return Refusal{"NOT_HERE", "Nobody to spend the ingredients with"};
    return std::nullopt;
}

bool SpellDesk::_knows(const ComplexItem& caster, const std::string& spell) const {
    const Peer* peer = _area.channel->driver_of(caster.id);
    return peer ? peer->account.knows(spell) : _area.watchers->knows(caster.account_id, spell);
}

void SpellDesk::tell(const AccountId& caster, const Value& cast_result) {
    if (Peer* peer = _area.channel->peer_of(caster))
        _area.outbox.to_peer(*peer, "cast_result", cast_result);
    else
        _area.watchers->hear_result(caster, cast_result);
}

void SpellDesk::_pay_for(ComplexItem& caster, const std::string& spell, const std::vector<int>& recipe, Cast cast) {
    if (LandCasts::are_free(_area, caster)) {
        _area.payments->note_free(caster, spell);
        return _do(caster.account_id, spell, cast);
    }
    _area.payments->ask(caster, {.elements = recipe, .reason = spell},
                        [this, who = caster.account_id, spell, cast = std::move(cast)](
                            const Payments::Receipt& receipt, const std::optional<Refusal>& refusal) {
                            if (refusal) return tell(who, refusal->about(spell));
                            const ComplexItem* body = _area.body_of(who);
                            if (!body || !_area.floats->swims(*body)) return _do(who, spell, cast);
                            _area.payments->give_back(receipt);
                            tell(who, swimming().about(spell));
                        });
}

void SpellDesk::_do(const AccountId& caster, const std::string& spell, const Cast& cast) {
    ComplexItem* body = _area.body_of(caster);
    if (!body || _area.doing(body->id).dying)
        return tell(caster, Refusal{"GONE", "The spell came to nothing"}.about(spell));
    std::visit([&](const BattleCast& battle) { _area.battle_casts->release(*body, battle); }, cast);
}
