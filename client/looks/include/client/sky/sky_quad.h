// A picture that stands in the sky: plain numbers, so that all of them can glide. Lengths are the screen's.
#pragma once

#include <memory>

#include "scene/material.h"
#include "scene/texture.h"
#include "ui/pen.h"

struct SkyQuad {
    std::shared_ptr<Texture> picture;
    bool shown = true;
    float at[2] = {0, 0};  // its top left, before it is turned
    float size[2] = {0, 0};
    float pivot[2] = {0, 0};  // of its turn, from there
    float turn = 0;           // in radians, clockwise
    float colour[4] = {1, 1, 1, 1};
    float own_alpha = 1;  // whatever the hour makes of the other
    float tile = 0;       // the width of each, when it repeats; 0: it is stretched
    std::shared_ptr<ShaderMaterial> material;

    void draw(Pen& pen) const;
    void centre(const glm::vec2& on);
    float& alpha() { return colour[3]; }

    // One of the game's pictures, or one made here.
    static std::shared_ptr<Texture> load(std::string_view name);
    static std::shared_ptr<Texture> keep(Picture picture);
};
