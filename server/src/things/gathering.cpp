#include "server/things/gathering.h"

#include <algorithm>

#include "core/clock.h"
#include "core/ordered_map.h"
#include "rules/bodies/mud_rules.h"
#include "rules/homes/house_rules.h"
#include "rules/things/pickup_rules.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/realm/control_link.h"
#include "server/things/ground_items.h"

namespace {

Value grant(const ComplexItem& body, int kw, int count) {
    return Value::object({{"accountId", body.account_id}, {"entityId", body.id}, {"kw", kw}, {"delta", count}});
}

}  // namespace

Gathering::Gathering(AreaServer& area) : _area(area) {
    area.director->on_answer("inventory_grant_result", "inventory_grant",
                             [this](const Question* question, const Value& payload) { _finish(question, payload); });
}

std::vector<int> Gathering::pick_up(const ComplexItem& body) {
    const Cell& cell = body.grid_position;
    if (body.account_id.empty() || HouseRules::is_visitor(_area.config.home_of, body.account_id)) return {};
    if (!_area.director->is_registered() || _area.ground_items->at(cell).empty()) return {};

    std::vector<int> all;
    OrderedMap<AccountId, OrderedMap<int, Value>> ids;  // by owner and element
    for (const GroundItem& item : _area.ground_items->lift(cell, body.id)) {
        all.push_back(item.kw);
        ids[item.of][item.kw].push(item.id);
    }
    for (const auto& [of, by_kw] : ids)
        for (const auto& [kw, lifted] : by_kw) take(body, kw, lifted, of);
    return all;
}

void Gathering::take(const ComplexItem& body, int kw, const Value& ids, const AccountId& of) {
    Value request = grant(body, kw, std::max(1, static_cast<int>(ids.size())));
    if (!of.empty()) request.set("of", of);
    request.set("from", spot_on_layer(body.grid_position));
    if (ids.size() > 0) request.set("ids", ids);
    _area.director->ask("inventory_grant", std::move(request));
}

void Gathering::wade_out(const ComplexItem& body, const Cell& from) {
    if (body.account_id.empty() || _area.settings.standalone() || !_area.grid.in_bounds(from)) return;
    const int mud = _area.grid.ground_at(from);
    if (!MudRules::leaving_mud(mud, _area.grid.ground_at(body.grid_position))) return;
    const std::int64_t now_ms = Clock::now_ms();
    std::erase_if(_mud_granted_ms, [&](const auto& last) { return MudRules::may_grant_again(now_ms, last.second); });
    if (!_mud_granted_ms.emplace(body.account_id, now_ms).second) return;
    _area.director->ask("inventory_grant", grant(body, mud, _random.whole(MudRules::EXIT_MIN, MudRules::EXIT_MAX)));
}

void Gathering::_finish(const Question* question, const Value& payload) {
    _put_back(payload, question ? text_of(question->payload, "of") : "");
    _area.outbox.to_driver_of(text_of(payload, "entityId"), "inventory_update",
                              Value::object({{"kw", int_of(payload, "kw")},
                                             {"quantity", int_of(payload, "quantity")},
                                             {"first", flag_of(payload, "first")}}));
}

// What did not fit into the bag falls back to where it was picked up.
void Gathering::_put_back(const Value& payload, const AccountId& of) {
    const Value& from = payload["from"];
    const std::int64_t delta = int_of(payload, "delta");
    const int left = PickupRules::left_over(delta, int_of(payload, "taken", delta));
    const Cell cell{int_of<int>(from, "x", -1), int_of<int>(from, "y", -1), int_of<int>(from, "layer")};
    const int kw = int_of<int>(payload, "kw");
    if (!from.is_object() || !_area.grid.in_bounds(cell) || !GroundTypes::is_kw(kw)) return;
    for (int i = 0; i < left; ++i) _area.ground_items->lay(cell, kw, {.thrown_from = {}, .fell = true}, of);
}
