// In a browser on a phone the page itself is typed into: it is told where the fields stand, and tells what was typed.
#pragma once

#include "screens/forms/form_field.h"

namespace WebKeyboard {

bool available();  // the page offers it, and fingers come first here: that may change at any time
// A field that stands in a scene. It is typed into as the device has it now.
void attach(FormField& field);

}  // namespace WebKeyboard
