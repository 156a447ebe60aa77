// The stones of the moon well, row by row, in one picture.
#pragma once

#include "scene/picture.h"

Picture paint_moon_well();
