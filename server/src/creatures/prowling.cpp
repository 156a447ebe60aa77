
#include "creatures/minds.h"
#include "rules/creatures/hunt_rules.h"
#include "rules/creatures/roam_rules.h"
#include "server/area_server.h"
#include "server/creatures/prey_list.h"

namespace {

class Prowling final : public Mind {
public:
    Prowling(AreaServer& area, int aggro, Minds::Hunts whom) : _area(area), _aggro(aggro), _whom(whom) {}

    std::optional<ComplexItem*> quarry(const ComplexItem& /*creature*/) override { return _area.find(_quarry); }

    void act(ComplexItem& creature, std::int64_t now_ms) override {
        _choose(creature, now_ms);
        if (const ComplexItem* quarry = _area.find(_quarry)) return _chase(creature, quarry->grid_position, now_ms);
        if (now_ms >= _rests_until_ms) _roam(creature, now_ms);
    }

private:
    void _choose(const ComplexItem& creature, std::int64_t now_ms) {
        const ProwlRules::Hunter hunter{creature.grid_position, creature.kind, _quarry, _ignored, now_ms};
        EntityId chosen;
        if (_whom == Minds::Hunts::EVERYBODY) {
            chosen = ProwlRules::pick_quarry(hunter, _aggro, _area.prey->now());
        } else if (_whom == Minds::Hunts::VISITORS) {
            std::vector<Prey> visitors = _area.prey->now();
            std::erase_if(visitors, [&](const Prey& prey) {
                return prey.account.empty() || prey.account == _area.config.land_of;
            });
            chosen = ProwlRules::pick_quarry(hunter, _aggro, visitors);
        }
        if (chosen != _quarry) _chase_count = {};
        _quarry = chosen;
    }

    void _chase(ComplexItem& creature, const Cell& quarry, std::int64_t now_ms) {
        _goal.reset();
        const int before = chebyshev(creature.grid_position, quarry);
        if (before <= 1) return void(_chase_count = {});
        _area.creatures->step_toward(creature, quarry, !Kinds::row(creature.kind).flies);
        _chase_count.step(before, chebyshev(creature.grid_position, quarry));
        if (!_chase_count.gives_up()) return;
        _ignored.add(_quarry, now_ms);
        _quarry.clear();
        _chase_count = {};
        _rests_until_ms = 0;
    }

    void _roam(ComplexItem& creature, std::int64_t now_ms) {
        Creatures& creatures = *_area.creatures;
        const bool flies = Kinds::row(creature.kind).flies;
        if (!_goal)
            _goal =
                RoamRules::roam_goal(_area.grid, creature.grid_position, flies, creatures.occupied(), creatures.random);
        else if (creatures.step_toward(creature, *_goal, !flies) && creature.grid_position != *_goal)
            return;
        else
            _goal.reset();
        _rests_until_ms = creatures.after_pause(now_ms, RoamRules::ROAM_PAUSE_SEC);
    }

    AreaServer& _area;
    const int _aggro;
    const Minds::Hunts _whom;
    EntityId _quarry;
    Chase _chase_count;
    Ignored _ignored;
    std::optional<Cell> _goal;
    std::int64_t _rests_until_ms = 0;
};

}  // namespace

std::unique_ptr<Mind> Minds::prowling(AreaServer& area, int aggro, Hunts whom) {
    return std::make_unique<Prowling>(area, aggro, whom);
}
