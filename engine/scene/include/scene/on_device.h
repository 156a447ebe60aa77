// What the renderer keeps on the graphics device for a mesh, a texture or a material.
#pragma once

#include <memory>

struct OnDevice {
    virtual ~OnDevice() = default;

    // Copies begin without anything on the device.
    struct Slot {
        Slot() = default;
        Slot(const Slot&) {}
        Slot& operator=(const Slot&) {
            held.reset();
            return *this;
        }
        std::shared_ptr<OnDevice> held;
    };
};
