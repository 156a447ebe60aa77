// The round signs by which spells and their natures are known, and the small marks that ride on them.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "scene/picture.h"

class SignBrush;

struct SignPainting {
    std::string name;
    std::function<Picture()> paint;  // on any thread
};
std::vector<SignPainting> sign_paintings();

struct SpellPainting {
    const char* name;
    const Colour& ring;
    const char* ground;
    void (*paint)(SignBrush&);
};
void add_spells(std::vector<SignPainting>& all, std::span<const SpellPainting> spells);

// What it gathers, by file.
void add_battle_signs(std::vector<SignPainting>& all);
void add_world_signs(std::vector<SignPainting>& all);
void add_sign_marks(std::vector<SignPainting>& all);
