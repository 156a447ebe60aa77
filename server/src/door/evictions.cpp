#include "server/door/evictions.h"

#include "core/log.h"
#include "rules/wire/drop_reason.h"
#include "server/area_server.h"
#include "server/door/join_desk.h"
#include "server/door/player_channel.h"
#include "server/door/transfers.h"
#include "server/realm/presence.h"
#include "server/things/arms.h"

Evictions::Evictions(AreaServer& area) : _area(area) {
    area.from_director.on("drop_body", [this](const Value& payload) { _drop_body(payload); });
    area.from_director.on("call_body", [this](const Value& payload) { _call_body(text_of(payload, "accountId")); });
    area.from_director.on("take_back_grants", [this](const Value& payload) {
        _area.join_desk->take_back_grants(text_of(payload, "accountId"));
    });
}

// It begins elsewhere, and leaves as through a door.
void Evictions::_call_body(const AccountId& account) {
    const ComplexItem* body = _area.body_of(account);
    _area.outbox.acknowledge("call_body_ack", Value::object({{"accountId", account}, {"found", body != nullptr}}));
    if (!body) return;
    Portal away;
    away.dest_special = "called";
    _area.transfers->begin(body->id, {.from = {}, .door = Transfers::Door{away, {}, {}}, .reason = {}});
}

void Evictions::_drop_body(const Value& payload) {
    const AccountId& account = text_of(payload, "accountId");
    const std::string& reason = text_of(payload, "reason");
    const bool plays_elsewhere = reason == DropReason::GONE_ELSEWHERE;
    if (account.empty()) return;
    _area.transfers->forget(account);
    if (!plays_elsewhere) _area.join_desk->take_back_grants(account);  // who does can be on the way back here
    for (auto& [id, peer] : _area.channel->peers) {
        if (peer.account.id != account) continue;
        _area.channel->leave_body(peer);  // it can't come in again without a grant
        if (plays_elsewhere)
            _area.outbox.refuse(peer, "TAKEN_OVER", "this character connected from another device");
        else
            _area.outbox.refuse(peer, "ACCOUNT_DELETED", "this account has been deleted");
        _area.channel->hang_up_later(peer, plays_elsewhere ? "playing elsewhere" : "account deleted");
    }
    int dropped = 0;
    for (const auto& [id, body] : _area.entities) {
        const bool is_pet_of_nobody = !plays_elsewhere && body.is_pet && body.owner_account_id == account;
        if (body.account_id != account && !is_pet_of_nobody) continue;
        _area.remove(id);
        ++dropped;
    }
    if (dropped == 0) return;
    _area.arms->empty(account);
    Log::line("[world %s] dropped %d bod(y/ies) of account %s — %s", _area.settings.area_id, dropped, account, reason);
    _area.presence->tell_now();
}
