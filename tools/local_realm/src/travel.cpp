#include "local_realm/travel.h"

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "core/lists.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/carrying.h"
#include "local_realm/homes.h"
#include "local_realm/lands.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/quest_log.h"
#include "local_realm/secrets.h"
#include "local_realm/spell_books.h"
#include "local_realm/unsaved.h"
#include "local_realm/villagers.h"
#include "rules/things/kinds.h"
#include "rules/wire/drop_reason.h"

namespace {

constexpr std::int64_t GRANT_MS = 60'000;
constexpr std::string_view CALLED = "called";
constexpr std::int64_t ACK_MS = 5000;  // an area that sleeps ticks four times a second

}  // namespace

Travel::Travel(LocalRealm& realm) : _realm(realm) {
    PlayerDesk& players = *realm.from_players;
    players.on("join_area", [this](AccountId who, Value payload) {
        return _join(std::move(who), {text_of(payload, "areaId")}, "area_state");
    });
    players.on("join_start_area", [this](AccountId who, Value) {
        return _join(who, _start_of(*_realm.records.accounts.find(who)), "area_state");
    });
    players.on("join_home_area",
               [this](AccountId who, Value) { return _join(who, {World::home_of(who)}, "area_state"); });
    players.on("join_public_area",
               [this](AccountId who, Value) { return _join(std::move(who), {_realm.world.start()}, "area_state"); });
    players.on("resume_portal",
               [this](AccountId who, Value payload) { return _resume(std::move(who), std::move(payload)); });
    players.on("leave_area", [](Account&, const Value&) { return Answer{"ack"}; });

    realm.from_areas->on("join_grant_ack", [this](const std::string&, const Value& payload) {
        _open_grants.insert(text_of(payload, "grant"));
        return Answer::none();
    });
    realm.from_areas->on("call_body_ack", [this](const std::string&, const Value& payload) {
        if (!flag_of(payload, "found")) _calls.erase(text_of(payload, "accountId"));
        return Answer::none();
    });
    realm.from_areas->on("hydrate_entity_ack", [this](const std::string&, const Value& payload) {
        const std::string& id = text_of(payload, "entityId");
        _sent_pets.erase(id);
        _realm.villagers->arrived(id);
        return Answer::none();
    });
    realm.from_areas->on("portal_transfer_request", [this](std::string area_id, Value payload) {
        return _go_through_door(std::move(area_id), std::move(payload));
    });
}

std::optional<Answer> Travel::_refusal_for(const AccountId& who) const {
    constexpr int RETRY_SEC = 15;
    if (_realm.settings.is_closed)
        return Answer::refusal("REALM_OFFLINE", "This realm is closed for now — try another one, or come back later.");
    const int most = _realm.settings.most_players;
    if (most <= 0 || _realm.areas->players() < most || _realm.areas->holds(who)) return std::nullopt;
    Answer full =
        Answer::refusal("REALM_FULL", "Every path is crowded just now — you come in as soon as somebody leaves.");
    full.payload.set("reason", "players");
    full.payload.set("retryAfterSec", RETRY_SEC);
    return full;
}

Task<Answer> Travel::_join(AccountId who, Goal to, std::string answer_type) {
    const Account* account = _realm.records.accounts.find(who);
    const std::string& area_id = to.area_id;
    if (!_realm.homes->has(area_id)) co_return Answer::refusal("NOT_FOUND", "there is no such place");
    if (!Homes::may_enter(*account, area_id)) co_return Answer::refusal("NOT_MEMBER", "that is somebody else's home");
    if (const std::optional<Answer> no = _refusal_for(who)) co_return *no;

    const Answer busy = Answer::refusal("SERVER_BUSY", "this place didn't open — try again shortly");
    if (!co_await _realm.areas->wake(area_id)) co_return busy;
    account = _realm.records.accounts.find(who);
    std::string last;
    while (account && account->area_id != last) {  // he can have been at a door when he was called
        last = account->area_id;
        if (const Value way = co_await _call_over(who, to); way.is_object()) co_return Answer{answer_type, way};
        account = _realm.records.accounts.find(who);
    }
    if (!account) co_return Answer::refusal("UNAUTHENTICATED", "this account has been deleted");

    const Value body = last == area_id ? Value() : account->body;
    const std::string grant = co_await _open_way(who, to, body);
    account = _realm.records.accounts.find(who);
    const bool is_elsewhere = !account || (account->area_id != last && account->area_id != area_id);
    if (grant.empty() || is_elsewhere || !_realm.areas->find(area_id)) {
        _turn_back(who, area_id);
        co_return busy;
    }
    if (last != area_id) _take_body_out(last, who);
    co_return Answer{answer_type, _take_way(who, to, grant, body)};
}

// Whoever begins elsewhere than he is comes from there as through a door: as he stands, and with his pet. Null when
// nobody stands there.
Task<Value> Travel::_call_over(AccountId who, Goal to) {
    while (_calls.contains(who)) co_await Wait::next_frame();
    const Account* account = _realm.records.accounts.find(who);
    if (!account || account->area_id == to.area_id) co_return Value();
    const std::string from = account->area_id;
    if (!_realm.areas->find(from)) {
        _fetch_pet(from, who, to);
        co_return Value();
    }
    _calls[who] = {to};
    std::string area;
    if (co_await _realm.areas->wake(from)) {
        area = _realm.areas->find(from)->token;
        _realm.from_areas->tell(from, "call_body", Value::object({{"accountId", who}}));
    }
    const auto runs_on = [&] { return _realm.areas->runs_on(from, area); };
    const auto may_come = [&] {
        const auto call = _calls.find(who);
        return call != _calls.end() && call->second.way.is_null() && (call->second.is_coming || runs_on());
    };
    const std::int64_t end_ms = Clock::now_ms() + 2 * ACK_MS;
    while (may_come() && Clock::now_ms() < end_ms) co_await Wait::next_frame();
    const auto call = _calls.extract(who);
    if (call && call.mapped().way.is_object()) co_return call.mapped().way;
    co_return area.empty() || runs_on() ? Value() : co_await _call_over(who, to);
}

// Out of what was saved of an area that sleeps: nobody waits until it has started.
void Travel::_fetch_pet(const std::string& from, const AccountId& who, const Goal& to) {
    std::optional<Value> state = _realm.folder.area_state(from);
    if (!state || !_realm.unsaved->make_up_for(from, *state)) return;
    for (const Value& entity : (*state)["entities"].items()) {
        if (!flag_of(entity, "pet") || text_of(entity, "ownerAccountId") != who) continue;
        if (Kinds::row(text_of(entity, "kind")).aquatic) continue;
        _realm.unsaved->note({.area_id = from, .left = text_of(entity, "entityId")});
        return _send_pet(to, entity);
    }
}

// For a player who has lost sight of the way through a door.
Task<Answer> Travel::_resume(AccountId who, Value payload) {
    const std::string area_id = _realm.records.accounts.find(who)->area_id;
    if (area_id == text_of(payload, "areaId")) co_return Answer::refusal("NOT_MOVED", "the door hasn't opened");
    co_return co_await _join(who, {area_id}, "portal_resumed");
}

// Where the game was left. But a guest's visit ends with it: he begins where he would have come out by the door.
Travel::Goal Travel::_start_of(const Account& who) const {
    const auto is_anothers = [&](const std::string& area_id) {
        const AccountId owner = World::owner_of(area_id);
        return !owner.empty() && owner != who.id;
    };
    if (!_realm.homes->has(who.area_id)) return {_realm.world.start()};
    if (!is_anothers(who.area_id)) return {who.area_id};
    if (_realm.world.find(who.area_id)->is_land())
        if (const Goal out = _out_of_land(who, World::owner_of(who.area_id)); !is_anothers(out.area_id)) return out;
    const Place& doorstep = who.went_in_at;
    return doorstep.area_id.empty() ? Goal{World::home_of(who.id)} : Goal{doorstep.area_id, doorstep.at};
}

// Into a land anybody may come.
Travel::Goal Travel::_through_portal(const Account& who, const std::string& portal, bool leads_out) const {
    const Carryable* entered = _realm.records.carryables.find(portal);
    if (!entered) return {World::home_of(who.id)};
    const AccountId& owner = entered->made_by;
    if (leads_out) return _out_of_land(who, owner);
    const Carryable* way_out = _realm.lands->way_out_of(owner);
    const bool stands = way_out && way_out->holder.empty();
    return {World::land_of(owner), stands ? std::optional(way_out->at) : std::nullopt, stands, who.went_in_at};
}

// Whoever can't come out where the way in stands goes home.
Travel::Goal Travel::_out_of_land(const Account& who, const AccountId& owner) const {
    const Carryable* way_in = _realm.lands->way_in_to(owner);
    const bool stands = way_in && way_in->holder.empty();
    const Account* host = _realm.records.accounts.find(owner);
    const bool was_let_in = who.id == owner || (host && who.went_in_at == Homes::doorstep_of(*host));
    if (!stands || (way_in->area_id == World::home_of(owner) && !was_let_in)) return {World::home_of(who.id)};
    const bool is_outdoors = World::owner_of(way_in->area_id).empty();
    return {way_in->area_id, way_in->at, true, is_outdoors ? Place() : who.went_in_at};
}

Travel::Goal Travel::_behind_door(const std::string& from, const Account& who, const Value& request) const {
    const std::string& special = text_of(request, "destSpecial");
    if (special == "home_area") return {World::home_of(who.id)};
    if (special == "house") {
        const Value& site = request["houseSite"];
        const Cell house{int_of<int>(site, "x"), int_of<int>(site, "y")};
        const Account* owner = _realm.homes->who_lives_at(from, house);
        if (!owner) return {};
        return {.area_id = World::home_of(owner->id), .doorstep = Homes::doorstep_of(*owner)};
    }
    if (special == "land" || special == "land_out")
        return _through_portal(who, text_of(request, "landPortal"), special == "land_out");
    if (special == CALLED && _calls.contains(who.id)) return _calls.at(who.id).to;
    if (!special.empty()) return {};
    const std::string& area_id = text_of(request, "destAreaId");
    if (who.went_in_at.area_id == area_id) return {area_id, who.went_in_at.at};
    return {area_id,
            Cell(int_of<int>(request, "destX"), int_of<int>(request, "destY"), int_of<int>(request, "destLayer"))};
}

Task<Answer> Travel::_go_through_door(std::string from, Value request) {
    const AccountId who = text_of(request, "accountId");
    const Account* account = _realm.records.accounts.find(who);
    const Goal to = account ? _behind_door(from, *account, request) : Goal();
    Value about = Value::object({{"entityId", request["entityId"]}, {"transferId", request["transferId"]}});
    const bool is_called = text_of(request, "destSpecial") == CALLED;
    const auto refusal = [&](std::string_view reason) {
        if (is_called) _calls.erase(who);
        about.set("reason", reason);
        return Answer{"portal_transfer_rejected", std::move(about)};
    };
    if (!_realm.world.find(to.area_id)) co_return refusal("NOWHERE");
    if (is_called) _calls[who].is_coming = true;
    if (_realm.villagers->holds(who)) co_return refusal("AT_HOME");  // he lives here, and gets up again here
    if (!is_called && _is_full(to.area_id)) co_return refusal("FULL");

    const std::string grant = co_await _open_way(who, to, request["entityState"]);
    // Whoever waited at the door can have gone elsewhere meanwhile, or be back in an area that started anew.
    account = _realm.records.accounts.find(who);
    const bool still_waits = account && account->area_id == from &&
                             _realm.areas->runs_on(from, text_of(request, "spawnToken")) &&
                             Clock::wall_ms() < int_of(request, "answerByMs", std::numeric_limits<std::int64_t>::max());
    if (grant.empty() || !still_waits || !_realm.areas->find(to.area_id)) {
        _turn_back(who, to.area_id);
        co_return refusal("TIMEOUT");
    }
    const Value way = _take_way(who, to, grant, request["entityState"]);
    for (const Value& companion : request["companions"].items()) {
        _realm.unsaved->note({.area_id = from, .left = text_of(companion, "entityId")});
        _send_pet(to, companion);
    }
    if (is_called) {
        if (const auto call = _calls.find(who); call != _calls.end()) call->second.way = way;
        _take_body_out(from, who);  // whoever drove it there stays behind
    }
    about.set("destAreaId", way["areaId"]);
    about.set("destGamePort", way["gamePort"]);
    about.set("joinGrant", way["joinGrant"]);
    about.set("interior", way["interior"]);
    co_return Answer{"portal_transfer_confirmed", std::move(about)};
}

Value Travel::_at(const Goal& goal, Value entity) const {
    const Cell cell = goal.at.value_or(_realm.world.find(goal.area_id)->entry);
    entity.set("x", cell.x);
    entity.set("y", cell.y);
    entity.set("layer", cell.layer);
    return entity;
}

Value Travel::_send_in(const Goal& goal, const Value& entity) {
    Value arrival = Value::object({{"entity", entity}, {"arriveBeside", goal.beside}});
    _realm.from_areas->tell(goal.area_id, "hydrate_entity", arrival);
    return arrival;
}

// With an id that nobody else has, so that a saved area can tell which of its frogs has gone on.
void Travel::_send_pet(const Goal& goal, const Value& pet) {
    Value here = _at(goal, pet);
    here.set("entityId", text_of(pet, "kind") + "-" + Secrets::new_token().substr(0, 12));
    _realm.unsaved->note({.area_id = goal.area_id, .came = here});
    const Value arrival = _send_in(goal, here);
    if (const RunningArea* area = _realm.areas->find(goal.area_id))
        _sent_pets[text_of(here, "entityId")] = {goal.area_id, area->token, arrival};
}

// An area that has started anew began with them.
void Travel::send_pets_again(const std::string& area_id) {
    std::erase_if(_sent_pets, [&](const auto& sent) {
        return sent.second.area_id == area_id && !_realm.areas->runs_on(area_id, sent.second.token);
    });
    for (const auto& [id, sent] : _sent_pets)
        if (sent.area_id == area_id) _realm.from_areas->tell(area_id, "hydrate_entity", sent.arrival);
}

void Travel::bring_home(const Value& pet) { _send_pet({World::home_of(text_of(pet, "ownerAccountId"))}, pet); }

Task<std::string> Travel::_open_way(AccountId who, Goal to, Value body) {
    constexpr int TRIES = 2;  // the area can end just as somebody comes
    _ways[who] = {to.area_id, Clock::now_ms() + GRANT_MS};
    for (int i = 0; i < TRIES && co_await _realm.areas->wake(to.area_id); ++i) {
        const Account* account = _realm.records.accounts.find(who);
        if (!account) break;
        if (body.is_object()) _send_in(to, _at(to, body));
        const std::string grant = Secrets::new_token(), area = _realm.areas->find(to.area_id)->token;
        const Value told = _grant_for(*account, grant, to.area_id);
        _realm.from_areas->tell(to.area_id, "register_join_grant", told);
        const auto runs_on = [&] { return _realm.areas->runs_on(to.area_id, area); };
        const std::int64_t end_ms = Clock::now_ms() + ACK_MS;
        while (!_open_grants.contains(grant) && runs_on() && Clock::now_ms() < end_ms) co_await Wait::next_frame();
        if (_open_grants.erase(grant) == 0 || !runs_on()) continue;
        // Where they still are, they can have picked something up meanwhile, or learned a spell.
        account = _realm.records.accounts.find(who);
        Value now = account ? _grant_for(*account, grant, to.area_id) : Value::object();
        now.set("expiresAtMs", told["expiresAtMs"]);
        if (now == told) co_return grant;
    }
    co_return "";
}

Value Travel::_take_way(const AccountId& who, const Goal& to, const std::string& grant, const Value& body) {
    Account& account = *_realm.records.accounts.find(who);
    if (account.area_id != to.area_id) {
        account.went_in_at = to.doorstep;
        // Else one account could play in both.
        _realm.from_areas->tell(account.area_id, "take_back_grants", Value::object({{"accountId", who}}));
    }
    account.area_id = to.area_id;
    if (body.is_object()) account.body = _at(to, body);
    add_once(account.visited, to.area_id);
    _realm.quests->look(account);
    const WorldArea& area = *_realm.world.find(to.area_id);
    return Value::object({{"areaId", to.area_id},
                          {"gamePort", _realm.areas->find(to.area_id)->port},
                          {"joinGrant", grant},
                          {"name", area.name},
                          {"interior", area.is_room()}});
}

// The body that went ahead.
void Travel::_turn_back(const AccountId& who, const std::string& area_id) {
    _ways.erase(who);
    const Account* account = _realm.records.accounts.find(who);
    if (!account || account->area_id != area_id) _take_body_out(area_id, who);
}

bool Travel::_is_full(const std::string& area_id) const {
    const RunningArea* area = _realm.areas->find(area_id);
    const std::vector<AccountId> there = area ? area->players : std::vector<AccountId>();
    const auto coming = std::ranges::count_if(_ways, [&](const auto& entry) {
        const auto& [who, way] = entry;
        return way.area_id == area_id && Clock::now_ms() < way.until_ms && !holds(there, who);
    });
    return std::ssize(there) + coming >= Areas::MOST_IN_ONE;
}

Value Travel::_grant_for(const Account& account, const std::string& grant, const std::string& area_id) const {
    return Value::object({{"grant", grant},
                          {"accountId", account.id},
                          {"entityId", account.body_id},
                          {"displayName", account.display_name},
                          {"characterSeed", account.character_seed},
                          {"appearance", account.appearance},
                          {"expiresAtMs", Clock::wall_ms() + GRANT_MS},
                          {"spells", Value::array(SpellBooks::known_of(account.spells))},
                          {"spellFills", account.spell_fills},
                          {"unlocks", Value::array({"cauldron"})},
                          {"form", account.form},
                          {"hiddenPortals", Value::array()},
                          {"carrying", _realm.carrying->held_by(account.id, area_id)},
                          {"firstVisit", !holds(account.visited, area_id)}});
}

void Travel::_take_body_out(const std::string& area_id, const AccountId& who) {
    _realm.from_areas->tell(area_id, "drop_body",
                            Value::object({{"accountId", who}, {"reason", DropReason::GONE_ELSEWHERE}}));
}
