/*
 * Turns the bag of somebody who died into items on the ground. ask remembers the place of death
 * and puts the question to the director; the answer sorts the items into laid, burned and given
 * back, and queues the first two in _falling. fall works that queue off in portions, one portion a
 * call. Items cleared from the ground later return to their accounts through give_back.
 */
#include "server/things/bag_spills.h"

#include <algorithm>
#include <utility>

#include "core/log.h"
#include "core/ordered_map.h"
#include "rules/bodies/death_rules.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/bodies/dying.h"
#include "server/bodies/spot.h"
#include "server/realm/control_link.h"
#include "server/spells/payments.h"
#include "server/things/covered_cells.h"
#include "server/things/ground_items.h"

BagSpills::BagSpills(AreaServer& area) : _area(area) {
    area.director->on_answer("inventory_spill_result", "inventory_spill",
                             [this](const Question*, const Value& payload) { _spill(payload); });
}

void BagSpills::ask(const ComplexItem& body, const std::string& death) {
    // The answer brings neither account nor place, so both are kept here as they were at the
    // death.
    _deaths[death] = {body.account_id, body.grid_position};
    _area.director->ask("inventory_spill",
                        Value::object({{"accountId", body.account_id}, {"entityId", body.id}, {"deathId", death}}));
}

void BagSpills::_spill(const Value& payload) {
    constexpr int MOST_OF_EACH = 10'000;  // no bag holds more
    const std::string& death = text_of(payload, "deathId");
    // Extracting makes the entry good for one answer, so a repeated one can't spill the same bag
    // again.
    const auto known = _deaths.extract(death);
    if (!known) return;  // told twice
    const auto& [who, centre] = known.mapped();
    const EntityId& body = text_of(payload, "entityId");

    std::vector<PickupRules::Group> piles;
    std::vector<int> items;
    for (const Value& row : payload["items"].items()) {
        const int kw = int_of<int>(row, "kw");
        const int quantity = std::min(int_of<int>(row, "quantity"), MOST_OF_EACH);
        // A count of zero or less must stop here: below, it is cast to an unsigned size, and -1
        // would become an enormous insert.
        if (!GroundTypes::is_kw(kw) || quantity <= 0) continue;
        piles.push_back({kw, quantity});
        // One entry per single item: two of kw 3 and one of kw 5 become 3, 3, 5, so that items[i]
        // can be matched with cells[i].
        items.insert(items.end(), static_cast<std::size_t>(quantity), kw);
    }
    const int region = RegionRules::index_at(_area.regions, centre);
    // index_at gives a negative index outside all regions, so this is tested before the region is
    // read.
    const bool is_ringed = region >= 0 && _area.regions[static_cast<std::size_t>(region)].type == "arena";
    const std::vector<Cell> cells = DeathRules::spill_cells(
        _area.grid, centre, static_cast<int>(items.size()), CoveredCells::big(_area, centre.layer),
        is_ringed ? _area.regions[static_cast<std::size_t>(region)].rect : CellRect{});

    int laid = 0, burned = 0;
    std::vector<int> back;
    // What still waits to fall from earlier spills takes up room too. With a cap of 500, 480 on
    // the ground and 15 falling, 5 may be laid. The sum is signed because it can drop below zero.
    const auto room = static_cast<std::ptrdiff_t>(_area.settings.ground_item_cap) - _area.ground_items->total() -
                      std::ssize(_falling);
    for (std::size_t i = 0; i < items.size(); ++i) {
        // Burning items never reach the ground and need no room. With room for 1 and the cells
        // grass, grass, lava, the first item is laid, the second goes back and the third burns.
        const bool burns = i < cells.size() && _area.grid.is_lava(cells[i]);
        if (i >= cells.size() || (!burns && laid >= room)) {
            back.push_back(items[i]);
            continue;
        }
        ++(burns ? burned : laid);
        _falling.push_back({centre, cells[i], items[i], who});
    }
    // Burned items alone don't count as something lying on the ground.
    _area.dying->bag_is_spilled(body, death, laid > 0);
    const std::vector<PickupRules::Group> returned = PickupRules::group_by_element(back);
    _give_back(who, {}, returned);  // it isn't told as a find
    Log::line("[world %s] %s's bag spilled at %d,%d: %d on the ground, %d burned, %d given back",
              _area.settings.area_id, body, centre.x, centre.y, laid, burned, back.size());
    for (const auto& [kw, had] : piles) {
        const auto left = std::ranges::find(returned, kw, &PickupRules::Group::kw);
        // The new amount of a pile is what was given back of it: of 10 with 4 returned the client
        // hears 4, and 0 when none came back.
        const int quantity = left == returned.end() ? 0 : left->count;
        if (quantity == had) continue;  // clients take news of a full pile for a find without room
        _area.outbox.to_driver_of(body, "inventory_update",
                                  Value::object({{"kw", kw}, {"quantity", quantity}, {"first", false}}));
    }
}

void BagSpills::fall() {
    // The limit spreads a large spill over several calls; the rest keeps its order in the queue.
    for (std::size_t i = 0; i < FALL_IN_A_TICK && !_falling.empty(); ++i) {
        // Taken by value, since pop_front destroys the entry that references would point into.
        const auto [from, to, kw, of] = _falling.front();
        _falling.pop_front();
        // The grid is asked again here, so the cell as it is at the moment of falling decides
        // between laying and burning.
        if (!_area.grid.is_lava(to)) {
            _area.ground_items->lay(to, kw, {.thrown_from = from}, of);
            continue;
        }
        Value burned = spot_on_layer(to);
        burned.set("kw", kw);
        burned.set("from", spot(from));
        _area.outbox.to_all("loot_burned", burned);
    }
}

void BagSpills::give_back(const std::vector<GroundItem>& cleared) {
    OrderedMap<AccountId, std::vector<int>> lost;
    for (const GroundItem& item : cleared)
        if (!item.of.empty()) lost[item.of].push_back(item.kw);
    // Grouping by account first gives each owner one payment with summed counts, however many
    // items were cleared.
    for (const auto& [whose, kws] : lost) {
        const ComplexItem* body = std::as_const(_area).body_of(whose);  // they may be somewhere else by now
        // Without a body here the entity id stays empty, and the account id alone says whom to
        // pay.
        _give_back(whose, body ? body->id : EntityId(), PickupRules::group_by_element(kws));
    }
}

void BagSpills::_give_back(const AccountId& whose, const EntityId& told,
                           const std::vector<PickupRules::Group>& elements) {
    Value items = Value::array();
    for (const auto& [kw, count] : elements) items.push(Value::object({{"kw", kw}, {"delta", count}}));
    _area.payments->give_back(Value::object({{"accountId", whose}, {"entityId", told}, {"items", std::move(items)}}));
}
