#include "local_realm/travel.h"

#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/carrying.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/secrets.h"
#include "rules/wire/protocol.h"

namespace {

constexpr std::int64_t GRANT_MS = 60'000;
constexpr std::int64_t ACK_MS = 5000;  // an area that sleeps ticks four times a second

void move_to(Value& entity, const Cell& cell) {
    entity.set("x", cell.x);
    entity.set("y", cell.y);
    entity.set("layer", cell.layer);
}

}  // namespace

Travel::Travel(LocalRealm& realm) : _realm(realm) {
    PlayerDesk& players = *realm.from_players;
    players.on("join_area", [this](AccountId who, Value payload) {
        return _join(std::move(who), text_of(payload, "areaId"), "area_state");
    });
    players.on("join_start_area", [this](AccountId who, Value) {
        const std::string& last = _realm.records.accounts.find(who)->area_id;
        return _join(who, _realm.world.find(last) ? last : _realm.world.start(), "area_state");
    });
    players.on("join_home_area",
               [this](AccountId who, Value) { return _join(who, World::home_of(who), "area_state"); });
    players.on("join_public_area",
               [this](AccountId who, Value) { return _join(std::move(who), _realm.world.start(), "area_state"); });
    players.on("resume_portal",
               [this](AccountId who, Value payload) { return _resume(std::move(who), std::move(payload)); });
    players.on("leave_area", [](Account&, const Value&) { return Answer{"ack"}; });

    realm.from_areas->on("join_grant_ack", [this](const std::string&, const Value& payload) {
        _open_grants.insert(text_of(payload, "grant"));
        return Answer::none();
    });
    realm.from_areas->on("portal_transfer_request", [this](const std::string& area_id, const Value& payload) {
        if (_under_way.insert(text_of(payload, "transferId")).second) _tasks.start(_go_through_door(area_id, payload));
        return Answer::none();
    });
}

Task<Answer> Travel::_join(AccountId who, std::string area_id, std::string answer_type) {
    if (!_realm.world.find(area_id)) co_return Answer::refusal("NOT_FOUND", "there is no such place");
    if (!World::may_enter(who, area_id)) co_return Answer::refusal("NOT_MEMBER", "that is somebody else's home");

    const Account& account = *_realm.records.accounts.find(who);
    const std::string last = account.area_id;
    const Value body = last == area_id ? Value() : account.body;
    Value way = co_await _let_in(who, {area_id, {}}, body, {});
    if (way.is_null()) co_return Answer::refusal("SERVER_BUSY", "this place didn't open — try again shortly");
    if (last != area_id) _take_body_out(last, who);
    co_return Answer{answer_type, std::move(way)};
}

// For a player who has lost sight of the way through a door.
Task<Answer> Travel::_resume(AccountId who, Value payload) {
    const std::string area_id = _realm.records.accounts.find(who)->area_id;
    if (area_id == text_of(payload, "areaId")) co_return Answer::refusal("NOT_MOVED", "the door hasn't opened");
    co_return co_await _join(who, area_id, "portal_resumed");
}

Travel::Place Travel::_behind_door(const Value& request) {
    const std::string& special = text_of(request, "destSpecial");
    if (special == "home_area") return {World::home_of(text_of(request, "accountId")), {}};
    if (!special.empty()) return {};
    const Cell cell{Protocol::whole_of(request, "destX"), Protocol::whole_of(request, "destY"),
                    Protocol::whole_of(request, "destLayer")};
    return {text_of(request, "destAreaId"), cell};
}

Task<> Travel::_go_through_door(std::string from, Value request) {
    const AccountId who = text_of(request, "accountId");
    const Place to = _behind_door(request);
    const Value& entity_id = request["entityId"];
    Value way;
    if (_realm.records.accounts.contains(who) && _realm.world.find(to.area_id) && World::may_enter(who, to.area_id))
        way = co_await _let_in(who, to, request["entityState"], request["companions"]);

    if (way.is_null()) {
        const char* reason = _realm.world.find(to.area_id) ? "TIMEOUT" : "NOWHERE";
        _realm.from_areas->tell(from, "portal_transfer_rejected",
                                Value::object({{"entityId", entity_id}, {"reason", reason}}));
    } else {
        _realm.from_areas->tell(from, "portal_transfer_confirmed",
                                Value::object({{"entityId", entity_id},
                                               {"destAreaId", way["areaId"]},
                                               {"destGamePort", way["gamePort"]},
                                               {"joinGrant", way["joinGrant"]}}));
        // Neither may remember it otherwise, should the realm end now.
        for (const std::string& area_id : {from, to.area_id}) _realm.from_areas->tell(area_id, "request_snapshot");
    }
    _under_way.erase(text_of(request, "transferId"));
}

Task<Value> Travel::_let_in(AccountId who, Place to, Value body, Value companions) {
    if (!co_await _realm.areas->wake(to.area_id)) co_return Value();
    const Account* account = _realm.records.accounts.find(who);
    if (!account) co_return Value();

    const WorldArea& area = *_realm.world.find(to.area_id);
    AreaDesk& areas = *_realm.from_areas;
    const auto send_in = [&](Value& entity) {
        move_to(entity, to.at.value_or(area.entry));
        areas.tell(to.area_id, "hydrate_entity", Value::object({{"entity", entity}}));
    };
    if (body.is_object()) send_in(body);
    const std::string grant = Secrets::new_token();
    areas.tell(to.area_id, "register_join_grant", _grant_for(*account, grant, to.area_id));
    const std::int64_t end_ms = Clock::now_ms() + ACK_MS;
    while (!_open_grants.contains(grant) && Clock::now_ms() < end_ms) co_await Wait::next_frame();

    Account* joined = _realm.records.accounts.find(who);
    const RunningArea* running = _realm.areas->find(to.area_id);
    if (_open_grants.erase(grant) == 0 || !joined || !running) {
        if (body.is_object()) _take_body_out(to.area_id, who);
        co_return Value();
    }
    joined->area_id = to.area_id;
    if (body.is_object()) joined->body = body;
    for (Value& companion : companions.items()) send_in(companion);  // else they stay where they were
    add_once(joined->visited, to.area_id);
    co_return Value::object(
        {{"areaId", to.area_id}, {"gamePort", running->port}, {"joinGrant", grant}, {"name", area.name}});
}

Value Travel::_grant_for(const Account& account, const std::string& grant, const std::string& area_id) const {
    return Value::object({{"grant", grant},
                          {"accountId", account.id},
                          {"entityId", account.body_id},
                          {"displayName", account.display_name},
                          {"characterSeed", account.character_seed},
                          {"appearance", account.appearance},
                          {"expiresAtMs", Clock::wall_ms() + GRANT_MS},
                          {"spells", Value::array(account.spells)},
                          {"spellFills", account.spell_fills},
                          {"unlocks", Value::array({"cauldron"})},
                          {"form", account.form},
                          {"hiddenPortals", Value::array()},
                          {"carrying", _realm.carrying->held_by(account.id)},
                          {"firstVisit", !holds(account.visited, area_id)}});
}

void Travel::_take_body_out(const std::string& area_id, const AccountId& who) {
    _realm.from_areas->tell(area_id, "drop_body", Value::object({{"accountId", who}, {"reason", "gone elsewhere"}}));
}
