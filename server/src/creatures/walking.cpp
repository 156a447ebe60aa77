
#include "creatures/minds.h"
#include "rules/rounds/mini_game.h"
#include "server/area_server.h"
#include "server/bodies/bystanders.h"
#include "server/creatures/hunters.h"

namespace {

class Walking final : public Mind {
public:
    Walking(AreaServer& area, const ComplexItem& creature)
        : _area(area), _hunts_players(Hunters::hunts_players(creature)) {}
    ~Walking() override { _forget_detour(); }

    EntityId barrier() const override { return _barrier; }
    bool hunts_players() const override { return _hunts_players; }

    void act(ComplexItem& creature, std::int64_t /*now_ms*/) override {
        _barrier.clear();
        const std::string& sought = Kinds::row(creature.kind).targets;
        const Way way = sought.empty() ? _way_to_anybody(creature) : _way_to(sought, creature);
        if (way == Way::NONE) return;
        const Cell next = creature.grid_position + step_of(way);
        const std::vector<ComplexItem*> there = _area.bystanders->around(next, 0);
        // A den or a portal takes room, but bars nobody's way.
        if (there.empty() || !_area.creatures->occupied().anyone_at(next))
            return void(_area.creatures->step(creature, way));
        for (const ComplexItem* body : there)
            if (!body->account_id.empty() && body->is_alive()) _barrier = body->id;
    }

private:
    Way _along(const std::string& target, const Cell& from) const {
        return _area.flow_fields.direction_at(target, from.x, from.y);
    }

    Way _way_to(const std::string& kind, const ComplexItem& creature) {
        const std::string target = MiniGame::target_id_for_kind(kind);
        const Cell* cell = _area.flow_fields.target_cell(target);
        if (!cell || MiniGame::in_melee_reach(creature.grid_position, *cell)) return _forget_detour(), Way::NONE;
        const Way way = _along(target, creature.grid_position);
        if (way == Way::NONE) return _way_through(creature);
        _forget_detour();
        return way;
    }

    // Walled off, it goes for the nearest thing that it can break down.
    Way _way_through(const ComplexItem& creature) {
        const ComplexItem* wall = nullptr;
        const auto away = [&](const ComplexItem& thing) {
            return chebyshev(thing.grid_position, creature.grid_position);
        };
        for (const auto& [id, thing] : _area.entities) {
            const bool gives_way = thing.blocks && thing.hp_max > 0 && thing.is_alive() && thing.account_id.empty() &&
                                   thing.kind != Kinds::row(creature.kind).targets;
            if (gives_way && (!wall || away(thing) < away(*wall))) wall = &thing;
        }
        if (!wall || _detour != Creatures::road_to(wall->id)) _forget_detour();
        if (!wall) return Way::NONE;
        if (away(*wall) <= 1) {
            _barrier = wall->id;
            return Way::NONE;
        }
        _detour = Creatures::road_to(wall->id);
        _area.flow_fields.set_target(_detour, wall->grid_position);
        return _along(_detour, creature.grid_position);
    }

    // Another one on the same way round asks for it again.
    void _forget_detour() {
        if (!_detour.empty()) _area.flow_fields.remove_target(_detour);
        _detour.clear();
    }

    Way _way_to_anybody(const ComplexItem& creature) {
        if (!_area.flow_fields.has_target(_target)) {
            const std::vector<std::string> targets = _area.flow_fields.target_ids();
            if (targets.empty()) return Way::NONE;
            _target = targets[_area.creatures->hunters_sent++ % targets.size()];
        }
        return _along(_target, creature.grid_position);
    }

    AreaServer& _area;
    const bool _hunts_players;
    std::string _target, _detour;
    EntityId _barrier;
};

}  // namespace

std::unique_ptr<Mind> Minds::walking(AreaServer& area, const ComplexItem& creature) {
    return std::make_unique<Walking>(area, creature);
}
