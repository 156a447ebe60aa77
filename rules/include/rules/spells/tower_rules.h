// Towers that spells make: what they are made of, whom they strike, and when their time is up.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "rules/spells/spell_effect.h"
#include "rules/spells/tower_spec.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"

namespace TowerRules {

inline constexpr std::array<std::string_view, 4> MATERIALS = {"stone", "gold", "charcoal", "silver"};
inline constexpr std::string_view PLAIN_TYPE = "lightning";  // of a tower that no spell made

// Towers saved long ago may have a material under its old name.
constexpr std::string_view material_now(std::string_view material) {
    return material == "lead" ? "charcoal" : material;
}

// Nothing unless the value is a whole spec.
std::optional<TowerSpec> clean(const Value& value);

// The block is the spell's, as its ingredients scaled it.
TowerSpec spec_of(std::string_view spell, std::string_view type, const SpellTower& block, std::int64_t now_ms);
bool expired(const std::optional<TowerSpec>& spec, std::int64_t now_ms);

// What a tower works with.
struct Numbers {
    std::string type;
    int reach = 0;
    double every_sec = 0;
    bool attack = true;  // else it serves its owner's side
    SpellEffect strike;
};

// Without a spec a tower has its kind's numbers. The block is the spell's own; nothing when the spell is gone.
Numbers numbers(const std::optional<TowerSpec>& spec, const std::optional<SpellTower>& block, int kind_reach,
                double kind_pace, int kind_attack);

// A tower that is about to strike.
struct Striker {
    Cell cell;
    int reach = 0;
    bool attack = true;
    bool harm = false;  // allowed where it stands
    AccountId owner;
    std::string foe;     // the side that its owner duels with
    std::string ffa;     // the region of a free-for-all that it stands in
    std::string spares;  // the kind whose shape its owner wears
    bool only_heals = false;
};

struct Candidate {
    EntityId id;
    Cell cell;
    bool alive = false;
    bool held = false;  // until its duel begins
    bool invisible = false;
    bool hostile = false;
    std::string side;  // "acct:" and an account for all that a person is or owns
    std::string kind;
    std::string ffa;
    bool whole = false;  // there is nothing to heal
};

// The nearest that it may strike or serve; the smaller id of two. Null: nobody.
const Candidate* target(const Striker& tower, const std::vector<Candidate>& candidates);

}  // namespace TowerRules
