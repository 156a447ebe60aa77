// Lets the sockets work until something is so, or twenty seconds are over.
#pragma once

#include <chrono>

#include "net/net.h"

template <class Condition>
bool until(Condition so) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!so()) {
        if (std::chrono::steady_clock::now() > end) return false;
        Net::wait(500);
    }
    return true;
}
