// A graphics context without a window: for tests, and for pictures that nobody looks on at.
#pragma once

#include <memory>

class WindowlessGl {
public:
    // Nothing when this machine offers none. It is the thread's context as long as it lives.
    static std::unique_ptr<WindowlessGl> open(int width, int height, int samples = 0);
    virtual ~WindowlessGl() = default;
};
