// A cast on its way: what somebody wants, what is done once it is paid for, and for whom.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "core/value.h"
#include "rules/spells/spells.h"
#include "rules/world/cell.h"
#include "rules/world/ground_edit_rules.h"
#include "server/names.h"
#include "server/spells/refusal.h"

struct ComplexItem;

// The cell that a caster has chosen, on his own layer.
struct Aim {
    enum Told : std::uint8_t { NOTHING, CELL, NONSENSE };

    Told told = NOTHING;
    Cell cell;

    static Aim read(const Value& message, int layer);
};

struct CastWish {
    ComplexItem& caster;
    std::string spell;
    std::vector<int> recipe;  // with the caster's own elements in the wild places
    ScaledSpell numbers;      // as these make them
    Aim aim = {};
    std::optional<Cell> cauldron = {};  // the spell is brewed there: no clock and no reach holds it back
};

// What is done, by the road that the spell takes. Each has a class that judges the wish and carries it out.
struct BattleCast {
    Cell cell;  // where the caster stood when it was asked for
    SpellEffect effect;
};
struct ThingCast {
    Cell cell;  // it stands there, or where else there is room by then
    std::optional<SpellTower> tower;
};
struct ArmsCast {};
struct GroundCast {
    GroundEditRules::Plan plan;
};
struct FormCast {};
using Cast = std::variant<BattleCast, ThingCast, ArmsCast, GroundCast, FormCast>;
using Judged = std::variant<Refusal, Cast>;

// By then its caster may be gone.
struct PaidSpell {
    std::string spell;
    EntityId caster;
    AccountId account;
    std::vector<Value> receipts = {};  // none on one's own land
    bool brewed = false;               // everybody has been told already, and nothing is given back

    // Why it came to nothing after all.
    std::string and_back(std::string_view sentence) const {
        return std::string(sentence) + (receipts.empty() || brewed ? "" : " — your ingredients are back");
    }
};
