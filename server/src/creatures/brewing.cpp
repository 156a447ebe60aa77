#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "creatures/home_walk.h"
#include "creatures/minds.h"
#include "rules/creatures/brewer_rules.h"
#include "rules/creatures/npc_rules.h"
#include "rules/world/spot.h"
#include "server/area_server.h"
#include "server/spells/cauldrons.h"
#include "server/things/ground_items.h"

namespace {

class Brewing final : public Mind {
public:
    Brewing(AreaServer& area, const ComplexItem& person) : _area(area), _home(person.grid_position) {
        _next_ms = _after(Clock::now_ms(), 3, 6);
        _amble();
    }

    void act(ComplexItem& person, std::int64_t now_ms) override {
        if (!_has_cauldron(person, now_ms)) {
            _is_idle = true;
            _next_ms = _look_again_ms;
            return _wanders->act(person, now_ms);
        }
        if (_walk.goes_on()) return _go_on(person, now_ms);
        if (now_ms >= _next_ms) return _decide(person, now_ms);
        if (_is_idle) _wanders->act(person, now_ms);
    }

private:
    const KindRow::Brewer& _ways_of(const ComplexItem& person) const { return *Kinds::row(person.kind).brewer; }
    Random& _random() const { return _area.creatures->random; }
    std::int64_t _after(std::int64_t now_ms, double low_sec, double high_sec) const {
        return now_ms + Clock::ms_of(_random().real(low_sec, high_sec));
    }
    int _some_brews() const { return static_cast<int>(_random().whole(1, 2)); }
    void _amble() { _wanders = Minds::wandering(_area, _home); }  // at once

    // --- The cauldron ---

    bool _has_cauldron(const ComplexItem& person, std::int64_t now_ms) {
        constexpr std::int64_t LOOKS_EVERY_MS = 30'000;
        if (_area.find(_cauldron)) return true;
        if (now_ms < _look_again_ms) return false;
        _look_again_ms = now_ms + LOOKS_EVERY_MS;
        _cauldron = _nearest_cauldron();
        const ComplexItem* found = _area.find(_cauldron);
        if (!found) return false;
        Log::line("[world %s] %s brews at %s (%d,%d)", _area.settings.area_id, person.id, _cauldron,
                  found->grid_position.x, found->grid_position.y);
        return true;
    }

    // One that stays: players put theirs away again.
    EntityId _nearest_cauldron() const {
        constexpr int NEAR = 2;
        std::pair best{NEAR + 1, EntityId()};
        for (const auto& [id, thing] : _area.entities)
            if (thing.kind == Cauldrons::KIND && thing.grid_position.layer == _home.layer &&
                !_area.cauldrons->is_put_up(id))
                best = std::min(best, {chebyshev(thing.grid_position, _home), id});
        return best.first <= NEAR ? best.second : EntityId();
    }

    // --- What it does next ---

    void _decide(ComplexItem& person, std::int64_t now_ms) {
        const Cell cauldron = _area.find(_cauldron)->grid_position;
        const BrewerRules::Decision decision =
            BrewerRules::decide({.pouch = _pouch,
                                 .plan = _plan,
                                 .at = person.grid_position,
                                 .home = _home,
                                 .cauldron = cauldron,
                                 .home_radius = Kinds::row(person.kind).wander_radius,
                                 .is_gathering = _is_gathering,
                                 .gather_to = _gather_to,
                                 .brews_left = _brews_left,
                                 .items = _items_for(person)},
                                _random());
        if (_is_gathering && decision.what != BrewerRules::Decision::GATHER) {
            _is_gathering = false;
            _skipped.clear();
            _brews_left = _some_brews();
        }
        _is_idle = decision.what == BrewerRules::Decision::IDLE;
        switch (decision.what) {
            case BrewerRules::Decision::TOSS:
                return _toss(person, cauldron, decision.plan, now_ms);
            case BrewerRules::Decision::GATHER:
                return _set_out(person, decision.cell, now_ms);
            case BrewerRules::Decision::RETURN:
                return _return(person, cauldron, now_ms);
            case BrewerRules::Decision::IDLE:
                return _idle(now_ms);
        }
    }

    std::vector<BrewerRules::Item> _items_for(const ComplexItem& person) const {
        const auto& [gathers, reach] = _ways_of(person);
        std::vector<BrewerRules::Item> items;
        for (const auto& [cell, pile] : _area.ground_items->piles()) {
            if (cell.layer != _home.layer || chebyshev(cell, _home) > reach || _skipped.contains(cell)) continue;
            for (const GroundItem& item : pile)
                if (holds(gathers, item.kw)) items.push_back({cell, item.kw});
        }
        return items;
    }

    void _idle(std::int64_t now_ms) {
        _is_idle = true;
        _amble();
        _next_ms = _after(now_ms, 15, 30);
    }

    void _toss(const ComplexItem& person, const Cell& cauldron, std::vector<int> plan, std::int64_t now_ms) {
        constexpr std::int64_t SETTLES_MS = 500;
        if (!_area.cauldrons->takes_more(_cauldron)) return void(_next_ms = now_ms + SETTLES_MS);
        const int kw = plan.front();
        plan.erase(plan.begin());
        _plan = std::move(plan);
        _pouch.erase(std::ranges::find(_pouch, kw));
        _area.doings[person.id].facing = NpcRules::heading(person.grid_position, cauldron);
        _area.cauldrons->toss(person, _cauldron, kw);
        if (_plan.empty()) --_brews_left;
        _next_ms = _plan.empty() ? _after(now_ms, 10, 20) : _after(now_ms, 4, 7);
    }

    // --- Its ways ---

    void _set_out(const ComplexItem& person, const Cell& cell, std::int64_t now_ms) {
        constexpr std::int64_t LOOKS_ON_MS = 300;
        if (!std::exchange(_is_gathering, true)) _gather_to = static_cast<int>(_random().whole(6, 8));
        if (cell == person.grid_position) return _take(person);
        _walk.begin(BrewerRules::path_to(_area.grid, person.grid_position, cell, _home, _ways_of(person).reach));
        if (_walk.goes_on()) return;
        _skipped.insert(cell);
        _next_ms = now_ms + LOOKS_ON_MS;
    }

    void _return(const ComplexItem& person, const Cell& cauldron, std::int64_t now_ms) {
        const auto cell = BrewerRules::toss_cell(_area.grid, _home, cauldron, _area.creatures->occupied());
        if (cell)
            _walk.begin(BrewerRules::path_to(_area.grid, person.grid_position, *cell, _home, _ways_of(person).reach));
        if (!_walk.goes_on()) _idle(now_ms);
    }

    void _go_on(ComplexItem& person, std::int64_t now_ms) {
        constexpr std::int64_t GAVE_UP_MS = 1000, ARRIVED_MS = 600;
        if (!_walk.step(_area, person)) return void(_next_ms = now_ms + GAVE_UP_MS);
        if (_walk.goes_on()) return;
        if (_is_gathering) _take(person);
        _next_ms = now_ms + ARRIVED_MS;
    }

    // Where somebody else was quicker, it doesn't look again.
    void _take(const ComplexItem& person) {
        const Cell& cell = person.grid_position;
        const auto taken = _area.ground_items->lift_some(cell, person.id, _ways_of(person).gathers,
                                                         BrewerRules::POUCH_CAP - _pouch.size());
        for (const GroundItem& item : taken) _pouch.push_back(item.kw);
        if (taken.empty()) _skipped.insert(cell);
    }

    AreaServer& _area;
    const Cell _home;
    std::unique_ptr<Mind> _wanders;
    std::vector<int> _pouch = {20, 20, 2, 2, 2};
    std::vector<int> _plan;  // of the brew under way
    HomeWalk _walk;
    std::int64_t _next_ms;
    bool _is_idle = false, _is_gathering = false;
    int _gather_to = 0;
    int _brews_left = _some_brews();
    SpotSet _skipped;  // on this way round
    EntityId _cauldron;
    std::int64_t _look_again_ms = 0;
};

}  // namespace

std::unique_ptr<Mind> Minds::brewing(AreaServer& area, const ComplexItem& person) {
    return std::make_unique<Brewing>(area, person);
}
