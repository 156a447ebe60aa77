// Letters grown on all sides, for outlines.
#pragma once

#include "face.h"

// By so many pixels, from the distance of each pixel to the letter.
Shade grown(const Shade& letter, float reach);

// A signed distance field: how far each pixel is from the letter's edge, below 0 within it; with so many pixels of room
// around.
std::vector<float> distances(const Shade& letter, int room);
