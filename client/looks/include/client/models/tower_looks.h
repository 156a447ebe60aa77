// What a tower is made of, and how long it lasts.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/colour.h"
#include "core/value.h"

struct TowerMaterial {
    Colour body, base, trim, cap;
    float scale = 1, width = 1, height = 1;
    float metallic = 0, roughness = 0.95f;
};

struct TowerLook {
    std::string spell;
    std::string type;  // of the spell that it casts; empty for one that only blocks
    std::string material;
    std::int64_t expires_at = -1;  // wall clock of the area; below 0: never
    double left_ms = -1;
    bool blocks = false;
};

struct SpellColours {
    Colour glow, core;
};

namespace TowerLooks {

bool is_tower_kind(std::string_view kind);
std::optional<TowerLook> spec_of(const Value& raw, std::string_view kind = {});  // nothing for a tower without a spec
const TowerMaterial& material_of(const TowerLook& look);
// Of the head that shows that type of spell: as on its sign, or else in its effects.
SpellColours head_colours(std::string_view type);
double life_ms(const TowerLook& look);  // of its spell's towers; below 0: they stay
// What the area said, with the time that is left by the area's own clock.
Value with_left(const Value& spec, std::int64_t area_now_ms);

}  // namespace TowerLooks
