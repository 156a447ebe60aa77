// The pictures of people's faces: eyes, noses, mouths and hair, each as one lays it on a head.
#pragma once

#include <string>
#include <vector>

#include "scene/picture.h"
#include "scene/space.h"

struct FacePart {
    std::string group;  // of the faces table
    std::string id;
    glm::vec2 centre;  // on the head, in head diameters from its middle
    float width;       // in head diameters
    Picture picture;
};

std::vector<FacePart> paint_face_parts();
