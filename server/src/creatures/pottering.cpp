#include <cstdlib>
#include <utility>

#include "core/clock.h"
#include "creatures/home_walk.h"
#include "creatures/minds.h"
#include "rules/creatures/potter_rules.h"
#include "rules/things/placement_rules.h"
#include "server/area_server.h"
#include "server/things/covered_cells.h"
#include "server/things/placements.h"

namespace {

using PotterRules::Mode;

class Pottering final : public Mind {
public:
    Pottering(AreaServer& area, const ComplexItem& person)
        : _area(area),
          _habits(PotterRules::Habits::read(Kinds::row(person.kind).potters)),
          _home(person.grid_position),
          _faces(way_named(text_of(area.placements->own(person.id), "facing"))) {
        _rest(Clock::now_ms());
    }

    void act(ComplexItem& person, std::int64_t now_ms) override {
        const Cell& at = person.grid_position;
        switch (PotterRules::decide(_state, _walk.goes_on(), at == _home, now_ms)) {
            case PotterRules::Decision::WAIT:
                return;
            case PotterRules::Decision::STEP:
                if (!_walk.step(_area, person)) _state.next_ms = now_ms + TRIES_AGAIN_MS;
                return;
            case PotterRules::Decision::START:
                return _start(person, now_ms);
            case PotterRules::Decision::ARRIVED:
                return _linger(now_ms);
            case PotterRules::Decision::GO_HOME:
                _walk.begin(PotterRules::home_path(_ground(), at, _faces));
                return _turn(Mode::BACK, now_ms + TRIES_AGAIN_MS);
            case PotterRules::Decision::RESTED:
                return _rest(now_ms);
        }
    }

    bool receive(ComplexItem& person, std::int64_t now_ms) override {
        if (person.grid_position != _home) {
            person.grid_position = _home;
            person.cell_slot = 0;
        }
        _walk.begin({});
        _state.held_until_ms = now_ms + PotterRules::FIRST_ARRIVAL_HOLD_MS;
        _rest(_state.held_until_ms);
        return true;
    }

private:
    static constexpr std::int64_t TRIES_AGAIN_MS = 1000;

    void _turn(Mode mode, std::int64_t until_ms) {
        _state.mode = mode;
        _state.next_ms = until_ms;
    }
    void _rest(std::int64_t from_ms) { _turn(Mode::HOME, from_ms + _habits.rest.roll_ms(_area.creatures->random)); }
    void _linger(std::int64_t from_ms) { _turn(Mode::LINGER, from_ms + _habits.busy.roll_ms(_area.creatures->random)); }

    void _start(const ComplexItem& person, std::int64_t now_ms) {
        Random& random = _area.creatures->random;
        const PotterRules::SmallThing thing = PotterRules::choose(_habits, random);
        if (thing.sort == PotterRules::SmallThing::SPELL) {
            _area.outbox.to_all("tag_swing", Value::object({{"from", person.id}, {"to", _bench_of(person)}}));
            return _linger(now_ms);
        }
        const PotterRules::Ground ground = _ground();
        const auto goal = thing.sort == PotterRules::SmallThing::ROUND
                              ? PotterRules::round_goal(ground, _habits.walk_cells, random)
                              : PotterRules::stand_by(ground, _cells_of(thing.kind));
        if (goal) _walk.begin(ground.path_to(_home, *goal));
        if (!_walk.goes_on()) return _rest(now_ms);
        _state.mode = Mode::OUT;
    }

    // Out of the way of whoever comes in, and around whatever stands there.
    PotterRules::Ground _ground() const {
        std::vector<Cell> doors;
        for (const auto& [cell, portal] : _area.grid.portals)
            if (cell.layer == _home.layer) doors.push_back(cell);
        for (const Cell& landing : _area.landings)
            if (landing.layer == _home.layer) doors.push_back(landing);
        SpotSet keeps_off = PotterRules::around(doors);
        keeps_off.merge(CoveredCells::solid(_area, _home.layer));
        return {_area.grid, _home, _habits.reach, std::move(keeps_off)};
    }

    bool _is_placed(const ComplexItem& thing) const {
        return thing.grid_position.layer == _home.layer && thing.id.starts_with(PlacementRules::AUTHORED);
    }

    std::vector<Cell> _cells_of(std::string_view kind) const {
        std::vector<Cell> cells;
        for (const auto& [id, thing] : _area.entities)
            if (thing.kind == kind && _is_placed(thing))
                for (const Cell& cell : PlacementRules::cells_under(thing)) cells.push_back(cell);
        return cells;
    }

    // The thing right beside its home; "" for none.
    EntityId _bench_of(const ComplexItem& person) const {
        EntityId bench;
        int least = 3;
        for (const auto& [id, thing] : _area.entities) {
            if (id == person.id || !_is_placed(thing) || Kinds::row(thing.kind).family == Family::CREATURE) continue;
            for (const Cell& cell : PlacementRules::cells_under(thing)) {
                const Step way = cell - _home;
                const int away = std::abs(way.dx) + std::abs(way.dy);
                if (chebyshev(cell, _home) <= 1 && away < least) bench = id, least = away;
            }
        }
        return bench;
    }

    AreaServer& _area;
    const PotterRules::Habits _habits;
    const Cell _home;
    const Way _faces;
    PotterRules::State _state;
    HomeWalk _walk;
};

}  // namespace

std::unique_ptr<Mind> Minds::pottering(AreaServer& area, const ComplexItem& person) {
    return std::make_unique<Pottering>(area, person);
}
