// Offered by devices that build programs beside the frames.
#pragma once

#include "render/device.h"

class ProgramWatch {
public:
    virtual bool is_built(Device::Id program) const = 0;  // else asking for the result waits for it

protected:
    ~ProgramWatch() = default;
};
