// Creatures and their models that die by a clip of their own, and get up again: as shapes that players wear.
#pragma once

class LiesDown {
public:
    virtual bool lie_down(bool at_once) = 0;  // false: it has no clip for that
    virtual void get_up(double seconds) = 0;

protected:
    ~LiesDown() = default;
};
