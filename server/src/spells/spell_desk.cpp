#include "server/spells/spell_desk.h"

#include <utility>

#include "core/clock.h"
#include "rules/homes/house_rules.h"
#include "rules/spells/spell_recipes.h"
#include "server/area_server.h"
#include "server/creatures/watchers.h"
#include "server/door/player_channel.h"
#include "server/homes/land_casts.h"
#include "server/realm/control_link.h"
#include "server/spells/cast_places.h"
#include "server/things/floats.h"

namespace {

Refusal swimming() { return {"SWIMMING", std::string(Refusal::SWIMMING_MESSAGE)}; }
Refusal no_answer() { return {"NO_ANSWER", "Not just now — try again"}; }

// The price of a cast, as the director is asked for it.
Value price_of(const ComplexItem& caster, std::string_view spell, const std::vector<int>& recipe) {
    Value items = Value::array();
    for (const int kw : recipe) items.push(Value::object({{"kw", kw}, {"delta", 1}}));
    return Value::object(
        {{"accountId", caster.account_id}, {"entityId", caster.id}, {"items", std::move(items)}, {"reason", spell}});
}

// The first thing that must be at hand, and is not.
std::string needs_line(const Value& answer) {
    const Value::Array& needs = answer["needs"].items();
    const int kw = needs.empty() ? 0 : int_of<int>(needs.front(), "kw");
    return kw > 0 ? Spells::need_line(kw) : "You don't have what that spell needs";
}

}  // namespace

SpellDesk::SpellDesk(AreaServer& area) : _area(area) {
    area.from_players.on("cast_spell", [this](Peer& peer, const Value& payload) {
        ComplexItem* body = _area.body_of(peer);
        if (!body) return;
        if (!payload["spellId"].is_text())
            return _area.outbox.refuse(peer, "BAD_PAYLOAD", "cast_spell needs a spellId string");
        cast(*body, text_of(payload, "spellId"));
    });
    area.director->on_answer("inventory_spend_result", "inventory_spend",
                             [this](const Question* question, const Value& answer) { _hear_spent(question, answer); });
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
    if (is_waiting(caster.account_id)) return Refusal{"BUSY", "Still casting"};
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
        // The director notes the cast, and takes nothing.
        Value notice = price_of(caster, spell, {});
        notice.set("entityId", "free-cast:" + caster.id);
        _area.outbox.to_director("inventory_spend", std::move(notice));
        return _do(caster.account_id, spell, cast);
    }
    // Never asked twice: it could be taken twice.
    const std::string question = _area.director->ask_once("inventory_spend", price_of(caster, spell, recipe));
    if (question.empty()) return tell(caster.account_id, no_answer().about(spell));
    _waiting.set(caster.account_id, {spell, question, Clock::now_ms(), std::move(cast)});
}

void SpellDesk::_hear_spent(const Question* question, const Value& answer) {
    const ComplexItem* body = _area.find(text_of(answer, "entityId"));
    const AccountId caster = question ? text_of(question->payload, "accountId") : body ? body->account_id : "";
    _tell_counts(caster, answer["items"]);
    if (!question) return;

    // Who answers without saying what means the cast that waits.
    const bool is_named = _area.director->id_heard() == question->id;
    const Waiting* known = _waiting.find(caster);
    if (known && (!is_named || known->question == question->id)) {
        const Waiting paid = *known;
        _waiting.erase(caster);
        _finish(caster, paid, question->payload, answer);
    } else if (flag_of(answer, "ok")) {
        _give_back(question->payload);  // too late: its cast has been called off
    }
}

void SpellDesk::_tell_counts(const AccountId& caster, const Value& items) {
    Peer* peer = _area.channel->peer_of(caster);
    if (!peer) return _area.watchers->hear_counts(caster, items);
    for (const Value& item : items.items())
        if (item.is_object())
            _area.outbox.to_peer(*peer, "inventory_update",
                                 Value::object({{"kw", item["kw"]}, {"quantity", item["quantity"]}, {"first", false}}));
}

void SpellDesk::_finish(const AccountId& caster, const Waiting& paid, const Value& price, const Value& answer) {
    const auto refuse = [&](const Refusal& refusal) { tell(caster, refusal.about(paid.spell)); };
    if (text_of(answer, "refused") == "needs") return refuse({"NEEDS", needs_line(answer)});
    if (!flag_of(answer, "ok")) return refuse({"NOT_ENOUGH", "You don't have the ingredients"});
    const ComplexItem* body = _area.body_of(caster);
    if (body && _area.floats->swims(*body)) {
        _give_back(price);
        return refuse(swimming());
    }
    _do(caster, paid.spell, paid.cast);
}

void SpellDesk::_do(const AccountId& caster, const std::string& spell, const Cast& cast) {
    ComplexItem* body = _area.body_of(caster);
    if (!body || _area.doing(body->id).dying)
        return tell(caster, Refusal{"GONE", "The spell came to nothing"}.about(spell));
    std::visit([&](const BattleCast& battle) { _area.battle_casts->release(*body, battle); }, cast);
}

void SpellDesk::_give_back(const Value& price) {
    for (const Value& item : price["items"].items())
        _area.director->ask("inventory_grant", Value::object({{"accountId", price["accountId"]},
                                                              {"entityId", price["entityId"]},
                                                              {"kw", item["kw"]},
                                                              {"delta", 1}}));
}

// Once the link is cut, or after so long, nobody waits any more.
void SpellDesk::sweep() {
    const std::int64_t now_ms = Clock::now_ms();
    const bool is_cut_off = !_area.director->is_registered();
    for (const auto& [caster, waiting] : _waiting) {
        if (!is_cut_off && now_ms - waiting.asked_ms < LONGEST_WAIT_MS) continue;
        _waiting.erase(caster);
        tell(caster, no_answer().about(waiting.spell));
    }
}
