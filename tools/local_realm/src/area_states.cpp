#include "local_realm/area_states.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/bags.h"
#include "local_realm/carrying.h"
#include "local_realm/herd.h"
#include "local_realm/homes.h"
#include "local_realm/lands.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/tag.h"
#include "local_realm/travel.h"
#include "local_realm/unsaved.h"
#include "rules/homes/land_rules.h"
#include "rules/things/kinds.h"

namespace {

constexpr std::int64_t ROUND_HOLD_MS = 600'000;  // so long a round waits for its players

// In a home it belongs to who lives there; elsewhere it stays where its maker put it.
bool is_movable(const WorldArea& area, const Value& placement) {
    return area.is_own() && Kinds::row(text_of(placement, "objectKind")).carryable;
}

Value placements_of(const WorldArea& area) {
    Value placements = Value::array();
    for (const Value& placement : area.placements.items())
        if (!is_movable(area, placement)) placements.push(placement);
    return placements;
}

}  // namespace

AreaStates::AreaStates(LocalRealm& realm) : _realm(realm) {
    realm.from_areas->on("area_snapshot",
                         [this](const std::string& area_id, const Value& payload) { return _keep(area_id, payload); });
}

std::string AreaStates::write_start_of(const std::string& area_id) {
    const WorldArea& area = *_realm.world.find(area_id);
    std::optional<Value> start = _realm.folder.area_state(area_id);
    if (!start || !_realm.unsaved->make_up_for(area_id, *start)) return "";
    furnish(area_id);
    _realm.lands->keep_open(area_id, area);

    start->set("area", _config_of(area_id, area));
    start->set("ground", area.ground);
    start->set("regions", area.told["regions"]);
    start->set("portals", area.portals);
    start->set("landings", area.landings);
    start->set("placements", placements_of(area));
    start->set("houses", _realm.homes->houses_in(area_id));
    start->set("homeOwner", _realm.homes->owner_of(area_id));
    start->set("sky", _realm.sky());
    start->set("tag", _realm.tag->state());
    start->set("roamers", _realm.herd->in_area(area_id));
    Value& slugs = start->set("doorSlugs", Value::object());
    for (const Value& door : area.portals.items())
        if (const WorldArea* to = _realm.world.find(text_of(door, "destAreaId")))
            slugs.set(text_of(door, "destAreaId"), to->slug);
    if (start->has("keptAtMs") && Clock::wall_ms() - int_of(*start, "keptAtMs") > ROUND_HOLD_MS)
        start->set("freshRound", true);
    start->set("carryables", _realm.carrying->standing_in(area_id));
    Value& entities = start->set("entities", Value((*start)["entities"].items()));
    std::erase_if(entities.items(), [&](const Value& entity) {  // a deleted account's pet
        return flag_of(entity, "pet") && !_realm.records.accounts.contains(text_of(entity, "ownerAccountId"));
    });
    for (const auto& [id, account] : _realm.records.accounts)
        if (account.area_id == area_id && account.body.is_object()) entities.push(account.body);
    return _realm.folder.write_start_of_area(area_id, *start);
}

Value AreaStates::_config_of(const std::string& area_id, const WorldArea& area) const {
    const Value& parent = area.told["parentAreaSlug"];
    Value config = Value::object({{"name", area.name},
                                  {"areaType", area.told["areaType"]},
                                  {"rules", area.told["rules"]},
                                  {"tag", area.plays_tag()},
                                  {"width", area.width},
                                  {"height", area.height},
                                  {"layers", area.layers},
                                  {"entryX", area.entry.x},
                                  {"entryY", area.entry.y},
                                  {"isInterior", area.is_room()},
                                  {"parentSlug", parent},
                                  {"parentCell", _parent_cell_of(area)},
                                  {"enclosure", area.told["enclosure"]}});
    if (!area.is_own()) {
        config.set("slug", area.slug);
        return config;
    }
    const AccountId owner = World::owner_of(area_id);
    config.set(area.is_home() ? "homeOf" : "landOf", owner);
    config.set("name", area.is_home() ? _realm.homes->name_of(owner) : _realm.lands->name_of(owner));
    return config;
}

Value AreaStates::_parent_cell_of(const WorldArea& area) const {
    for (const Value& door : _realm.world.doors().items())
        if (text_of(door, "fromAreaSlug") == text_of(area.told, "parentAreaSlug") &&
            (area.is_home() ? text_of(door, "toSpecial") == "home_area" : text_of(door, "toAreaSlug") == area.slug))
            return door["fromCell"];
    return {};
}

// --- The ground, as it is seen from other areas ---

AreaStates::Ground AreaStates::_shaped(const WorldArea& area, const Value& edits) {
    Value::Array cells = area.ground.items();
    const Value::Array& numbers = edits.items();
    for (std::size_t i = 0; i + 5 <= numbers.size(); i += 5) {
        const auto number = [&](std::size_t at) { return numbers[i + at].as_int(-1); };
        const std::int64_t at = (number(0) * area.height + number(2)) * area.width + number(1);
        const bool holds = at >= 0 && at < static_cast<std::int64_t>(cells.size()) &&
                           cells[static_cast<std::size_t>(at)].as_int() == number(4);  // else it was painted anew
        if (holds) cells[static_cast<std::size_t>(at)] = number(3);
    }
    Value ground(std::move(cells));
    std::string digest = area.digest_of(ground);
    return {std::move(ground), std::move(digest), edits};
}

const AreaStates::Ground& AreaStates::ground_of(const std::string& area_id) {
    const auto known = _grounds.find(area_id);
    if (known != _grounds.end()) return known->second;
    const Value state = _realm.folder.area_state(area_id).value_or(Value());
    return _grounds[area_id] = _shaped(*_realm.world.find(area_id), state["groundEdits"]);
}

void AreaStates::_note_ground(const std::string& area_id, const Value& edits) {
    Ground& ground = _grounds[area_id];
    if (ground.edits == edits) return;
    const std::string before = std::exchange(ground, _shaped(*_realm.world.find(area_id), edits)).digest;
    if (ground.digest != before)
        _realm.from_players->tell_all("area_content_digest",
                                      Value::object({{"areaId", area_id}, {"digest", ground.digest}}));
}

void AreaStates::furnish(const std::string& area_id) {
    const WorldArea& area = *_realm.world.find(area_id);
    if (!area.is_home() || !add_once(_realm.records.furnished, area_id)) return;
    for (const Value& placement : area.placements.items())
        if (is_movable(area, placement) && !LandRules::is_portal_kind(text_of(placement, "objectKind")))
            _realm.carrying->make({.kind = text_of(placement, "objectKind"),
                                   .area_id = area_id,
                                   .at = {int_of<int>(placement, "x"), int_of<int>(placement, "y")},
                                   .facing = text_of(placement, "facing"),
                                   .made_by = World::owner_of(area_id)});
}

// Bodies are kept with their accounts: a player is in one area at a time, whatever each of them last saved.
Answer AreaStates::_keep(const std::string& area_id, const Value& payload) {
    std::int64_t told = _realm.unsaved->latest();
    if (const auto asked = _asked.find(area_id);
        asked != _asked.end() && asked->second.id == _realm.from_areas->id_heard()) {
        if (asked->second.is_first) return _asked.erase(asked), Answer::none();
        told = asked->second.told, asked->second.id.clear();
    } else if (_realm.unsaved->any_in(area_id)) {
        return Answer::none();  // nobody knows how much of that it holds: one that does is on its way
    }

    Value state = payload["state"];
    Value things = Value::array();
    for (const Value& entity : payload["state"]["entities"].items()) {
        const AccountId& owner = text_of(entity, "accountId");
        Account* account = owner.empty() ? nullptr : _realm.records.accounts.find(owner);
        if (account && account->area_id == area_id) account->body = entity;
        if (owner.empty()) things.push(entity);
    }
    state.set("entities", std::move(things));
    state.set("toldUpTo", told);
    state.set("keptAtMs", Clock::wall_ms());
    ground_of(area_id);  // as it was until now
    if (!_realm.folder.keep_area_state(area_id, state)) {
        Log::error("[realm] The state of %s can't be written. Is the disk full?", area_id);
        return Answer::none();
    }
    _realm.unsaved->settle(area_id, told);
    _note_ground(area_id, state["groundEdits"]);
    if (flag_of(payload, "final")) _awaited.erase(area_id);
    return {"area_snapshot_ack", Value::object({{"seq", payload["seq"]}})};
}

// Nobody comes in there any more.
void AreaStates::_clear_away() {
    Records& records = _realm.records;
    const auto asleep = std::ranges::find_if(records.abandoned,
                                             [&](const std::string& area_id) { return !_realm.areas->find(area_id); });
    if (asleep == records.abandoned.end()) return;
    std::optional<Value> state = _realm.folder.area_state(*asleep);
    if (state && !_realm.unsaved->make_up_for(*asleep, *state)) return;
    if (state) _give_back_all_in(*state);
    const std::string area_id = std::move(*asleep);
    records.abandoned.erase(asleep);
    _realm.carrying->forget(World::owner_of(area_id));  // guests can have put something down since
    std::erase(records.furnished, area_id);
    _grounds.erase(area_id);
    if (_realm.folder.keep(records)) _realm.folder.forget_area(area_id);
}

// To the bags that it fell out of, or that the area owes it to. Pets that were left there go home.
void AreaStates::_give_back_all_in(const Value& state) {
    const auto give = [&](const AccountId& to, const Value& kw, int count) {
        if (Account* account = _realm.records.accounts.find(to)) _realm.bags->change(*account, kw.as_int<int>(), count);
    };
    for (const Value& item : state["groundItems"].items()) give(text_of(item, "of"), item["kw"], 1);
    for (const Value& receipt : state["receipts"].items())
        for (const Value& item : receipt["items"].items())
            give(text_of(receipt, "accountId"), item["kw"], int_of<int>(item, "delta"));
    for (const Value& creature : state["entities"].items())
        if (flag_of(creature, "pet") && _realm.records.accounts.contains(text_of(creature, "ownerAccountId")))
            _realm.travel->bring_home(creature);
}

void AreaStates::look_after() {
    _clear_away();
    constexpr std::int64_t REST_MS = 1000, PATIENCE_MS = 5000;
    const std::int64_t now_ms = Clock::now_ms();
    for (const std::string& area_id : _realm.from_areas->linked()) {
        Asked& asked = _asked[area_id];
        if (now_ms - asked.at_ms < (asked.id.empty() ? REST_MS : PATIENCE_MS) || !_realm.unsaved->any_in(area_id))
            continue;
        asked.id = _realm.from_areas->tell(area_id, "request_snapshot");
        asked.told = _realm.unsaved->latest();
        asked.at_ms = now_ms;
    }
}

void AreaStates::close() {
    _closing = true;
    const Value notice = Value::object(
        {{"kind", "closing"}, {"message", "This realm is closing. What you have made is kept."}, {"graceSec", 0}});
    for (const auto& [id, account] : _realm.records.accounts) _realm.from_players->tell(id, "realm_notice", notice);
    for (const std::string& area_id : _realm.from_areas->linked()) {
        _realm.from_areas->tell(area_id, "area_shutdown");
        _awaited.insert(area_id);
    }
}
