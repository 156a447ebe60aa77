// What draws here: a graphics card, or the processor in its place.
#pragma once

#include <string>

std::string graphics_card();  // its name; natively, that of the thread's current context
bool draws_by_processor();
