// Numbers that glide side by side to where they are to be. A new batch takes over from wherever the last one got to.
#pragma once

#include <cstddef>
#include <vector>

class Glides {
public:
    // At once when it takes no time, or is there already. The place must outlast the glide.
    void put(float& place, float to, double seconds);
    template <class Vector, std::size_t SIZE>
    void put(float (&place)[SIZE], const Vector& to, double seconds) {
        for (std::size_t i = 0; i < SIZE; ++i) put(place[i], static_cast<float>(to[i]), seconds);
    }

    void stop() { _all.clear(), _passed = 0; }  // each stays where it is
    bool step(double seconds);                  // whether anything moved
    bool running() const { return !_all.empty(); }

private:
    struct One {
        float* place;
        float from, to;
        double seconds;
    };
    std::vector<One> _all;
    double _passed = 0;
};
