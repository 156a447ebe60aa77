// What lies around rooms: pictures as large as a whole area, which repeat without a seam.
#pragma once

#include <string>
#include <vector>

#include "scene/picture.h"

struct Surround {
    std::string name;
    Picture picture;
};
std::vector<Surround> paint_surrounds();
