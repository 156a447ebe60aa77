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
    const Appearance whole = FaceCatalogue::resolve(appearance, seed);
    return {FaceCatalogue::colour_of("shirt", whole.of("shirt")), FaceCatalogue::colour_of("pants", whole.of("pants"))};
}

void FormColours::dye(Node3D& creature, std::string_view kind) const {
    const Value& slots = Kinds::row(kind).form_colours;
    const auto colour_for = [&](std::string_view name) -> std::optional<Colour> {
        if (lists(slots["primary"], name)) return shirt;
        if (lists(slots["secondary"], name)) return pants;
        return std::nullopt;
    };
    const std::optional<Colour> coat = colour_for(COAT), markings = colour_for(MARKINGS);
    creature.walk([&](Node& node) {
        auto* const part = dynamic_cast<Visual*>(&node);
        const auto* const paint = part ? dynamic_cast<ShaderMaterial*>(part->material().get()) : nullptr;
        if (!paint || paint->shader != Kit::material()->shader) return true;
        if (coat) part->tint = coat->with_alpha(part->tint.a);
        if (markings) part->custom = {markings->r, markings->g, markings->b, 1};
        return true;
    });
}
