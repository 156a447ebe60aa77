#include "local_realm/knocks.h"

#include <algorithm>
#include <vector>

#include "core/clock.h"
#include "core/lists.h"
#include "local_realm/area_desk.h"
#include "local_realm/areas.h"
#include "local_realm/homes.h"
#include "local_realm/local_realm.h"
#include "local_realm/secrets.h"
#include "local_realm/villagers.h"

namespace {

constexpr std::int64_t PATIENCE_MS = 45'000;  // of whoever stands at a door
constexpr std::int64_t REST_MS = 30'000;      // before the same door hears them again

}  // namespace

Knocks::Knocks(LocalRealm& realm) : _realm(realm) {
    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("knock",
             [this](Area area, Account& account, const Value& payload) { return _knock(area, account, payload); });
    areas.on("knock_answer", [this](Area area, Account& account, const Value& payload) {
        _answer(area, account, payload);
        return Answer::none();
    });
    areas.on("knock_withdraw", [this](Area, Account& account, const Value&) {
        _withdraw(account.id);
        return Answer::none();
    });
}

Value Knocks::_result(const AccountId& who, const Knock& knock, std::string_view result) const {
    const Account* owner = _realm.records.accounts.find(knock.owner);
    return Value::object({{"accountId", who},
                          {"entityId", knock.body},
                          {"x", knock.house.x},
                          {"y", knock.house.y},
                          {"result", result},
                          {"name", owner ? owner->display_name : ""}});
}

Answer Knocks::_knock(const std::string& area_id, const Account& account, const Value& payload) {
    const std::int64_t now_ms = Clock::now_ms();
    std::erase_if(_rests_until, [&](const auto& rest) { return rest.second <= now_ms; });
    const Cell house{int_of<int>(payload, "x"), int_of<int>(payload, "y")};
    const Account* owner = _realm.homes->who_lives_at(area_id, house);
    Knock knock{.id = Secrets::new_token().substr(0, 12),
                .body = account.body_id,
                .area_id = area_id,
                .area = text_of(payload, "spawnToken"),
                .house = house,
                .owner = owner ? owner->id : "",
                .until_ms = now_ms + PATIENCE_MS};
    const auto answer = [&](std::string_view result) {
        return Answer{"knock_result", _result(account.id, knock, result)};
    };
    if (!owner || !_realm.homes->is_online(owner->id)) return answer("away");
    if (_realm.villagers->holds(owner->id))  // who opens to nobody
        return answer(owner->area_id == World::home_of(owner->id) ? "no_answer" : "away");
    if (const auto open = _open.find(account.id); open != _open.end() && open->second.area == knock.area)
        return answer("busy");
    if (_rests_until.contains({account.id, owner->id})) return answer("wait");
    _withdraw(account.id);
    _open[account.id] = std::move(knock);
    return Answer::none();
}

// Only the owner's word counts, from where he really is.
void Knocks::_answer(const std::string& area_id, const Account& owner, const Value& payload) {
    const auto open =
        std::ranges::find_if(_open, [&](const auto& entry) { return entry.second.id == text_of(payload, "knockId"); });
    if (open == _open.end() || open->second.owner != owner.id || owner.area_id != area_id) return;
    const bool may_enter = flag_of(payload, "letIn");
    const auto [who, knock] = *open;
    _open.erase(open);
    if (!may_enter) _rests_until[{who, owner.id}] = Clock::now_ms() + REST_MS;
    _realm.from_areas->tell(knock.area_id, "knock_result", _result(who, knock, may_enter ? "let_in" : "kept_out"));
}

void Knocks::_withdraw(const AccountId& who) {
    const auto open = _open.extract(who);
    if (!open) return;
    const Knock& knock = open.mapped();
    _rests_until[{who, knock.owner}] = Clock::now_ms() + REST_MS;
    if (const Account* owner = knock.heard_by.empty() ? nullptr : _realm.records.accounts.find(knock.owner))
        _realm.from_areas->tell(owner->area_id, "knock_gone",
                                Value::object({{"accountId", owner->id}, {"knockId", knock.id}}));
}

// Wherever he goes, he is asked once more there.
void Knocks::_ask_owner(const AccountId& who, Knock& knock) {
    const Account* owner = _realm.records.accounts.find(knock.owner);
    const RunningArea* area = owner ? _realm.areas->find(owner->area_id) : nullptr;
    if (!area || !holds(area->players, owner->id)) return knock.heard_by.clear();
    if (knock.heard_by == area->token) return;
    const Account* knocker = _realm.records.accounts.find(who);
    const Value request = Value::object(
        {{"accountId", owner->id}, {"knockId", knock.id}, {"fromName", knocker ? knocker->display_name : ""}});
    if (!_realm.from_areas->tell(area->id, "knock_request", request).empty()) knock.heard_by = area->token;
}

void Knocks::look_after() {
    std::vector<AccountId> over;
    for (auto& [who, knock] : _open) {
        const RunningArea* area = _realm.areas->find(knock.area_id);
        if (Clock::now_ms() >= knock.until_ms || !area || area->token != knock.area)
            over.push_back(who);
        else
            _ask_owner(who, knock);
    }
    for (const AccountId& who : over) {
        const Knock knock = _open[who];
        _withdraw(who);
        _realm.from_areas->tell(knock.area_id, "knock_result", _result(who, knock, "no_answer"));
    }
}
