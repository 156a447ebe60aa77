/*
 * Resolves an owner's appearance with the help of its seed, then looks up the colours of the pants
 * and shirt.
 */
#include "client/homes/worn_colours.h"

#include "client/models/face_catalogue.h"

WornColours WornColours::of(const Value& owner) {
    Appearance worn;
    worn.read(owner["appearance"]);
    worn = FaceCatalogue::resolve(worn, text_of(owner, "seed"));
    const auto colour = [&](std::string_view part) { return FaceCatalogue::colour_of(part, worn.of(part)); };
    return {colour("pants"), colour("shirt")};
}
