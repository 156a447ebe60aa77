#include "creatures/minds.h"
#include "rules/creatures/npc_rules.h"
#include "server/area_server.h"

namespace {

class Wandering final : public Mind {
public:
    Wandering(AreaServer& area, const Cell& home) : _area(area), _home(home) {}

    void act(ComplexItem& creature, std::int64_t now_ms) override {
        if (now_ms < _rests_until_ms) return;
        Creatures& creatures = *_area.creatures;
        const KindRow& kind = Kinds::row(creature.kind);
        if (!_goal)
            _goal = NpcRules::wander_goal(_area.grid, _home, creature.grid_position, kind.wander_radius,
                                          creatures.occupied(), creatures.random);
        else if (creatures.step_toward(creature, *_goal) && creature.grid_position != *_goal)
            return;
        else
            _goal.reset();
        _rests_until_ms = creatures.after_pause(now_ms, kind.wander_pause_sec);
    }

private:
    AreaServer& _area;
    const Cell _home;
    std::optional<Cell> _goal;
    std::int64_t _rests_until_ms = 0;
};

}  // namespace

std::unique_ptr<Mind> Minds::wandering(AreaServer& area, const Cell& home) {
    return std::make_unique<Wandering>(area, home);
}
