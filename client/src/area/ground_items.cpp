#include "client/area/ground_items.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "client/area/arrival.h"
#include "client/area/entities.h"
#include "client/area/rafts.h"
#include "client/area/world_scene.h"
#include "client/bodies/held_thing.h"
#include "client/bodies/thing_node.h"
#include "client/client_main.h"
#include "client/ground/ground_heights.h"
#include "client/models/models.h"
#include "client/swim_look.h"
#include "client/units.h"
#include "core/random.h"
#include "told_cell.h"

namespace {

constexpr double FALL_SECONDS = 0.5;
constexpr float ARC_HEIGHT = 1.4f;
constexpr float FALL_HEIGHT = 1, FALL_SHARE = 0.8f, FALL_SETTLE = 0.04f;  // it drops, and then comes to rest
constexpr double OFF_CENTRE = 0.3;
constexpr std::int64_t SHOW_US = 1000;          // of a frame
constexpr std::int64_t SINKS_WITHIN_MS = 1000;  // after it was lifted
constexpr float SINKING_ROLL = 0.5f;

void go_down(Node3D& thing, float depth, double seconds) {
    thing.tween()
        ->to(Drive::position(thing, Drive::Axis::Y), thing.position().y - depth, seconds, Curve::QUAD_IN)
        .to(Drive::turn(thing, Drive::Axis::Z), SINKING_ROLL, seconds)
        .at_end([&thing] { thing.free_later(); });
}

// What lies here still as it was told stays.
template <class Thing>
void drop_others(std::unordered_map<std::string, Thing>& here, const std::unordered_map<std::string, Thing>& told) {
    std::erase_if(here, [&](const auto& entry) {
        const auto still = told.find(entry.first);
        if (still != told.end() && entry.second.lies_as(still->second)) return false;
        if (entry.second.node) entry.second.node->free_later();
        return true;
    });
}

}  // namespace

GroundItems::GroundItems(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("ground_item_spawned", [this](const Value& payload) {
        const std::string& id = text_of(payload, "id");
        if (id.empty() || _items.contains(id)) return;
        Item& item = _items[id] = {.kw = int_of<int>(payload, "kw"), .cell = cell_of(payload)};
        _show(id, item);
        if (item.node) _throw_in(id, item, payload);
    });
    messages.on("ground_item_removed", [this](const Value& payload) { _remove(text_of(payload, "id")); });
    messages.on("mini_game_reset", [this](const Value& payload) { _take_items(payload["groundItems"]); });
    messages.on("spell_taken", [this](const Value& payload) { drop_scroll(text_of(payload, "spellId")); });
    messages.on("sank", [this](const Value& payload) {
        if (flag_of(payload, "loot")) _sink(payload);
        if (flag_of(payload, "atOnce")) _sink_thing(payload);
    });
}

void GroundItems::frame() {
    const auto is_gone = [](const Lifted& thing) {
        if (Clock::now_ms() - thing.since_ms < SINKS_WITHIN_MS) return false;
        if (thing.node) thing.node->free_later();
        return true;
    };
    std::erase_if(_lifted, is_gone);
    if (std::exchange(_any_taken, false)) _uncover();
    if (_rafts != _client.rafts->version()) _settle_all();
}

void GroundItems::area_forgotten() {
    _items.clear();  // their nodes leave with the ground that they lie on
    _forget_piles();
    _scrolls.clear();
    _waiting.clear();
    _lifted.clear();
    _ground = nullptr;
}

// --- What the area tells ---

void GroundItems::arrive(const Value& items, const Value& scrolls) {
    _take_items(items);
    _take_scrolls(scrolls);
}

void GroundItems::_take_items(const Value& rows) {
    std::unordered_map<std::string, Item> told;
    told.reserve(rows.size());
    for (const Value& row : rows.items())
        if (const std::string& id = text_of(row, "id"); !id.empty())
            told[id] = {.kw = int_of<int>(row, "kw"), .cell = cell_of(row)};
    drop_others(_items, told);
    _items.merge(told);
    _forget_piles();
    for (const auto& [id, item] : _items) {
        if (item.node)
            _seen_beside += _piles[item.cell].seen++ > 0;
        else
            _waiting.push_back(id);
    }
    _show_waiting();
}

void GroundItems::_take_scrolls(const Value& rows) {
    std::unordered_map<std::string, Scroll> told;
    for (const Value& row : rows.items())
        if (const std::string& spell = text_of(row, "spellId"); !spell.empty())
            told.try_emplace(spell, Scroll{cell_of(row)});
    drop_others(_scrolls, told);
    _scrolls.merge(told);
    _show_waiting();
}

void GroundItems::drop_scroll(const std::string& spell) {
    const auto known = _scrolls.find(spell);
    if (known == _scrolls.end()) return;
    if (known->second.node) known->second.node->free_later();
    _scrolls.erase(known);
}

// --- How it is drawn ---

void GroundItems::lie_in(AreaView& view) {
    _ground = view.make<LyingThings>(view.grid(), "ground_items");
    _ground->ringing.connect(
        *_ground, [this](const glm::vec3& at, double size) { ringing(at, static_cast<float>(size), false); });
    view.ground_redrawn.connect(*_ground, [this](const CellRect&) { _settle_all(); });
    _waiting.clear();
    _lifted.clear();
    _forget_piles();
    for (auto& [id, item] : _items) {
        item.node = nullptr;
        item.in_flight = false;
        _waiting.push_back(id);
    }
    for (auto& [spell, scroll] : _scrolls) scroll.node = nullptr;
    _show_waiting();
}

void GroundItems::_forget_piles() {
    _piles.clear();
    _seen_beside = 0;
}

// Where many have died, thousands lie for good: then one of each pile covers the floor.
bool GroundItems::_shows_more_of(const Pile& pile) const {
    constexpr int MOST_SEEN = 12, MOST_BESIDE = 220;
    return pile.seen == 0 || (pile.seen < MOST_SEEN && _seen_beside < MOST_BESIDE);
}

// Thousands may lie about: some in each frame.
void GroundItems::_show_waiting() {
    if (!_ground) return;
    _client.arrival->jobs.add_patient(*_ground, [this] {
        for (auto& [spell, scroll] : _scrolls) {
            if (scroll.node) continue;
            auto model = Models::of_spell(spell);
            if (!model) continue;
            Node3D& node = _ground->make<Node3D>("spell_scroll_" + spell);
            node.add(std::move(model));
            _ground->lay_on(scroll.cell, node, LyingThings::SCROLL_ABOVE);
            scroll.node = node;
        }
        const std::int64_t start_us = Clock::now_us();
        while (!_waiting.empty()) {
            if (Clock::now_us() - start_us > SHOW_US) return ArrivalQueue::Answer::LATER;
            const auto next = _items.find(_waiting.back());
            _waiting.pop_back();
            if (next == _items.end() || next->second.node) continue;
            _show(next->first, next->second);
            if (next->second.node) _settle(next->first, next->second);
        }
        return ArrivalQueue::Answer::DONE;
    });
}

void GroundItems::_show(const std::string& id, Item& item) {
    if (!_ground) return;
    Pile& pile = _piles[item.cell];
    if (!_shows_more_of(pile)) return pile.covered.push_back(id);
    auto model = Models::of_element(item.kw);
    if (!model) return;
    _seen_beside += pile.seen++ > 0;
    Node3D& node = _ground->make<Node3D>("ground_item_" + id);
    node.set_position(resting_place(*_client.area.grid, id, item.cell));
    node.add(std::move(model));
    item.node = node;
}

void GroundItems::_uncover() {
    for (auto& [cell, pile] : _piles) {
        while (!pile.covered.empty() && _shows_more_of(pile)) {
            const auto next = _items.find(pile.covered.back());
            pile.covered.pop_back();
            if (next == _items.end() || next->second.node || next->second.cell != cell) continue;
            _show(next->first, next->second);
            if (next->second.node) _settle(next->first, next->second);
        }
    }
}

// On the water it floats, unless something floats there already that it can lie on.
void GroundItems::_settle(const std::string& id, Item& item) {
    const AreaGrid& grid = *_client.area.grid;
    const SwimRules::Decks& decks = _client.rafts->decks();
    item.on_water = grid.is_swim(item.cell);
    if (SwimRules::swims_at(grid, item.cell, decks))
        _ground->let_float(item.cell, *item.node, SwimLook::phase_of(id));
    else
        _ground->lay(item.cell, *item.node, item.on_water ? SwimLook::DECK_ABOVE : 0);
}

void GroundItems::_settle_all() {
    _rafts = _client.rafts->version();
    if (!_ground) return;
    for (auto& [id, item] : _items) {
        if (!item.node || item.in_flight) continue;
        if (item.on_water || _client.area.grid->is_swim(item.cell)) _settle(id, item);
    }
}

glm::vec3 GroundItems::resting_place(const AreaGrid& grid, const std::string& id, const Cell& cell) {
    Random chance = Random::from_text(id);
    const double out = chance.real(0, OFF_CENTRE), angle = chance.real(0, 2 * std::numbers::pi);
    return Units::cell_to_world(cell, GroundMesh::surface_height(grid, cell)) +
           Units::CELL_3D * glm::vec3(out * std::cos(angle), 0, out * std::sin(angle));
}

// --- How it comes and goes ---

float GroundItems::fall_lift(float share) {
    share = std::clamp(share, 0.0f, 1.0f);
    if (share >= FALL_SHARE)
        return FALL_SETTLE * std::sin(std::numbers::pi_v<float> * (share - FALL_SHARE) / (1 - FALL_SHARE));
    const float fallen = share / FALL_SHARE;
    return FALL_HEIGHT * (1 - fallen * fallen);
}

Tween& GroundItems::fly(Node3D& thing, const glm::vec3& from, std::function<glm::vec3()> rest) {
    thing.set_position(from);
    return thing.tween()->run(
        [&thing, from, rest = std::move(rest)](float share) {
            thing.set_position(glm::mix(from, rest(), share) + glm::vec3(0, ARC_HEIGHT * 4 * share * (1 - share), 0));
        },
        ARC_SECONDS);
}

// It comes down on the ground as that is by then.
void GroundItems::_throw_in(const std::string& id, Item& item, const Value& payload) {
    const Cell source(int_of<int>(payload["from"], "x", -1), int_of<int>(payload["from"], "y", -1), item.cell.layer);
    const bool is_thrown = source.x >= 0;
    if (!is_thrown && !flag_of(payload, "fell")) return _settle(id, item);

    Node3D& node = *item.node;
    const std::shared_ptr<const AreaGrid> grid = _client.area.grid;
    const auto rest = [grid, id, cell = item.cell] { return resting_place(*grid, id, cell); };
    const auto fall = [&node, rest](float share) { node.set_position(rest() + glm::vec3(0, fall_lift(share), 0)); };
    item.in_flight = true;
    if (!is_thrown) fall(0);
    Tween& flight =
        is_thrown ? fly(node, _client.scene->view()->thrown_from(source), rest) : node.tween()->run(fall, FALL_SECONDS);
    flight.at_end([this, id, &node] {
        const auto landed = _items.find(id);
        if (landed == _items.end() || landed->second.node != &node) return;
        landed->second.in_flight = false;
        _settle(id, landed->second);
    });
}

void GroundItems::_remove(const std::string& id) {
    const auto gone = _items.find(id);
    if (gone == _items.end()) return;
    const Item item = gone->second;
    _items.erase(gone);
    if (!item.node) return;
    _seen_beside -= --_piles[item.cell].seen > 0;
    _any_taken = true;
    const bool floated = _ground->floats(*item.node);
    _ground->forget(*item.node);
    if (!floated) return item.node->free_later();
    item.node->set_visible(false);
    _lifted.push_back({item.node, item.kw, item.cell, Clock::now_ms()});
}

// Told after the removals as a rule; then what was lifted there goes under where it was.
void GroundItems::_sink(const Value& payload) {
    if (!_ground) return;
    const int kw = int_of<int>(payload, "kw");
    const Cell cell = cell_of(payload);
    std::vector<std::string> afloat;
    std::erase_if(_items,
                  [&](const auto& one) { return one.second.kw == kw && one.second.cell == cell && !one.second.node; });
    for (const auto& [id, item] : _items)
        if (item.kw == kw && item.cell == cell && item.node && _ground->floats(*item.node)) afloat.push_back(id);
    for (const std::string& id : afloat) _remove(id);

    bool any = false;
    std::erase_if(_lifted, [&](const Lifted& thing) {
        if (thing.kw != kw || thing.cell != cell || !thing.node) return false;
        any = true;
        thing.node->set_visible(true);
        _slip_under(*thing.node, cell);
        return true;
    });
    if (any) return;
    auto model = Models::of_element(kw);
    if (!model) return;
    Node3D& copy = _ground->make<Node3D>("sinking");
    copy.set_position(Units::cell_to_world(cell, GroundMesh::surface_height(*_client.area.grid, cell)));
    copy.add(std::move(model));
    _slip_under(copy, cell);
}

void GroundItems::_slip_under(Node3D& thing, const Cell& cell) {
    const glm::vec3& at = thing.position();
    ringing({at.x, GroundMesh::surface_height(*_client.area.grid, cell), at.z}, static_cast<float>(SwimLook::LOOT_RING),
            true);
    go_down(thing, static_cast<float>(SwimLook::LOOT_SINK_DEPTH), SwimLook::LOOT_SINK_SECONDS);
}

void GroundItems::_sink_thing(const Value& payload) {
    if (!_ground) return;
    if (auto lay = _client.entities->take_remains(text_of(payload, "from"))) {
        dropped_in(lay->place);
        return _sink_at(lay->place, lay->yaw, std::move(lay->model));
    }
    const Cell cell(int_of<int>(payload, "x", -1), int_of<int>(payload, "y", -1));
    const AreaGrid& grid = *_client.area.grid;
    if (!grid.in_bounds(cell)) return;
    const glm::vec3 place = Units::cell_to_world(cell, GroundMesh::surface_height(grid, cell));
    dropped_in(place);
    auto model = HeldThing::scene_of(text_of(payload, "kind"));
    if (!model) return;
    // In front of whoever carried it.
    const EntityNode* const carrier = _client.entities->node_of(text_of(payload, "from"));
    const float yaw = carrier ? carrier->turn().y : 0, ahead = static_cast<float>(SwimLook::RUG_AHEAD);
    _sink_at(place + glm::vec3(ahead * std::sin(yaw), LyingThings::SCROLL_ABOVE, ahead * std::cos(yaw)), yaw,
             std::move(model));
}

void GroundItems::_sink_at(const glm::vec3& place, float yaw, std::unique_ptr<Node3D> model) {
    constexpr float DEPTH = 0.6f;
    Node3D& thing = _ground->make<Node3D>("sinking");
    thing.set_position(place);
    thing.set_yaw(yaw);
    thing.add(std::move(model));
    go_down(thing, DEPTH, SwimLook::RUG_SINK_SECONDS);
}
