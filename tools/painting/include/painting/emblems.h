// Plain shapes that say what a spell is made of, and what it does: each within −1 and 1, with its head up.
#pragma once

#include "painting/cutout.h"

namespace Emblems {

Shape flame();
Shape drop();
Shape leaf();
Shape heart();
Shape cross();
Shape bolt();
Shape shield();
Shape hook();   // an arrow that turns back
Shape curl();   // of wind
Shape flake();  // of snow
Shape star(int points, float inner);
Shape mountain();

}  // namespace Emblems
