#include "server/spells/payments.h"

#include <utility>

#include "core/clock.h"
#include "rules/spells/spells.h"
#include "server/area_server.h"
#include "server/door/player_channel.h"
#include "server/people/watchers.h"
#include "server/realm/control_link.h"
#include "server/spells/arms_casts.h"
#include "server/spells/cauldrons.h"

namespace {

Refusal no_answer() { return {"NO_ANSWER", "Not just now — try again"}; }

// As the director is asked for it.
Value on_wire(const ComplexItem& payer, const Price& price) {
    Value items = Value::array(), needs = Value::array();
    for (const int kw : price.elements) items.push(Value::object({{"kw", kw}, {"delta", 1}}));
    for (const int kw : price.catalysts) needs.push(Value::object({{"kw", kw}, {"quantity", 1}}));
    Value asked = Value::object({{"accountId", payer.account_id},
                                 {"entityId", payer.id},
                                 {"items", std::move(items)},
                                 {"reason", price.reason}});
    if (needs.size() > 0) asked.set("needs", std::move(needs));
    return asked;
}

// For what is on its way back.
Value receipt_of(const Value& grant) {
    return Value::object({{"accountId", grant["accountId"]},
                          {"entityId", grant["entityId"]},
                          {"items", Value::array({Value::object({{"kw", grant["kw"]}, {"delta", grant["delta"]}})})}});
}

// The first thing that must be at hand, and is not.
std::string needs_line(const Value& answer) {
    const Value::Array& needs = answer["needs"].items();
    const int kw = needs.empty() ? 0 : int_of<int>(needs.front(), "kw");
    return kw > 0 ? Spells::need_line(kw) : "You don't have what that spell needs";
}

}  // namespace

Payments::Payments(AreaServer& area) : _area(area) {
    area.director->on_answer("inventory_spend_result", "inventory_spend",
                             [this](const Question* question, const Value& answer) { _hear_spent(question, answer); });
}

void Payments::ask(const ComplexItem& payer, const Price& price, Then then) {
    const std::string question = _area.director->ask_once("inventory_spend", on_wire(payer, price));
    if (question.empty()) return then({}, no_answer());
    _waiting.set(payer.account_id, {question, Clock::now_ms(), std::string(price.too_dear), std::move(then)});
}

void Payments::note_free(const ComplexItem& payer, std::string_view spell) {
    Value notice = on_wire(payer, {.elements = {}, .reason = spell});
    notice.set("entityId", "free-cast:" + payer.id);
    _area.outbox.to_director("inventory_spend", std::move(notice));
}

void Payments::_hear_spent(const Question* question, const Value& answer) {
    const ComplexItem* body = _area.find(text_of(answer, "entityId"));
    const AccountId payer = question ? text_of(question->payload, "accountId") : body ? body->account_id : "";
    _tell_counts(payer, answer["items"]);
    if (!question) return;

    // Who answers without saying what means the price that waits.
    const bool is_named = _area.director->id_heard() == question->id;
    const bool is_paid = flag_of(answer, "ok");
    const Waiting* known = _waiting.find(payer);
    if (!known || (is_named && known->question != question->id)) {
        if (is_paid) give_back(question->payload);  // too late: nobody waits for it any more
        return;
    }
    const Waiting asked = *known;
    _waiting.erase(payer);
    if (text_of(answer, "refused") == "needs") return asked.then({}, Refusal{"NEEDS", needs_line(answer)});
    if (!is_paid) return asked.then({}, Refusal{"NOT_ENOUGH", asked.too_dear});
    asked.then(question->payload, std::nullopt);
}

void Payments::_tell_counts(const AccountId& payer, const Value& items) {
    Peer* peer = _area.channel->peer_of(payer);
    if (!peer) return _area.watchers->hear_counts(payer, items);
    for (const Value& item : items.items())
        if (item.is_object())
            _area.outbox.to_peer(*peer, "inventory_update",
                                 Value::object({{"kw", item["kw"]}, {"quantity", item["quantity"]}, {"first", false}}));
}

void Payments::give_back(const Receipt& receipt) {
    for (const Value& item : receipt["items"].items())
        _area.director->ask("inventory_grant", Value::object({{"accountId", receipt["accountId"]},
                                                              {"entityId", receipt["entityId"]},
                                                              {"kw", item["kw"]},
                                                              {"delta", item["delta"]}}));
}

void Payments::hydrate(const Value& saved) {
    for (const Value& receipt : saved["receipts"].items()) give_back(receipt);
}

void Payments::save(Value& state) const {
    Value rows = Value::array();
    const auto add = [&rows](const Receipt& receipt) {
        Value row = Value::object();
        for (const char* key : {"accountId", "entityId", "reason", "items"}) row.set(key, receipt[key]);
        rows.push(std::move(row));
    };
    for (const Receipt& receipt : _area.cauldrons->receipts()) add(receipt);
    for (const Receipt& receipt : _area.arms_casts->receipts()) add(receipt);
    // What is given back is owed until it is in the bag. What was lifted lies on the ground until then.
    for (const auto& [id, question] : std::as_const(*_area.director).asked())
        if (question.type == "inventory_grant" && !question.payload["from"].is_object())
            add(receipt_of(question.payload));
    if (rows.size() > 0) state.set("receipts", std::move(rows));
}

// Once the link is cut or the area ends, or after so long, nobody waits any more.
void Payments::sweep() {
    const std::int64_t now_ms = Clock::now_ms();
    const bool is_cut_off = !_area.director->is_registered() || _area.is_sealed();
    for (const auto& [payer, waiting] : _waiting) {
        if (!is_cut_off && now_ms - waiting.asked_ms < LONGEST_WAIT_MS) continue;
        const Then then = waiting.then;
        _waiting.erase(payer);
        then({}, no_answer());
    }
}
