#include "local_realm/bags.h"

#include <algorithm>
#include <utility>

#include "core/lists.h"
#include "local_realm/area_desk.h"
#include "local_realm/local_realm.h"
#include "local_realm/player_desk.h"
#include "rules/wire/protocol.h"

Bags::Bags(LocalRealm& realm) {
    using Area = const std::string&;
    AreaDesk& areas = *realm.from_areas;
    areas.on("inventory_grant", [](Area, Account& account, const Value& payload) { return _grant(account, payload); });
    areas.on("inventory_spend", [](Area, Account& account, const Value& payload) { return _spend(account, payload); });
    areas.on("inventory_spill",
             [this](Area, Account& account, const Value& payload) { return _spill(account, payload); });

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

Answer Bags::_grant(Account& account, const Value& payload) {
    const int kw = Protocol::whole_of(payload, "kw"), delta = Protocol::whole_of(payload, "delta");
    const int taken = account.bag.put_in(kw, delta);
    Value result = Value::object({{"entityId", payload["entityId"]},
                                  {"kw", kw},
                                  {"quantity", account.bag.count_of(kw)},
                                  {"first", taken > 0 && add_once(account.collected, kw)},
                                  {"delta", delta},
                                  {"taken", taken}});
    if (payload.has("from")) result.set("from", payload["from"]);
    return {"inventory_grant_result", std::move(result)};
}

Answer Bags::_spend(Account& account, const Value& payload) {
    std::map<int, int> price;
    for (const Value& item : payload["items"].items())
        price[Protocol::whole_of(item, "kw")] += std::max(Protocol::whole_of(item, "delta"), 0);
    bool can_pay =
        std::ranges::all_of(price, [&](const auto& part) { return account.bag.count_of(part.first) >= part.second; });

    Value missing = Value::array();  // of what must be at hand besides
    for (const Value& need : payload["needs"].items()) {
        const int kw = Protocol::whole_of(need, "kw");
        if (account.bag.count_of(kw) < price[kw] + Protocol::whole_of(need, "quantity")) missing.push(need);
    }
    can_pay = can_pay && missing.size() == 0;

    Value left = Value::array();
    for (const auto& [kw, count] : price) {
        if (can_pay) account.bag.take_out(kw, count);
        if (count > 0) left.push(Value::object({{"kw", kw}, {"quantity", account.bag.count_of(kw)}}));
    }
    Value result = Value::object({{"entityId", payload["entityId"]}, {"ok", can_pay}, {"items", std::move(left)}});
    if (missing.size() > 0) {
        result.set("refused", "needs");
        result.set("needs", std::move(missing));
    }
    return {"inventory_spend_result", std::move(result)};
}

Answer Bags::_spill(Account& account, const Value& payload) {
    const std::string& death = text_of(payload, "deathId");
    if (!_spilled.contains(death)) _spilled[death] = std::exchange(account.bag, {}).wire();
    return {"inventory_spill_result",
            Value::object({{"deathId", death}, {"entityId", payload["entityId"]}, {"items", _spilled[death]}})};
}
