// The sheet of cards of which the effects of spells are made. They are grey: each takes its colour as it is shown.
#pragma once

#include "scene/picture.h"

Picture paint_effect_cards();
