#include "server/spells/targets.h"

#include <algorithm>
#include <tuple>

#include "rules/spells/side_effect_rules.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/bodies/bystanders.h"
#include "server/rounds/arenas.h"

bool Targets::is_one(const AreaServer& area, const ComplexItem& thing) {
    const KindRow& kind = Kinds::row(thing.kind);
    return kind.family == Family::CREATURE && thing.is_alive() && AreaServer::is_present(thing) &&
           !kind.roams.is_object() && !area.doing(thing.id).dying;
}

std::vector<ComplexItem*> Targets::within(AreaServer& area, const Cell& centre, int radius) {
    std::vector<ComplexItem*> bodies = area.bystanders->around(centre, radius);
    std::erase_if(bodies, [&](const ComplexItem* body) { return !is_one(area, *body); });
    std::ranges::sort(bodies, {}, [](const ComplexItem* body) -> const EntityId& { return body->id; });
    return bodies;
}

ComplexItem* Targets::for_homing(AreaServer& area, const CastFrom& from, std::string_view spell, const Cell& at) {
    const bool attacks = Spells::is_attack(spell);
    const auto duel = attacks ? area.arenas->duel_of(from.side) : std::nullopt;
    const SpellEffect& effect = Spells::spell_of(spell).effect;
    const auto is_meant = [&](const ComplexItem& body) {
        if (body.id == from.caster || (effect.only_heals() && body.is_whole())) return false;
        if (!attacks) return !body.account_id.empty() && Sides::help_reaches(area, from, body);
        return !area.doing(body.id).statuses.holds(Statuses::INVISIBLE) &&
               Sides::attack_lands_on(area, from, body, Sides::Aim::AT_OTHERS) &&
               (!duel || Sides::of(body) == duel->foe);
    };
    const auto distance = [&](const ComplexItem& body) {
        const Step way = body.grid_position - at;
        return std::tuple(chebyshev(body.grid_position, at), way.dx * way.dx + way.dy * way.dy);
    };
    ComplexItem* nearest = nullptr;
    for (ComplexItem* body : within(area, at, effect.range.value_or(0)))
        if (is_meant(*body) && (!nearest || distance(*body) < distance(*nearest))) nearest = body;
    return nearest;
}

std::vector<ComplexItem*> Targets::for_disguise(AreaServer& area, ComplexItem& caster, Delivery delivery,
                                                const std::function<bool(const ComplexItem&)>& may_be) {
    const int reach = Spells::side_reach(delivery);
    std::vector<SideEffectRules::Body> bodies;
    for (const ComplexItem* body : within(area, caster.grid_position, reach))
        if (!may_be || may_be(*body)) bodies.push_back({body->id, body->grid_position});
    std::vector<ComplexItem*> reached;
    for (const EntityId& id : SideEffectRules::targets(delivery, {caster.id, caster.grid_position}, bodies, reach))
        reached.push_back(area.find(id));
    return reached;
}

std::vector<ComplexItem*> Targets::seen_of(AreaServer& area, const Side& side) {
    std::vector<ComplexItem*> bodies;
    for (auto& [id, thing] : area.entities)
        if (Sides::of(thing) == side && is_one(area, thing) && !area.doing(id).statuses.holds(Statuses::INVISIBLE))
            bodies.push_back(&thing);
    return bodies;
}

ComplexItem* Targets::duel_quarry(AreaServer& area, const ComplexItem& creature) {
    const Region* ring = area.region_at(creature.grid_position);
    const auto duel = creature.owner_account_id.empty() ? std::nullopt : area.arenas->duel_of(Sides::of(creature));
    if (!duel || !ring) return nullptr;
    const auto order = [&](const ComplexItem& body) {
        return std::tuple(chebyshev(body.grid_position, creature.grid_position), std::string_view(body.id));
    };
    ComplexItem* quarry = nullptr;
    for (ComplexItem* body : seen_of(area, duel->foe)) {
        const Cell& cell = body->grid_position;
        const bool is_near = cell.layer == creature.grid_position.layer && ring->rect.holds(cell);
        if (is_near && (!quarry || order(*body) < order(*quarry))) quarry = body;
    }
    return quarry;
}
