#include "creatures/minds.h"
#include "rules/creatures/npc_rules.h"
#include "server/area_server.h"

namespace {

class Drifting final : public Mind {
public:
    explicit Drifting(AreaServer& area) : _area(area) {}

    void act(ComplexItem& creature, std::int64_t now_ms) override {
        Creatures& creatures = *_area.creatures;
        if (creatures.chase_in_duel(creature) || now_ms < _rests_until_ms) return;
        const Cell at = creature.grid_position;
        if (_goal && at != *_goal) {
            const Way way = NpcRules::heading(at, *_goal);
            if (NpcRules::steps_off(_area.grid, at, way)) return creatures.fall_off(creature, way);
            if (creatures.step_toward(creature, *_goal, false)) return;
            _goal.reset();
        } else {
            _heading = NpcRules::drift_heading(creatures.random, _heading);
            _goal = NpcRules::drift_goal(at, _heading, creatures.random);
        }
        _rests_until_ms = creatures.after_pause(now_ms, PAUSE_SEC);
    }

private:
    static constexpr double PAUSE_SEC = 2;

    AreaServer& _area;
    Way _heading = Way::NONE;
    std::optional<Cell> _goal;  // even where there is no ground
    std::int64_t _rests_until_ms = 0;
};

}  // namespace

std::unique_ptr<Mind> Minds::drifting(AreaServer& area) { return std::make_unique<Drifting>(area); }
