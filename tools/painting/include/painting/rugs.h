// The patterns of rugs, knot by knot, with their fringes.
#pragma once

#include <string>
#include <vector>

#include "scene/picture.h"

struct RugPicture {
    std::string name;
    Picture picture;  // the foot is below
};
std::vector<RugPicture> paint_rugs();
