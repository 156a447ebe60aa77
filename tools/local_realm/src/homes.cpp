#include "local_realm/homes.h"

#include <utility>

#include "core/clock.h"
#include "core/text.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/local_realm.h"
#include "local_realm/villagers.h"
#include "rules/homes/house_rules.h"

namespace {

constexpr std::int64_t LOOK_MS = 250;
constexpr std::int64_t AWAY_MS = 8000;     // a way through a door puts out no light
constexpr std::int64_t VISIT_MS = 80'000;  // so long a guest may come back: until his body has gone

Value card_of(const Account& account) {
    return Value::object(
        {{"name", account.display_name}, {"seed", account.character_seed}, {"appearance", account.appearance}});
}

}  // namespace

void Homes::look_after() {
    if (Clock::now_ms() < _looks_ms) return;
    _looks_ms = Clock::now_ms() + LOOK_MS;
    _see_who_plays();
    _house_newcomers();
    for (const std::string& area_id : _realm.from_areas->linked()) {
        const Value houses = houses_in(area_id), owner = owner_of(area_id);
        Value& told = _told[area_id];
        if (houses.size() > 0 && told["houses"] != houses)
            _realm.from_areas->tell(area_id, "houses_changed", Value::object({{"houses", houses}}));
        if (owner.size() > 0 && told["homeOwner"] != owner)
            _realm.from_areas->tell(area_id, "home_owner", Value::object({{"homeOwner", owner}}));
        told = Value::object({{"houses", houses}, {"homeOwner", owner}});
    }
}

void Homes::_see_who_plays() {
    const std::int64_t now_ms = Clock::now_ms();
    for (const auto& [id, account] : _realm.records.accounts)
        if (_realm.areas->holds(id)) _seen_ms[id] = now_ms;
    std::erase_if(_seen_ms, [&](const auto& seen) { return now_ms - seen.second > AWAY_MS; });
}

void Homes::_house_newcomers() {
    std::vector<Place> free = _sites();
    std::vector<Account*> homeless;
    for (auto& [id, account] : _realm.records.accounts)
        if (std::erase(free, account.house) == 0 && !_realm.villagers->holds(id)) homeless.push_back(&account);
    for (Account* account : homeless) {
        account->house = free.empty() ? Place() : free.front();
        if (!free.empty()) free.erase(free.begin());
    }
}

std::vector<Place> Homes::_sites() const {
    std::vector<Place> sites;
    for (const WorldArea& area : _realm.world.areas())
        for (const Value& placement : area.placements.items())
            if (text_of(placement, "objectKind") == HouseRules::KIND)
                sites.push_back({area.slug, {int_of<int>(placement, "x"), int_of<int>(placement, "y")}});
    return sites;
}

// The realm's own people keep their lamps lit whether they are in or out.
bool Homes::is_online(const AccountId& who) const { return _seen_ms.contains(who) || _realm.villagers->holds(who); }

std::string Homes::name_of(const AccountId& owner) const {
    const Account* account = _realm.records.accounts.find(owner);
    return Text::format("%s's home", account ? account->display_name : "Nobody");
}

Place Homes::doorstep_of(const Account& owner) {
    return {owner.house.area_id, HouseRules::doorstep_of(owner.house.at)};
}

const Account* Homes::who_lives_at(const std::string& area_id, const Cell& house) const {
    for (const auto& [id, account] : std::as_const(_realm.records.accounts))
        if (account.house == Place{area_id, house}) return &account;
    return nullptr;
}

Value Homes::houses_in(const std::string& area_id) const {
    Value rows = Value::array();
    for (const Place& site : _sites()) {
        if (site.area_id != area_id) continue;
        Value row = Value::object({{"x", site.at.x}, {"y", site.at.y}});
        if (const Account* account = who_lives_at(area_id, site.at)) {
            Value& owner = row.set("owner", card_of(*account));
            owner.set("accountId", account->id);
            owner.set("entityId", account->body_id);
            owner.set("online", is_online(account->id));
        }
        rows.push(std::move(row));
    }
    return rows;
}

Value Homes::owner_of(const std::string& area_id) const {
    const Account* account = _realm.records.accounts.find(World::owner_of(area_id));
    return account && area_id == World::home_of(account->id) ? card_of(*account) : Value::object();
}

bool Homes::has(const std::string& area_id) const {
    const AccountId owner = World::owner_of(area_id);
    return _realm.world.find(area_id) && (owner.empty() || _realm.records.accounts.contains(owner));
}

bool Homes::may_enter(const Account& who, const std::string& area_id) {
    const AccountId owner = World::owner_of(area_id);
    if (owner.empty() || owner == who.id) return true;
    const std::int64_t left_ms = int_of(who.body, "awayAt");
    return area_id == who.area_id && (left_ms == 0 || Clock::wall_ms() - left_ms < VISIT_MS);
}
