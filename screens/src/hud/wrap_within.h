// Words of the HUD stand on one line where there is room, and else on lines of about the same length.
#pragma once

#include "ui/label.h"

void wrap_within(float room, Label& words);
