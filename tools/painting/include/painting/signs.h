// The round signs by which spells and their natures are known, and the small marks that ride on them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "scene/picture.h"

struct SignPainting {
    std::string name;
    std::function<Picture()> paint;  // on any thread
};
std::vector<SignPainting> sign_paintings();

// What it gathers, by file.
void add_battle_signs(std::vector<SignPainting>& all);
void add_world_signs(std::vector<SignPainting>& all);
void add_sign_marks(std::vector<SignPainting>& all);
