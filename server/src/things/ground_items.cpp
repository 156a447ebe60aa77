#include "server/things/ground_items.h"

#include <algorithm>
#include <utility>

#include "core/lists.h"
#include "core/text.h"
#include "rules/wire/row_writer.h"
#include "rules/world/free_cells.h"
#include "rules/world/generation.h"
#include "rules/world/ground_types.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/realm/control_link.h"
#include "server/rounds/game_round.h"
#include "server/rounds/reward.h"
#include "server/things/bag_spills.h"
#include "server/things/covered_cells.h"
#include "server/things/growing.h"
#include "server/things/wet_piles.h"

std::string GroundItems::lay(const Cell& cell, int kw, const Way& way, const AccountId& of) {
    GroundItem item{Text::format("g%d", _last_number + 1), kw, of};
    Value told = _row(cell, item);
    if (way.thrown_from) told.set("from", spot(*way.thrown_from));
    if (way.fell) told.set("fell", true);
    std::string id = item.id;
    _add(cell, std::move(item));
    _area.outbox.to_all("ground_item_spawned", told);
    return id;
}

void GroundItems::place(const Cell& cell, int kw, int count) {
    for (; count > 0; --count) _add(cell, {Text::format("p%d", _last_number + 1), kw});
}

std::vector<GroundItem> GroundItems::clear() {
    std::vector<GroundItem> all;
    for (const auto& [cell, pile] : _piles) all.insert(all.end(), pile.begin(), pile.end());
    _piles.clear();
    _by_kw.clear();
    _total = _out_of_bags = 0;
    _area.growing->survey();
    return all;
}

std::vector<GroundItem> GroundItems::lift(const Cell& cell, const EntityId& by) {
    std::vector<int> kws;
    for (const GroundItem& item : at(cell)) kws.push_back(item.kw);
    return lift_some(cell, by, kws, kws.size());
}

std::vector<GroundItem> GroundItems::lift_some(const Cell& cell, const EntityId& by, const std::vector<int>& kws,
                                               std::size_t most) {
    std::vector<GroundItem>* pile = _piles.find(cell);
    if (!pile) return {};
    std::vector<GroundItem> lifted;
    std::erase_if(*pile, [&](const GroundItem& item) {
        const bool is_meant = lifted.size() < most && holds(kws, item.kw);
        if (is_meant) lifted.push_back(item);
        return is_meant;
    });
    if (pile->empty()) _piles.erase(cell);
    for (const GroundItem& item : lifted) {
        _count(cell, item, -1);
        _area.outbox.to_all("ground_item_removed", Value::object({{"id", item.id}}));
    }
    _area.game_round->saw_lifted(lifted, by);
    return lifted;
}

void GroundItems::make_way(const std::vector<Cell>& cells) {
    for (const Cell& cell : cells) {
        if (at(cell).empty()) continue;
        const SpotSet covered = CoveredCells::big(_area, cell.layer);
        const auto beside = FreeCells::nearest(_area.grid, cell, [&](const Cell& to) {
            return Generation::may_shed_under(_area.grid, to) && !_area.grid.is_lava(to) && !holds(cells, to) &&
                   !covered.contains(to);
        });
        if (!beside) continue;
        const std::vector<GroundItem> pile = std::move(*_piles.find(cell));
        _piles.erase(cell);
        for (const GroundItem& item : pile) {
            _count(cell, item, -1);
            _add(*beside, item);
            _area.outbox.to_all("ground_item_removed", Value::object({{"id", item.id}}));
            Value told = _row(*beside, item);
            told.set("from", spot(cell));
            _area.outbox.to_all("ground_item_spawned", told);
        }
    }
}

const std::vector<GroundItem>& GroundItems::at(const Cell& cell) const {
    static const std::vector<GroundItem> NOTHING;
    const std::vector<GroundItem>* pile = _piles.find(cell);
    return pile ? *pile : NOTHING;
}

int GroundItems::count_of(int kw) const {
    const auto count = _by_kw.find(kw);
    return count == _by_kw.end() ? 0 : count->second;
}

int GroundItems::count_at(const Cell& cell, int kw) const {
    return static_cast<int>(
        std::ranges::count_if(at(cell), [kw](const GroundItem& item) { return item.kw == kw && item.of.empty(); }));
}

bool GroundItems::is_full() const { return _total - _out_of_bags >= _area.settings.ground_item_cap; }

bool GroundItems::may_appear(int kw) const {
    constexpr int MAX_PER_ELEMENT = 20;
    return !is_full() && Generation::under_element_cap(count_of(kw), MAX_PER_ELEMENT);
}

Value GroundItems::wire() const {
    Value rows = Value::array();
    for (const auto& [cell, pile] : _piles)
        for (const GroundItem& item : pile) rows.push(_row(cell, item));
    return rows;
}

Value GroundItems::_row(const Cell& cell, const GroundItem& item) {
    return Value::object({{"id", item.id}, {"kw", item.kw}, {"x", cell.x}, {"y", cell.y}, {"layer", cell.layer}});
}

// Authored items are numbered with a "p", all others with a "g", from one count.
void GroundItems::_add(const Cell& cell, GroundItem item) {
    constexpr std::int64_t LARGEST = 1'000'000'000'000'000;
    if (item.id.starts_with('g') || item.id.starts_with('p')) {
        const std::int64_t number = Text::to_int(std::string_view(item.id).substr(1)).value_or(0);
        if (number < LARGEST) _last_number = std::max(_last_number, number);
    }
    _count(cell, item, 1);
    _piles[cell].push_back(std::move(item));
    _area.wet_piles->check(cell);
}

void GroundItems::_count(const Cell& cell, const GroundItem& item, int more) {
    _total += more;
    if (!item.of.empty()) return void(_out_of_bags += more);
    _by_kw[item.kw] += more;
    _area.growing->count(cell, item.kw, more);
}

void GroundItems::hydrate(const Value& saved) {
    for (const Value& row : saved["groundItems"].items()) {
        const Cell cell{int_of<int>(row, "x"), int_of<int>(row, "y"), int_of<int>(row, "layer")};
        const int kw = int_of<int>(row, "kw");
        if (_area.grid.in_bounds(cell) && GroundTypes::is_kw(kw))
            _add(cell, {text_of(row, "id"), kw, text_of(row, "of")});
    }
}

void GroundItems::save(Value& state) const {
    Value rows = Value::array();
    const auto add = [&rows](const Cell& cell, const GroundItem& item) {
        Value row = _row(cell, item);
        if (!item.of.empty()) row.set("of", item.of);
        rows.push(std::move(row));
    };
    for (const auto& [cell, pile] : _piles)
        for (const GroundItem& item : pile)
            if (!_area.reward->holds(item.id)) add(cell, item);  // the round lays it again
    // What somebody has lifted lies here until the director has it in the bag.
    std::int64_t number = _last_number;
    for (const auto& [id, question] : std::as_const(*_area.director).asked()) {
        const Value& grant = question.payload;
        const Value& from = grant["from"];
        if (question.type != "inventory_grant" || !from.is_object()) continue;
        const Cell cell{int_of<int>(from, "x"), int_of<int>(from, "y"), int_of<int>(from, "layer")};
        for (std::int64_t i = 0; i < int_of(grant, "delta"); ++i)
            add(cell, {Text::format("g%d", ++number), int_of<int>(grant, "kw"), text_of(grant, "of")});
    }
    for (const BagSpills::Falling& item : _area.bag_spills->falling())
        if (!_area.grid.is_lava(item.to)) add(item.to, {Text::format("g%d", ++number), item.kw, item.of});
    state.set("groundItems", std::move(rows));
}

void GroundItems::add_to_area(RowWriter& area) const { area.add("groundItems", *this); }

void GroundItems::write(JsonWriter& rows) const {
    rows.begin_array();
    for (const auto& [cell, pile] : _piles) {
        for (const GroundItem& item : pile) {
            rows.begin_object().key("id").value(item.id).key("kw").value(item.kw);
            rows.key("x").value(cell.x).key("y").value(cell.y).key("layer").value(cell.layer).end_object();
        }
    }
    rows.end_array();
}
