/*
 * Turns the stored description of a tower into a TowerLook and answers what that look needs: its
 * material, the colours of its head and how long it lasts. spec_of reads the Value and settles
 * defaults, so material_of can rely on a known material name. Colours are looked up by type, first
 * here and then among the spells. with_left works on the Value before it is read and adds the time
 * that remains.
 */
#include "client/models/tower_looks.h"

#include <algorithm>
#include <array>

#include "client/spells/spell_looks.h"
#include "client/theme/tev_ui.h"
#include "rules/spells/spells.h"
#include "rules/spells/tower_rules.h"
#include "rules/things/kinds.h"

namespace {

// In the order of TowerRules::MATERIALS.
constexpr std::array<TowerMaterial, 4> MATERIALS = {{
    {{0.55f, 0.53f, 0.5f}, {0.4f, 0.39f, 0.37f}, {0.72f, 0.45f, 0.2f}, {0.74f, 0.7f, 0.62f}},
    {{0.93f, 0.71f, 0.24f},
     {0.66f, 0.47f, 0.14f},
     {1.0f, 0.88f, 0.52f},
     {1.0f, 0.88f, 0.52f},
     1.25f,
     1.08f,
     1.0f,
     0.3f,
     0.4f},
    {{0.15f, 0.14f, 0.13f}, {0.08f, 0.075f, 0.07f}, {0.42f, 0.4f, 0.38f}, {0.3f, 0.28f, 0.27f}, 1.0f, 1.3f, 0.72f},
    {{0.84f, 0.87f, 0.92f},
     {0.62f, 0.66f, 0.72f},
     {0.96f, 0.97f, 1.0f},
     {0.96f, 0.97f, 1.0f},
     1.0f,
     0.74f,
     1.2f,
     0.3f,
     0.3f},
}};

// Glow comes first and core second. A type without a row takes both from its SpellLook.
constexpr struct {
    std::string_view type;
    SpellColours colours;
} SIGNS[] = {
    {"narwhal-blast", {TevUI::rgb(0x4e61aa), TevUI::rgb(0x8fb3ee)}},
    {"slow", {TevUI::rgb(0xb08a5e), TevUI::rgb(0xf6ecd7)}},
    {"healing", {TevUI::rgb(0xe05570), TevUI::rgb(0xffd6de)}},  // these two are told apart by their emblems
    {"health", {TevUI::rgb(0xe05570), TevUI::rgb(0xffd6de)}},
    {"stamina", {TevUI::rgb(0x7cc46a), TevUI::rgb(0xd8f5c8)}},
    {"speed", {TevUI::rgb(0xf6ecd7), TevUI::rgb(0xffffff)}},
    {"invisibility", {TevUI::rgb(0x4a3d63), TevUI::rgb(0xf6ecd7)}},
    {"rebound", {TevUI::rgb(0xf0b429), TevUI::rgb(0xfff0b8)}},
    {"rock-blast", {TevUI::rgb(0x9a7a4e), TevUI::rgb(0xd9a85a)}},
    {"gale", {TevUI::rgb(0x5fc79a), TevUI::rgb(0xf6ecd7)}},
    {"water-jet", {TevUI::rgb(0x2f9be0), TevUI::rgb(0xbfeaff)}},
};

// An unknown or empty name gives 0, the first material, so the result is a valid place in both
// tables as long as they keep the same length and order.
std::size_t place_of(std::string_view material) {
    const auto* const found = std::find(TowerRules::MATERIALS.begin(), TowerRules::MATERIALS.end(), material);
    return found == TowerRules::MATERIALS.end() ? 0 : static_cast<std::size_t>(found - TowerRules::MATERIALS.begin());
}

}  // namespace

bool TowerLooks::is_tower_kind(std::string_view kind) {
    return kind == "lightning-tower" || kind == "tower" || kind == "blocking-tower" ||
           Kinds::row(kind).family == Family::TOWER;
}

// Anything but an object with content is no tower, and gives nothing. The kind matters just for
// blocking: either it or the flag is enough.
std::optional<TowerLook> TowerLooks::spec_of(const Value& raw, std::string_view kind) {
    if (!raw.is_object() || raw.size() == 0) return std::nullopt;
    TowerLook look;
    look.spell = text_of(raw, "spell");
    look.blocks = flag_of(raw, "blocks") || kind == "blocking-tower";
    // A blocking tower keeps its type unset, because it carries no head. For others a missing type
    // becomes the plain one.
    if (!look.blocks) {
        look.type = text_of(raw, "type");
        if (look.type.empty()) look.type = TowerRules::PLAIN_TYPE;
    }
    // The name is first brought up to date by material_now and then replaced by the table's own
    // entry, so look.material is one of the known names even if the text was not.
    look.material = TowerRules::MATERIALS[place_of(TowerRules::material_now(text_of(raw, "material")))];
    // In both fields -1 means that no time was told; 0 is a real time, already run out.
    look.expires_at = int_of(raw, "expiresAt", -1);
    look.left_ms = real_of(raw, "leftMs", -1);
    return look;
}

const TowerMaterial& TowerLooks::material_of(const TowerLook& look) { return MATERIALS[place_of(look.material)]; }

// The plain type is answered before the table and the spells are searched, so a row for it in
// SIGNS would have no effect.
SpellColours TowerLooks::head_colours(std::string_view type) {
    if (type == TowerRules::PLAIN_TYPE) return {{0.72f, 0.84f, 1}, {0.95f, 0.98f, 1}};
    const auto* const own =
        std::find_if(std::begin(SIGNS), std::end(SIGNS), [&](const auto& sign) { return sign.type == type; });
    if (own != std::end(SIGNS)) return own->colours;
    const SpellLook& look = SpellLooks::look_of(type);
    return {look.glow, look.core};
}

// Milliseconds, or -1 for a spell that makes no tower or sets no life: 12 seconds give 12000.
double TowerLooks::life_ms(const TowerLook& look) {
    const auto& tower = Spells::spell_of(look.spell).tower;
    return tower && tower->life_sec ? *tower->life_sec * 1000 : -1;
}

// Turns a moment on the area's clock into a remaining time, which a reader with another clock can
// use. An expiry of 50000 at 48500 gives 1500, and one in the past gives 0. A spec without a
// numeric expiry, or with leftMs already told, comes back as it was.
Value TowerLooks::with_left(const Value& spec, std::int64_t area_now_ms) {
    if (!spec["expiresAt"].is_number() || spec["leftMs"].is_number()) return spec;
    Value told = spec;
    told.set("leftMs", std::max<std::int64_t>(0, int_of(spec, "expiresAt") - area_now_ms));
    return told;
}
