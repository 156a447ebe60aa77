#include "server/homes/house_doors.h"

#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/log.h"
#include "rules/homes/house_rules.h"
#include "server/area_server.h"
#include "server/bodies/intents.h"
#include "server/bodies/resting.h"
#include "server/bodies/spot.h"
#include "server/door/player_channel.h"
#include "server/door/transfers.h"
#include "server/homes/houses.h"

namespace {

Value about(const Cell& house, std::string_view key, std::string_view word) {
    Value told = spot(house);
    told.set(key, word);
    return told;
}

}  // namespace

HouseDoors::HouseDoors(AreaServer& area) : _area(area) {
    area.from_players.on("house_enter", [this](Peer& peer, const Value& payload) {
        if (const auto visit = _visit(peer, payload, "house_enter")) _enter(*visit);
    });
    area.from_players.on("knock", [this](Peer& peer, const Value& payload) {
        if (const auto visit = _visit(peer, payload, "knock")) _knock(*visit);
    });
    area.from_players.on("knock_answer", [this](Peer& peer, const Value& payload) { _answer(peer, payload); });
    area.from_director.on("knock_request", [this](const Value& payload) { _announce(payload); });
    area.from_director.on("knock_gone", [this](const Value& payload) { _say_gone(payload); });
    area.from_director.on("knock_result", [this](const Value& payload) { _relay_result(payload); });
}

bool HouseDoors::Visit::is_own() const { return house && text_of(house->owner, "accountId") == body.account_id; }

std::optional<HouseDoors::Visit> HouseDoors::_visit(Peer& peer, const Value& payload, std::string_view type) {
    ComplexItem* body = _area.body_of(peer);
    if (!body) {  // a door that opens already is not asked twice
        if (!_area.transfers->is_waiting(peer.id))
            _area.outbox.refuse(peer, "NOT_HELLO", Text::format("send hello before %s", type));
        return std::nullopt;
    }
    const auto x = payload["x"].whole<int>(), y = payload["y"].whole<int>();
    if (!x || !y) {
        _area.outbox.refuse(peer, "BAD_PAYLOAD", Text::format("%s needs x and y", type));
        return std::nullopt;
    }
    const Cell at{*x, *y};
    const House* house = _area.houses->at(at);
    return Visit{*body, at, house && house->is_owned() ? house : nullptr};
}

void HouseDoors::_enter(const Visit& visit) {
    ComplexItem& body = visit.body;
    const auto refuse = [&](std::string_view reason) {
        _area.outbox.to_driver_of(body.id, "house_refused", about(visit.at, "reason", reason));
    };
    if (!visit.house) return refuse("NO_HOUSE");
    if (!HouseRules::at_doorstep(body.grid_position, visit.at)) return refuse("TOO_FAR");
    if (_area.settings.standalone()) return refuse("NOT_HERE");
    if (!visit.is_own() && !_spend_pass(body.account_id, visit.at)) return refuse("NO_PASS");

    Log::line("[world %s] %s goes in to the house at %d,%d", _area.settings.area_id, body.id, visit.at.x, visit.at.y);
    _area.resting->get_up_quietly(body);
    _area.intents->refuse_waiting(body.id, "PORTAL_IN_PROGRESS");
    Portal inside;
    inside.dest_special = "house";
    _area.transfers->begin(
        body.id, {.from = body.grid_position, .door = Transfers::Door{inside, visit.at, {}}, .reason = "house"});
}

// Whichever door it is tried on.
bool HouseDoors::_spend_pass(const AccountId& account, const Cell& house) {
    const auto pass = _passes.extract(account);
    return pass && pass.mapped().house == house && Clock::now_ms() <= pass.mapped().until_ms;
}

void HouseDoors::_knock(const Visit& visit) {
    const ComplexItem& body = visit.body;
    const auto answer = [&](std::string_view result) { _tell_knocker(body.id, visit.at, result, visit.house); };
    if (!visit.house) return answer("away");
    if (visit.is_own())
        return void(_area.outbox.to_driver_of(body.id, "house_refused", about(visit.at, "reason", "YOUR_HOUSE")));
    if (!flag_of(visit.house->owner, "online") || _area.settings.standalone()) return answer("away");
    if (!HouseRules::at_doorstep(body.grid_position, visit.at)) return answer("too_far");

    Value knock = spot(visit.at);
    knock.set("accountId", body.account_id);
    knock.set("entityId", body.id);
    if (!_area.outbox.to_director("knock", std::move(knock))) return answer("unheard");
    _knocking[body.account_id] = visit.at;
}

void HouseDoors::watch() {
    if (_knocking.empty()) return;
    std::vector<AccountId> left;
    for (const auto& [account, house] : _knocking) {
        const Peer* peer = _area.channel->peer_of(account);
        const ComplexItem* body = peer ? _area.find(peer->body) : nullptr;
        if (!body || !HouseRules::at_doorstep(body->grid_position, house, HouseRules::KNOCK_WALK_AWAY))
            left.push_back(account);
    }
    for (const AccountId& account : left) {
        _knocking.erase(account);
        _area.outbox.to_director("knock_withdraw", Value::object({{"accountId", account}}));
    }
}

// Whose line was lost hears now who knocks at his door; and that he was let in himself, if he still stands there.
void HouseDoors::welcomed(Peer& peer, ComplexItem& body) {
    if (const auto* const knocks = _unanswered.find(body.id))
        for (const auto& [id, knock] : *knocks) _area.outbox.to_peer(peer, "knock_request", knock);
    const auto pass = _passes.find(body.account_id);
    if (pass == _passes.end() || Clock::now_ms() > pass->second.until_ms) return;
    const Cell& house = pass->second.house;
    if (HouseRules::at_doorstep(body.grid_position, house))
        _tell_knocker(body.id, house, "let_in", _area.houses->at(house));
}

// The director asks owners anew who have been away, but knows nothing of a line that the next one takes over.
void HouseDoors::peer_gone(const Peer& peer) { _unanswered.erase(peer.body); }

// It won't say who has gone meanwhile, and one that has begun anew knows of no knock.
void HouseDoors::registered_again() { _unanswered.clear(); }

void HouseDoors::_answer(const Peer& peer, const Value& payload) {
    if (peer.account.id.empty() || !payload["knockId"].is_text() || _area.settings.standalone()) return;
    if (auto* const knocks = _unanswered.find(peer.body)) knocks->erase(text_of(payload, "knockId"));
    _area.outbox.to_director("knock_answer", Value::object({{"accountId", peer.account.id},
                                                            {"knockId", payload["knockId"]},
                                                            {"letIn", flag_of(payload, "letIn")}}));
}

void HouseDoors::_announce(const Value& knock) {
    Peer* const owner = _area.channel->peer_of(text_of(knock, "accountId"));
    if (!owner) return;
    const Value told = Value::object({{"knockId", knock["knockId"]}, {"fromName", knock["fromName"]}});
    _unanswered[owner->body][text_of(knock, "knockId")] = told;
    _area.outbox.to_peer(*owner, "knock_request", told);
}

void HouseDoors::_say_gone(const Value& knock) {
    Peer* const owner = _area.channel->peer_of(text_of(knock, "accountId"));
    if (!owner) return;
    _unanswered[owner->body].erase(text_of(knock, "knockId"));
    _area.outbox.to_peer(*owner, "knock_gone", Value::object({{"knockId", knock["knockId"]}}));
}

void HouseDoors::_relay_result(const Value& payload) {
    const AccountId& account = text_of(payload, "accountId");
    const Cell house{int_of<int>(payload, "x"), int_of<int>(payload, "y")};
    if (text_of(payload, "result") != "busy") _knocking.erase(account);  // then the first knock still waits
    if (text_of(payload, "result") == "let_in") _passes[account] = {house, Clock::now_ms() + PASS_MS};
    Peer* peer = _area.channel->driver_of(text_of(payload, "entityId"));
    if (!peer) peer = _area.channel->peer_of(account);
    if (!peer) return;
    Value told = about(house, "result", text_of(payload, "result"));
    told.set("name", text_of(payload, "name"));
    _area.outbox.to_peer(*peer, "knock_result", told);
}

void HouseDoors::_tell_knocker(const EntityId& body, const Cell& house, std::string_view result, const House* of) {
    Value told = about(house, "result", result);
    told.set("name", of ? text_of(of->owner, "name") : "");
    _area.outbox.to_driver_of(body, "knock_result", told);
}
