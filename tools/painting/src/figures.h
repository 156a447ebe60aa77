// Figures that several signs show.
#pragma once

#include "painting/sign_brush.h"

namespace Figures {

void narwhal(SignBrush& on);
void tower(SignBrush& on, const Colour& stone, bool broad = false);
void bush(SignBrush& on);
void crystal(SignBrush& on, const Colour& colour);
void book(SignBrush& on);

}  // namespace Figures
