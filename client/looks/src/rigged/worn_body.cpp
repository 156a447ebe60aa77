/*
 * Chooses the body set and size: a kind's own set comes first, a player gets that of its resolved
 * character, and anyone else gets the default WornBody.
 */
#include "client/rigged/worn_body.h"

#include <algorithm>

#include "client/models/face_catalogue.h"
#include "rules/things/kinds.h"

namespace {

// Heights are held between 0.5 and 2, so 3 gives 2.
WornBody sized(const std::string& set, double height) {
    constexpr double SMALLEST = 0.5, LARGEST = 2;
    return {set, static_cast<float>(std::clamp(height, SMALLEST, LARGEST))};
}

}  // namespace

WornBody WornBody::of(const std::string& kind, const Appearance& appearance, std::string_view seed) {
    const KindRow& row = Kinds::row(kind);
    if (!row.body_set.empty()) return sized(row.body_set, row.height.value_or(1));
    if (kind != "player") return {};
    const Appearance whole = FaceCatalogue::resolve(appearance, seed);
    const auto* const character =
        FaceCatalogue::entry(FaceCatalogue::CHARACTER_KEY, whole.of(FaceCatalogue::CHARACTER_KEY));
    return character ? sized(character->set, character->height) : WornBody();
}
