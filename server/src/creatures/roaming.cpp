#include <vector>

#include "core/clock.h"
#include "creatures/minds.h"
#include "creatures/roosting.h"
#include "rules/creatures/npc_rules.h"
#include "rules/creatures/roam_rules.h"
#include "server/area_server.h"
#include "server/creatures/herd.h"

namespace {

class Roaming final : public Mind {
public:
    Roaming(AreaServer& area, const ComplexItem& creature, Minds::Lives where, std::optional<Cell> first_goal)
        : _area(area),
          _ways(RoamRules::Ways::read(Kinds::row(creature.kind).roams)),
          _where(where),
          _goal(first_goal),
          _rests_until_ms(first_goal ? 0 : area.creatures->after_pause(Clock::now_ms(), RoamRules::ROAM_PAUSE_SEC)) {}

    void act(ComplexItem& creature, std::int64_t now_ms) override {
        if (now_ms < _rests_until_ms) return;
        const Cell at = creature.grid_position;
        if (_door && chebyshev(at, *_door) <= 1 && _area.herd->cross(creature, *_door)) return;
        if (_goal == at && NpcRules::steps_off(_area.grid, at, _off)) return _area.creatures->fall_off(creature, _off);
        if (!_goal || *_goal == at) {
            _choose(creature);
            return _rest(now_ms);
        }
        const Way way = RoamRules::step_toward(_area.grid, at, *_goal, _area.creatures->occupied());
        const bool walks = way != Way::NONE && !_leaves_the_water(at, way) && _area.creatures->step(creature, way);
        if (walks && creature.grid_position != *_goal) return;
        if (walks && _off != Way::NONE) {
            constexpr std::int64_t LEAVE_PAUSE_MS = 700;
            _rests_until_ms = now_ms + LEAVE_PAUSE_MS;
            return;
        }
        _give_up();
        _rest(now_ms);
    }

private:
    void _rest(std::int64_t now_ms) { _rests_until_ms = _area.creatures->after_pause(now_ms, _ways.pause_sec); }
    void _give_up() {
        _goal.reset();
        _door.reset();
        _off = Way::NONE;
    }

    const CellSet& _water_side(int layer) const {
        static const CellSet ANYWHERE;
        return _ways.near_water ? _area.herd->water_side(layer, *_ways.near_water) : ANYWHERE;
    }
    bool _leaves_the_water(const Cell& at, Way way) const {
        const CellSet& side = _water_side(at.layer);
        return side.contains(at) && !side.contains(at + step_of(way));
    }

    // Off the edge, through a door, onto a seat, or just somewhere.
    void _choose(const ComplexItem& creature) {
        _give_up();
        Random& random = _area.creatures->random;
        const Cell& at = creature.grid_position;
        const CellSet* bound = &_water_side(at.layer);
        if (_ways.leave_one_in > 0 && _where == Minds::Lives::WILD && random.whole(1, _ways.leave_one_in) == 1) {
            if (const auto off = RoamRules::way_off(_area.grid, *bound, at)) {
                _off = off->way;
                _goal = off->cell;
                return;
            }
        }
        static const CellSet NOWHERE;
        if (const auto door = _area.herd->door_of(creature)) {
            const int one_in = Kinds::row(creature.kind).cross_one_in(_area.herd->own_slug());
            if (one_in > 0 && random.whole(1, one_in) == 1) return void(_goal = _door = door);
            const CellSet& ground = _area.herd->ground_of(*door);
            bound = ground.contains(at) ? &ground : &NOWHERE;
        }
        if (!_ways.sits_on.empty() && random.whole(1, RoamRules::SIT_ONE_IN) == 1) _goal = _seat(creature);
        if (!_goal)
            _goal = RoamRules::roamer_goal(_area.grid, at, _ways, *bound, _area.herd->doors(at.layer),
                                           _area.creatures->occupied(), random);
    }

    std::optional<Cell> _seat(const ComplexItem& creature) const {
        std::vector<Cell> seats;
        const Cell& at = creature.grid_position;
        for (const auto& [id, thing] : _area.entities) {
            const Cell& seat = thing.grid_position;
            if (thing.kind == _ways.sits_on && seat.layer == at.layer && seat != at &&
                chebyshev(seat, at) <= _ways.far && RoamRules::may_stand(_area.grid, seat, _area.creatures->occupied()))
                seats.push_back(seat);
        }
        return seats.empty() ? std::nullopt : std::optional(_area.creatures->random.pick(seats));
    }

    AreaServer& _area;
    const RoamRules::Ways _ways;
    const Minds::Lives _where;
    std::optional<Cell> _goal, _door;
    Way _off = Way::NONE;  // over the edge, once it is there
    std::int64_t _rests_until_ms;
};

}  // namespace

std::unique_ptr<Mind> Minds::roaming(AreaServer& area, const ComplexItem& creature, Lives where,
                                     std::optional<Cell> first_goal) {
    if (auto roosts = Roosting::if_it_does(area, creature)) return roosts;
    return std::make_unique<Roaming>(area, creature, where, first_goal);
}
