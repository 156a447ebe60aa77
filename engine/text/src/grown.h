// Letters grown on all sides, for outlines.
#pragma once

#include "face.h"

// By so many pixels, from the distance of each pixel to the letter.
Shade grown(const Shade& letter, float reach);
