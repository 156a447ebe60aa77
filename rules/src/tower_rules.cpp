/*
 * Reads a tower's description into a TowerSpec and writes it back under the same keys. A tower
 * that blocks has no type, reach or interval: clean doesn't ask for them and wire doesn't write
 * them.
 */
#include "rules/tower_rules.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "rules/protocol.h"

namespace {

constexpr std::array<std::string_view, 4> MATERIALS = {"stone", "gold", "charcoal", "silver"};

// Runs before the search in MATERIALS, so "lead" is accepted and kept as "charcoal".
std::string_view renamed(std::string_view material) { return material == "lead" ? "charcoal" : material; }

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
    // The key is written even when there is no expiry.
    row.set("expiresAt", expires_at ? Value(*expires_at) : Value());
    return row;
}

std::optional<TowerSpec> TowerRules::clean(const Value& value) {
    TowerSpec spec;
    spec.spell = text_of(value, "spell");
    spec.material = renamed(text_of(value, "material"));
    if (spec.spell.empty() || std::find(MATERIALS.begin(), MATERIALS.end(), spec.material) == MATERIALS.end())
        return std::nullopt;

    spec.blocks = flag_of(value, "blocks");
    if (!spec.blocks) {
        const auto reach = Protocol::int_of(value, "reach");
        const auto every_sec = Protocol::num_of(value, "everySec");
        spec.type = text_of(value, "type");
        if (spec.type.empty() || !reach || !every_sec || *every_sec <= 0) return std::nullopt;
        // A missing reach refuses the tower, but one out of range is only clamped: -5 becomes 0.
        // Clamping in 64 bits keeps the cast from overflowing.
        spec.reach = static_cast<int>(std::clamp<std::int64_t>(*reach, 0, 1'000'000));
        spec.every_sec = *every_sec;
    }
    spec.expires_at = Protocol::int_of(value, "expiresAt");
    return spec;
}
