/*
 * Turns the shirt and pants colours of an appearance into the colours of a creature's parts. dye
 * walks the creature's nodes and looks up each painted one: parts with the kit's shader take the
 * coat and markings colours, and parts that the kind lists as flame take colours from fire. Fire
 * keeps the shirt's hue but forces it to be strong and bright, so that dark or pale shirts still
 * burn.
 */
#include "form_colours.h"

#include <algorithm>
#include <optional>

#include "client/models/face_catalogue.h"
#include "client/models/kit.h"
#include "rules/things/kinds.h"
#include "scene/visual.h"

namespace {

constexpr std::string_view COAT = "coat", MARKINGS = "markings";  // of what the game builds itself

bool lists(const Value& names, std::string_view name) {
    const Value::Array& all = names.items();
    return std::any_of(all.begin(), all.end(), [&](const Value& one) { return one.as_text() == name; });
}

}  // namespace

FormColours FormColours::of(const Appearance& appearance, std::string_view seed) {
    // The appearance is resolved with the seed first, and both colours are read from that one
    // result.
    const Appearance whole = FaceCatalogue::resolve(appearance, seed);
    return {FaceCatalogue::colour_of("shirt", whole.of("shirt")), FaceCatalogue::colour_of("pants", whole.of("pants"))};
}

FormColours::Fire FormColours::fire() const {
    constexpr float SATURATION = 0.75f, VALUE = 0.9f, DARKER = 0.65f;
    constexpr Colour HOT{1, 0.97f, 0.85f};
    const auto [low, high] = std::minmax({shirt.r, shirt.g, shirt.b});
    const float spread = high - low, value = std::max(high, VALUE);
    // Black has a high of 0, and the test keeps it from being divided by.
    const float saturation = std::max(high > 0 ? spread / high : 0, SATURATION);
    // Grey has no hue, and burns red.
    const auto part = [&, least = low](float own, float otherwise) {
        const float hue = spread > 0 ? (own - least) / spread : otherwise;
        // A shirt of 0.2, 0.4, 0.6 has hues 0, 0.5, 1, a saturation raised from 0.67 to 0.75 and a
        // value raised to 0.9, which gives 0.225, 0.5625, 0.9.
        return value * (1 - saturation * (1 - hue));
    };
    const Colour body{part(shirt.r, 1), part(shirt.g, 0), part(shirt.b, 0)};
    const Colour tip = body.mixed(pants, 0.35f);
    return {body.mixed(HOT, 0.6f), body, {tip.r * DARKER, tip.g * DARKER, tip.b * DARKER}};
}

void FormColours::Fire::light(ShaderValues& shell) const {
    shell.set("colour_core", core);
    shell.set("colour_mid", body);
    shell.set("colour_tip", tip);
}

void FormColours::dye(Node3D& creature, std::string_view kind, const Node* load) const {
    const Value& slots = Kinds::row(kind).form_colours;
    const auto colour_for = [&](std::string_view name) -> std::optional<Colour> {
        // A name that is in both lists takes the shirt's colour, as primary is asked first.
        if (lists(slots["primary"], name)) return shirt;
        if (lists(slots["secondary"], name)) return pants;
        return std::nullopt;
    };
    const std::optional<Colour> coat = colour_for(COAT), markings = colour_for(MARKINGS);
    const auto dye = [](Visual& part, const std::optional<Colour>& first, const std::optional<Colour>& second) {
        // The part's own alpha is kept, so a dyed part stays as transparent as it was.
        if (first) part.tint = first->with_alpha(part.tint.a);
        if (second) part.custom = {second->r, second->g, second->b, 1};
    };
    creature.walk([&](Node& node) {
        // The load is told by its address, and false is returned before it is painted.
        if (&node == load) return false;
        auto* const part = dynamic_cast<Visual*>(&node);
        auto* const paint = part ? dynamic_cast<ShaderMaterial*>(part->material().get()) : nullptr;
        if (!paint) return true;
        // The kit's shader is coloured through the part's own tint and custom, while another
        // burning part gets its three colours through its material's values.
        const bool is_dyed = paint->shader == Kit::material()->shader, burns = lists(slots["flame"], node.name());
        if (is_dyed)
            burns ? dye(*part, fire().body, fire().core) : dye(*part, coat, markings);
        else if (burns)
            fire().light(paint->values);
        return true;
    });
}
