#include "local_realm/villagers.h"

#include <algorithm>

#include "core/clock.h"
#include "core/log.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/local_realm.h"
#include "rules/homes/house_rules.h"
#include "rules/people/watcher_rules.h"
#include "rules/sky/sky_clock.h"
#include "rules/things/complex_item.h"

namespace {

constexpr double DOOR_CHANCE = 0.08;

Cell cell_in(const Value& pair) {
    return pair.size() == 2 ? Cell(pair[0].as_int<int>(), pair[1].as_int<int>()) : Cell();
}

}  // namespace

Villagers::Villagers(LocalRealm& realm) : _realm(realm) {
    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("villager_home", [this](Area area, Account& account, const Value&) {
        if (!holds(account.id) || account.area_id != area) return Answer::none();
        _go_in(account);
        _tell(area);  // nobody stays behind there, whatever else was on its way
        return Answer::none();
    });
    areas.on("villager_at_door",
             [this](Area area, Account& account, const Value& payload) { return _at_door(area, account, payload); });
}

void Villagers::arrived(const std::string& body) {
    std::erase_if(_arriving, [&](const AccountId& id) { return _realm.records.accounts.find(id)->body_id == body; });
}

// --- Who they are ---

void Villagers::gather() {
    for (const Value& row : _realm.writings.people["villagers"].items()) _enter(row, false);
    for (const Value& row : _realm.writings.people["watchers"].items()) _enter(row, true);
    for (const auto& [id, account] : _realm.records.accounts)
        if (id.starts_with(Records::VILLAGER) && !holds(id)) _realm.records.accounts.erase(AccountId(id));
}

void Villagers::_enter(const Value& row, bool watches) {
    const std::string& name = text_of(row, "id");
    Person person;
    if (watches) {
        const WatcherTable::Watcher* watcher = WatcherRules::table().watchers.find(name);
        if (!watcher) return Log::warning("[realm] %s watches nothing, and stays away", text_of(row, "name"));
        person.watcher = name;
        person.area_id = watcher->place.value_or(WatcherRules::table().place).area;
    }
    const Place house = _house_of(name);
    if (!house.area_id.empty())
        person = {.watcher = {}, .area_id = house.area_id, .doorstep = HouseRules::doorstep_of(house.at)};
    const WorldArea* place = _realm.world.find(person.area_id);
    if (!place) return Log::warning("[realm] %s has no home, and stays away", text_of(row, "name"));
    if (watches) person.doorstep = place->entry;

    const AccountId id = std::string(Records::VILLAGER) + name;
    Account& account = _realm.records.accounts[id];
    account.id = id;
    account.body_id = "p-" + id;
    account.display_name = text_of(row, "name");
    account.character_seed = text_of(row, "seed");
    account.appearance = row["looks"];
    account.house = house;
    _people[id] = person;
    if (watches)
        account.area_id = person.area_id;
    else if (!_realm.world.find(account.area_id))
        account.area_id = World::home_of(id);
    ComplexItem body = account.body.is_object() ? EntityFactory::from_dict(account.body)
                                                : ComplexItem::player(account.body_id, id, person.doorstep);
    body.display_name = account.display_name;
    body.character_seed = account.character_seed;
    body.appearance.read(account.appearance);
    account.body = body.to_dict();
}

// Theirs alone: a player who lived there before it was gets another one.
Place Villagers::_house_of(std::string_view name) {
    for (const WorldArea& area : _realm.world.areas())
        for (const Value& placement : area.placements.items()) {
            if (text_of(placement, "objectKind") != HouseRules::KIND || text_of(placement, "of") != name) continue;
            const Place house{area.slug, {int_of<int>(placement, "x"), int_of<int>(placement, "y")}};
            for (auto& [id, account] : _realm.records.accounts)
                if (account.house == house) account.house = {};
            return house;
        }
    return {};
}

void Villagers::fill_bag(Account& account) const {
    const auto person = _people.find(account.id);
    if (person == _people.end() || person->second.watcher.empty()) return;
    for (const auto& [kw, count] : WatcherRules::table().watchers.find(person->second.watcher)->bag)
        account.bag.put_in(kw, std::max(0, count - account.bag.count_of(kw)));
}

// --- What the areas hear of them ---

void Villagers::tell_again(const std::string& area_id) {
    const std::string& process = _realm.areas->find(area_id)->token;
    const bool is_new = std::exchange(_told[area_id], process) != process;
    _tell(area_id);
    for (const auto& [id, person] : _people) {
        Account& account = *_realm.records.accounts.find(id);
        if (account.area_id != area_id) continue;
        if (is_new) fill_bag(account);
        if (_arriving.contains(id))
            _realm.from_areas->tell(area_id, "hydrate_entity", Value::object({{"entity", account.body}}));
    }
}

void Villagers::_tell(const std::string& area_id) const {
    Value accounts = Value::array(), out = Value::array(), watchers = Value::array();
    std::set<std::string> doors_to;
    for (const auto& [id, person] : _people) {
        accounts.push(id);
        if (_realm.records.accounts.find(id)->area_id == area_id) out.push(id);
        if (person.watcher.empty())
            doors_to.insert(person.area_id);
        else
            watchers.push(Value::object({{"accountId", id}, {"key", person.watcher}}));
    }
    _realm.from_areas->tell(area_id, "villagers",
                            Value::object({{"accounts", std::move(accounts)},
                                           {"doorsTo", Value::array(doors_to)},
                                           {"doorChance", DOOR_CHANCE},
                                           {"out", std::move(out)},
                                           {"watchers", std::move(watchers)}}));
}

// The area hears first that he lives there now: else he would arrive as a player who is away.
void Villagers::_bring(Account& account, const std::string& area_id, const Cell& at) {
    account.area_id = area_id;
    account.body.set("x", at.x);
    account.body.set("y", at.y);
    account.body.set("layer", at.layer);
    _arriving.insert(account.id);
    _tell(area_id);
    _realm.from_areas->tell(area_id, "hydrate_entity", Value::object({{"entity", account.body}}));
}

void Villagers::_go_in(Account& account) {
    account.area_id = World::home_of(account.id);
    _arriving.erase(account.id);
}

// Who was sent away goes home from there; the others go where the door leads, as long as somebody lives there.
Answer Villagers::_at_door(const std::string& area_id, Account& account, const Value& payload) {
    const std::string& to = text_of(payload, "destAreaId");
    bool goes = holds(account.id);
    if (goes && account.area_id == area_id) {
        account.body = payload["entity"];
        if (flag_of(payload, "leaving"))
            _go_in(account);
        else if (_realm.world.find(to))
            _bring(account, to, {int_of<int>(payload, "destX"), int_of<int>(payload, "destY")});
        else
            goes = false;
    }
    return {"villager_door_result", Value::object({{"accountId", account.id}, {"go", goes}})};
}

// --- Their days ---

bool Villagers::_is_day() const {
    constexpr double DUSK = 0.3;
    const HourTable& table = SkyClock::table();
    const double elapsed_sec = static_cast<double>(Clock::wall_ms() - _realm.records.born_ms) / 1000;
    const double lamp = SkyClock::lamp_at(table, SkyClock::Lamp::WARM, elapsed_sec, SkyClock::cycle_sec(table));
    return table.is_empty || SkyClock::light_at(table, lamp) > DUSK;
}

bool Villagers::_is_in(const Account& account) const { return account.area_id == World::home_of(account.id); }

// One at a time: nobody sees them all come out at once.
void Villagers::look_after() {
    constexpr std::int64_t EVERY_MS = 1000;
    const std::int64_t now_ms = Clock::now_ms();
    if (now_ms < _next_look_ms) return;
    _next_look_ms = now_ms + EVERY_MS;
    const bool is_day = _is_day();
    std::vector<AccountId> due;
    for (auto& [id, person] : _people) {
        Account& account = *_realm.records.accounts.find(id);
        const bool is_out_late = !_is_in(account) && now_ms >= person.sent_again_ms;
        if (!person.watcher.empty())
            _restock(account, person);
        else if (is_day ? account.area_id != person.area_id : is_out_late)
            due.push_back(id);
    }
    if (due.empty()) return;
    const AccountId& who = _random.pick(due);
    Account& account = *_realm.records.accounts.find(who);
    Person& person = _people.at(who);
    if (!is_day)
        _send_home(account, person);
    else if (_is_in(account))
        _bring(account, person.area_id, person.doorstep);
    else
        _come_back(account, person);
}

// Who has cast all that he had finds more in time: else nobody would step in any more for players who keep losing.
void Villagers::_restock(Account& account, Person& person) const {
    constexpr std::int64_t REST_MS = 60'000;
    const std::int64_t now_ms = Clock::now_ms();
    const bool has_rested = account.bag == person.bag && now_ms - person.has_it_since_ms >= REST_MS;
    if (has_rested) fill_bag(account);
    if (account.bag == person.bag) return;
    person.bag = account.bag;
    person.has_it_since_ms = now_ms;
    if (has_rested)
        _realm.from_areas->tell(
            account.area_id, "inventory_spend_result",
            Value::object({{"entityId", account.body_id}, {"ok", true}, {"items", account.bag.wire()}}));
}

// From where nobody is who could see them there.
void Villagers::_come_back(Account& account, const Person& person) {
    constexpr double CHANCE = 0.1;
    if (_realm.areas->find(account.area_id) || !_random.chance(CHANCE)) return;
    for (const Value& door : _realm.world.doors().items())
        if (text_of(door, "fromAreaSlug") == account.area_id && text_of(door, "toAreaSlug") == person.area_id)
            return _bring(account, person.area_id, cell_in(door["toCell"]));
}

// Told again after a while: he may have lost his way, or the area its link.
void Villagers::_send_home(Account& account, Person& person) {
    constexpr std::int64_t AGAIN_MS = 60'000;
    if (!_realm.areas->find(account.area_id)) return _go_in(account);
    Value sent = Value::object({{"accountId", account.id}});
    if (account.area_id == person.area_id)
        sent.set("doorstep", Value::object({{"x", person.doorstep.x}, {"y", person.doorstep.y}}));
    if (!_realm.from_areas->tell(account.area_id, "villager_go_home", sent).empty())
        person.sent_again_ms = Clock::now_ms() + AGAIN_MS;
}
