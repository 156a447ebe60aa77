#include "rules/spells/side_effect_rules.h"

#include <algorithm>

#include "rules/spells/spells.h"

bool SideEffectRules::is_disguise(std::string_view spell) { return Spells::spell_of(spell).category == "disguise"; }

std::vector<EntityId> SideEffectRules::targets(Delivery delivery, const Body& caster, const std::vector<Body>& bodies,
                                               int reach) {
    if (delivery == Delivery::SELF) return {caster.id};
    if (delivery != Delivery::BURST && !needs_someone(delivery)) return {};

    std::vector<const Body*> near;
    for (const Body& body : bodies)
        if (body.id != caster.id && body.cell.layer == caster.cell.layer && chebyshev(body.cell, caster.cell) <= reach)
            near.push_back(&body);

    if (needs_someone(delivery)) {
        const auto nearest = std::min_element(near.begin(), near.end(), [&](const Body* a, const Body* b) {
            const int to_a = chebyshev(a->cell, caster.cell), to_b = chebyshev(b->cell, caster.cell);
            return to_a != to_b ? to_a < to_b : a->id < b->id;
        });
        return nearest == near.end() ? std::vector<EntityId>() : std::vector{(*nearest)->id};
    }
    std::vector<EntityId> reached{caster.id};
    for (const Body* body : near) reached.push_back(body->id);
    std::sort(reached.begin(), reached.end());
    return reached;
}

Value SideEffectRules::status_data(const SpellEffect& effect) {
    return effect.kind.empty() ? Value::object() : Value::object({{"kind", effect.kind}});
}

std::string SideEffectRules::arms_kind_of(std::string_view spell) {
    const std::optional<SpellMakes>& makes = Spells::spell_of(spell).makes;
    return makes && makes->into_arms ? makes->kind : std::string();
}
