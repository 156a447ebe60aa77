#include "local_realm/bags.h"

#include <algorithm>
#include <utility>

#include "core/lists.h"
#include "local_realm/area_desk.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "local_realm/quest_log.h"
#include "local_realm/unsaved.h"
#include "local_realm/villagers.h"
#include "rules/spells/spells.h"

Bags::Bags(LocalRealm& realm) : _realm(realm) {
    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("inventory_grant", [this](Area area, const Value& payload) { return _grant(area, payload); });
    areas.on("inventory_spend",
             [this](Area area, Account& account, const Value& payload) { return _spend(area, account, payload); });
    areas.on("inventory_spill",
             [this](Area area, Account& account, const Value& payload) { return _spill(area, account, payload); });

    PlayerDesk& players = *realm.from_players;
    players.on("get_inventory", [](Account& account, const Value&) {
        const bool ever_held = !account.collected.empty();
        return Answer{"inventory", Value::object({{"items", account.bag.wire()}, {"everHeld", ever_held}})};
    });
    players.on("get_collections", [](Account& account, const Value&) {
        const Value elements(Value::array(account.collected));
        return Answer{"collections", Value::object({{"elements", elements}})};
    });
}

Bags::Taken Bags::put_in(Account& account, int kw, int count) {
    Taken taken{.count = account.bag.put_in(kw, count)};
    if (taken.count == 0) return taken;
    taken.is_first = add_once(account.collected, kw);
    _realm.quests->look(account);
    return taken;
}

void Bags::give(Account& account, const Bag& elements) {
    for (const Value& pile : elements.wire().items())
        change(account, int_of<int>(pile, "kw"), int_of<int>(pile, "quantity"));
}

int Bags::change(Account& account, int kw, int by) {
    const Taken taken = by > 0 ? put_in(account, kw, by) : Taken{.count = -account.bag.take_out(kw, -by)};
    if (taken.count < 0) _realm.quests->look(account);
    if (taken.count != 0) _tell(account, kw, taken);
    return taken.count;
}

void Bags::_tell(const Account& account, int kw, const Taken& taken) {
    _realm.from_areas->tell(account.area_id, "inventory_grant_result",
                            Value::object({{"entityId", account.body_id},
                                           {"kw", kw},
                                           {"quantity", account.bag.count_of(kw)},
                                           {"first", taken.is_first},
                                           {"delta", taken.count},
                                           {"taken", taken.count}}));
}

// Whoever has no account any more takes nothing.
Answer Bags::_grant(const std::string& area_id, const Value& payload) {
    const int kw = int_of<int>(payload, "kw"), delta = int_of<int>(payload, "delta");
    Account* account = _realm.records.accounts.find(text_of(payload, "accountId"));
    const Taken taken = account ? put_in(*account, kw, delta) : Taken();
    const Value& from = payload["from"];
    if (taken.count > 0) {
        Change change{.area_id = area_id, .account = account->id};
        if (from.is_object())
            change.lifted = Value::object({{"kw", kw},
                                           {"count", taken.count},
                                           {"x", from["x"]},
                                           {"y", from["y"]},
                                           {"layer", from["layer"]},
                                           {"ids", payload["ids"]}});
        else
            change.returned.put_in(kw, taken.count);
        _realm.unsaved->note(std::move(change));
        if (account->area_id != area_id) _tell(*account, kw, taken);
    }
    Value result = Value::object({{"entityId", payload["entityId"]},
                                  {"kw", kw},
                                  {"quantity", account ? account->bag.count_of(kw) : 0},
                                  {"first", taken.is_first},
                                  {"delta", delta},
                                  {"taken", taken.count}});
    if (payload.has("from")) result.set("from", from);
    return {"inventory_grant_result", std::move(result)};
}

Answer Bags::_spend(const std::string& area_id, Account& account, const Value& payload) {
    std::map<int, int> price;
    for (const Value& item : payload["items"].items())
        price[int_of<int>(item, "kw")] += std::max(int_of<int>(item, "delta"), 0);
    bool can_pay =
        std::ranges::all_of(price, [&](const auto& part) { return account.bag.count_of(part.first) >= part.second; });

    Value missing = Value::array();  // of what must be at hand besides
    for (const Value& need : payload["needs"].items()) {
        const int kw = int_of<int>(need, "kw");
        if (account.bag.count_of(kw) < price[kw] + int_of<int>(need, "quantity")) missing.push(need);
    }
    can_pay = can_pay && missing.size() == 0;

    Change change{.area_id = area_id, .account = account.id, .paid_for = text_of(payload, "reason")};
    Value left = Value::array();
    for (const auto& [kw, count] : price) {
        if (can_pay) change.paid.put_in(kw, account.bag.take_out(kw, count));
        if (count > 0) left.push(Value::object({{"kw", kw}, {"quantity", account.bag.count_of(kw)}}));
    }
    if (!change.paid.empty()) _realm.unsaved->note(std::move(change));
    if (can_pay && !Spells::spell_of(text_of(payload, "reason")).id.empty())
        _realm.quests->note(account, "cast", text_of(payload, "reason"));
    _realm.quests->look(account);
    Value result = Value::object({{"entityId", payload["entityId"]}, {"ok", can_pay}, {"items", std::move(left)}});
    if (missing.size() > 0) {
        result.set("refused", "needs");
        result.set("needs", std::move(missing));
    }
    return {"inventory_spend_result", std::move(result)};
}

Answer Bags::_spill(const std::string& area_id, Account& account, const Value& payload) {
    const std::string& death = text_of(payload, "deathId");
    const bool is_new = !_spilled.contains(text_of(payload, "spawnToken") + death);
    Value& items = _spilled[text_of(payload, "spawnToken") + death];  // each area's process counts its deaths anew
    if (is_new && _realm.world.find(area_id)->is_land()) {
        items = Value::array();  // its owner may do there what he likes, and no guest loses anything by it
    } else if (is_new) {
        items = account.bag.wire();
        if (!account.bag.empty())
            _realm.unsaved->note(
                {.area_id = area_id, .account = account.id, .spilled = std::exchange(account.bag, {})});
        _realm.villagers->fill_bag(account);
        _realm.quests->look(account);
    }
    return {"inventory_spill_result",
            Value::object({{"deathId", death}, {"entityId", payload["entityId"]}, {"items", items}})};
}
