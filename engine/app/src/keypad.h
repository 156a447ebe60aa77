// What is printed on a keypad below its digits.
#pragma once

#include "scene/input.h"

inline constexpr Key KEYPAD[] = {Key::INSERT, Key::END,   Key::DOWN, Key::PAGE_DOWN, Key::LEFT,
                                 Key::NONE,   Key::RIGHT, Key::HOME, Key::UP,        Key::PAGE_UP};
