#include "server/creatures/swimmers.h"

#include <memory>

#include "core/clock.h"
#include "core/log.h"
#include "rules/spells/made_things.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/kills.h"
#include "server/creatures/creatures.h"
#include "server/spells/body_statuses.h"
#include "server/view/wire_row.h"

class Swimmers::Swimming final : public Mind {
public:
    Swimming(AreaServer& area, Random& random) : _area(area), _random(random) {}

    // Anywhere, as long as it is water.
    void act(ComplexItem& creature, std::int64_t now_ms) override {
        if (now_ms < _rests_until_ms || _area.swimmers->is_stranded(creature)) return;
        _rests_until_ms = now_ms + Clock::ms_of(Kinds::row(creature.kind).wander_pause_sec * _random.real(0.5, 1.5));
        auto ways = WAYS;
        _random.shuffle(ways);
        for (const Way way : ways)
            if (MadeThings::is_water(_area.grid, creature.grid_position + step_of(way)) &&
                _area.creatures->step(creature, way))
                return;
    }

private:
    AreaServer& _area;
    Random& _random;
    std::int64_t _rests_until_ms = 0;
};

void Swimmers::begin(ComplexItem& creature) {
    if (!Kinds::row(creature.kind).aquatic) return;
    _area.creatures->give_mind(creature, std::make_unique<Swimming>(_area, _random));
    if (MadeThings::is_water(_area.grid, creature.grid_position))
        return _area.statuses->end(creature, Statuses::STRANDED);
    if (is_stranded(creature)) return;
    const double lives_sec = Kinds::row(creature.kind).out_of_water_sec;
    _area.statuses->give(creature, {Statuses::STRANDED, Clock::ms_of(lives_sec)});
}

bool Swimmers::is_stranded(const ComplexItem& creature) const {
    return _area.doing(creature.id).statuses.holds(Statuses::STRANDED) && Kinds::row(creature.kind).aquatic;
}

void Swimmers::dry_out(ComplexItem& creature) {
    if (!Kinds::row(creature.kind).aquatic) return;
    const Cell& cell = creature.grid_position;
    Log::line("[world %s] %s died out of the water at %d,%d", _area.settings.area_id, creature.id, cell.x, cell.y);
    Kills::kill(_area, creature, "dried");
}

void Swimmers::add_to_row(const ComplexItem& thing, WireRow& row) const {
    if (is_stranded(thing)) row.add("carry", true);
}
