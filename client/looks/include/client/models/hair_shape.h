// Hair in the round: from the front it is its picture, which swells out of its outline like a cushion. The back is
// painted in locks that fall from the crown to the nape, or as far as the hair is long.
#pragma once

#include <string>

#include "client/models/face_catalogue.h"
#include "scene/material.h"
#include "scene/mesh.h"

struct HairShape {
    std::shared_ptr<Mesh> mesh;  // about the picture's middle
    std::shared_ptr<Material> material;
    std::shared_ptr<Material> rim;   // around whom the player has chosen
    std::shared_ptr<Material> veil;  // writes its depth alone

    static HairShape make(const Picture& picture, const FaceCatalogue::Entry& hair);

    // The one of the catalogue: made when it is first asked for, unless somebody has made it ahead.
    static const HairShape* of(const std::string& id);
    static void keep(const std::string& id, HairShape made);
};
