// How neighbours share a length: each has at least what it needs, and those that stretch share the rest by weight.
#pragma once

#include <vector>

#include "ui/control.h"

class SharedRoom {
public:
    void add(float least, float stretch) { _parts.push_back({least, stretch}); }
    std::vector<float> divide(float length, float gap) const;

    static float sum(const std::vector<float>& lengths, float gap);
    static float start(const std::vector<float>& lengths, float room, float gap, Align packed);

private:
    struct Part {
        float least, stretch;
    };
    std::vector<Part> _parts;
};
