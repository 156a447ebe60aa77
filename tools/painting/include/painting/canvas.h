// A seamless picture to paint on: what leaves it on one side comes in on the other.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "core/colour.h"
#include "core/random.h"
#include "scene/picture.h"
#include "scene/space.h"

// Places run from 0 to 1 across and down.
using Field = std::function<float(const glm::vec2&)>;

// Soft noise around 0.5, with so many lumps along a side.
Field noise(int lumps, int octaves, std::uint64_t seed);

// Stones that lie side by side.
struct Stones {
    Stones(int along_side, float disorder, std::uint64_t seed);

    struct At {
        int stone = 0;     // which one
        float joint = 0;   // how far the joint is; 0 within it
        glm::vec2 off{0};  // from the stone's middle
    };
    At at(const glm::vec2& place) const;

private:
    int _side;
    std::vector<glm::vec2> _middles;
};

class Canvas {
public:
    Canvas(const Colour& ground, std::uint64_t seed);
    Random chance;

    // Every pixel anew.
    void shade(const std::function<Colour(const glm::vec2& at, const Colour& was)>& how);
    // A brush mark that swells and runs out, bent to one side.
    void stroke(const glm::vec2& from, const glm::vec2& along, float width, float bend, const Colour& colour);
    // A soft round mark; `hard` from 0 to 1.
    void dab(const glm::vec2& at, const glm::vec2& radii, float turn, const Colour& colour, float hard = 0.8f);

    glm::vec2 anywhere() { return {static_cast<float>(chance.real()), static_cast<float>(chance.real())}; }
    float between(float low, float high) { return static_cast<float>(chance.real(low, high)); }

    Picture finish(int size) const;

private:
    static constexpr int SIZE = 512;
    template <class Cover>
    void _lay(const glm::vec2& low, const glm::vec2& high, const Colour& colour, const Cover& cover);

    std::vector<Colour> _pixels;
};

// Lighter and darker, warmer and cooler: hand-mixed paint.
Colour lighter(const Colour& colour, float by);
Colour warmer(const Colour& colour, float by);
