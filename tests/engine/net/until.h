// Lets the sockets work until something is so, or five seconds are over. In the browser they work between frames only.
#pragma once

#include <chrono>

#include "net/net.h"

template <class Condition>
bool until(Condition so) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    while (!so()) {
#ifdef __EMSCRIPTEN__
        return false;
#endif
        if (std::chrono::steady_clock::now() > end) return false;
        Net::wait(500);
    }
    return true;
}
