// The round signs by which spells and their natures are known.
#pragma once

#include <string>
#include <vector>

#include "scene/picture.h"

struct SignPicture {
    std::string name;
    Picture picture;
};
std::vector<SignPicture> paint_signs();
