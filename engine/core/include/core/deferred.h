// Calls put off to the end of the frame.
#pragma once

#include <functional>

#include "core/lifetime.h"

namespace Deferred {

void call(std::function<void()> what);
void call(const Lifetime& owner, std::function<void()> what);  // not made when its owner is gone by then

// For whoever runs the frames: makes them in order, with those that are put off meanwhile. Tasks that one of them makes
// ready go on before the next.
void run();

}  // namespace Deferred
