#include "rules/spells/tower_rules.h"

#include <cmath>

#include "core/lists.h"
#include "rules/things/kinds.h"

namespace {

using TowerRules::Candidate, TowerRules::Striker;

bool may_attack(const Striker& tower, const std::string& own_side, const Candidate& body) {
    if (body.invisible || Kinds::is_kin(tower.spares, body.kind)) return false;
    if (body.hostile || (!tower.foe.empty() && body.side == tower.foe)) return true;
    return !tower.ffa.empty() && !own_side.empty() && body.ffa == tower.ffa && !body.side.empty() &&
           body.side != own_side;
}

}  // namespace

Value TowerSpec::wire() const {
    Value row = Value::object({{"spell", spell}, {"material", material}});
    if (blocks) {
        row.set("blocks", true);
    } else {
        row.set("type", type);
        row.set("reach", reach);
        row.set("everySec", every_sec);
    }
    row.set("expiresAt", expires_at ? Value(*expires_at) : Value());
    return row;
}

std::optional<TowerSpec> TowerRules::clean(const Value& value) {
    TowerSpec spec;
    spec.spell = text_of(value, "spell");
    spec.material = material_now(text_of(value, "material"));
    if (spec.spell.empty() || !holds(MATERIALS, spec.material)) return std::nullopt;

    spec.blocks = flag_of(value, "blocks");
    if (!spec.blocks) {
        const auto reach = value["reach"].whole();
        const auto every_sec = value["everySec"].real();
        spec.type = text_of(value, "type");
        if (spec.type.empty() || !reach || !every_sec || *every_sec <= 0) return std::nullopt;
        spec.reach = static_cast<int>(std::clamp<std::int64_t>(*reach, 0, 1'000'000));
        spec.every_sec = *every_sec;
    }
    spec.expires_at = value["expiresAt"].whole();
    return spec;
}

TowerSpec TowerRules::spec_of(std::string_view spell, std::string_view type, const SpellTower& block,
                              std::int64_t now_ms) {
    TowerSpec spec;
    spec.spell = spell;
    spec.material = block.material;
    spec.blocks = block.blocks;
    if (!spec.blocks) {
        spec.type = type;
        spec.reach = block.reach.value_or(0);
        spec.every_sec = block.every_sec.value_or(1.0);
    }
    const double life_sec = block.life_sec.value_or(0);
    if (life_sec > 0) spec.expires_at = now_ms + std::llround(life_sec * 1000);
    return spec;
}

bool TowerRules::expired(const std::optional<TowerSpec>& spec, std::int64_t now_ms) {
    return spec && spec->expires_at && now_ms >= *spec->expires_at;
}

TowerRules::Numbers TowerRules::numbers(const std::optional<TowerSpec>& spec, const std::optional<SpellTower>& block,
                                        int kind_reach, double kind_pace, int kind_attack) {
    SpellEffect plain_strike;
    plain_strike.damage = kind_attack;
    if (!spec) return {std::string(PLAIN_TYPE), kind_reach, kind_pace, true, plain_strike};

    Numbers numbers{spec->type, spec->reach, spec->every_sec, !block || block->attack, {}};
    if (block && block->strike)
        numbers.strike = *block->strike;
    else if (spec->type == PLAIN_TYPE)
        numbers.strike = plain_strike;
    return numbers;
}

const TowerRules::Candidate* TowerRules::target(const Striker& tower, const std::vector<Candidate>& candidates) {
    if (tower.reach <= 0 || (tower.attack && !tower.harm)) return nullptr;
    const std::string own_side = tower.owner.empty() ? "" : "acct:" + tower.owner;
    const Candidate* best = nullptr;
    int best_away = 0;
    for (const Candidate& body : candidates) {
        const int away = chebyshev(tower.cell, body.cell);
        if (!body.alive || body.held || body.cell.layer != tower.cell.layer || away > tower.reach) continue;
        if (best && (away != best_away ? away > best_away : body.id >= best->id)) continue;
        const bool served = !own_side.empty() && body.side == own_side && !(tower.only_heals && body.whole);
        if (tower.attack ? !may_attack(tower, own_side, body) : !served) continue;
        best = &body;
        best_away = away;
    }
    return best;
}
