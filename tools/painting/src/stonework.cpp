#include "painting/stonework.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "painting/canvas.h"

namespace {

constexpr int WIDTH = 256, HEIGHT = 512, ROW = 48;
enum Row { FRIEZE = 6, COPING, VOUSSOIR, PAVING, EMBLEM };
constexpr Colour STONE{0.77f, 0.8f, 0.86f}, JOINT{0.4f, 0.42f, 0.52f}, CARVED{0.5f, 0.56f, 0.72f}, MOON{1, 0.96f, 0.8f};

struct Mason {
    Picture picture{WIDTH, HEIGHT, JOINT};
    Field grain = noise(9, 4, 5), stains = noise(3, 3, 8);
    Random chance{41};

    float between(float low, float high) { return static_cast<float>(chance.real(low, high)); }

    // A stone with worn edges: lit from above, dark below.
    void stone(int left, int top, int width, int height) {
        const Colour own =
            STONE.mixed({0.62f, 0.67f, 0.8f}, between(0, 0.35f)).mixed({0.86f, 0.84f, 0.82f}, between(0, 0.4f));
        const float turn = between(0, 1);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const float edge = static_cast<float>(std::min({x, y, width - 1 - x, height - 1 - y}));
                const glm::vec2 at(static_cast<float>((left + x) % WIDTH) / WIDTH + turn,
                                   static_cast<float>(top + y) / HEIGHT);
                const float worn = edge + 2.2f * (grain(at * 3.0f - glm::floor(at * 3.0f)) - 0.5f);
                if (worn < 0.6f) continue;
                float light = 0.86f + 0.3f * (grain(at - glm::floor(at)) - 0.35f) -
                              0.14f * std::max(0.0f, stains(at - glm::floor(at)) - 0.5f);
                if (worn < 2.4f) light += y < height / 2 ? 0.09f : -0.12f;
                put(left + x, top + y, own, light);
            }
    }

    void put(int x, int y, const Colour& colour, float light) {
        picture.set_colour(((x % WIDTH) + WIDTH) % WIDTH, y,
                           {std::clamp(colour.r * light, 0.0f, 1.0f), std::clamp(colour.g * light, 0.0f, 1.0f),
                            std::clamp(colour.b * light, 0.0f, 1.0f)});
    }

    // Side by side all the way round.
    void course(int row, int stones, float uneven) {
        std::vector<int> joints;
        const float start = between(0, WIDTH), each = static_cast<float>(WIDTH) / static_cast<float>(stones);
        for (int i = 0; i < stones; ++i)
            joints.push_back(static_cast<int>(start + each * (static_cast<float>(i) + between(-uneven, uneven))));
        for (std::size_t i = 0; i < joints.size(); ++i) {
            const int next = i + 1 < joints.size() ? joints[i + 1] : joints[0] + WIDTH;
            stone(joints[i], row * ROW, next - joints[i] - 1, ROW - 1);
        }
    }

    void carve(int x, int y, float deep, const Colour& colour = CARVED) {
        if (deep <= 0) return;
        const int column = ((x % WIDTH) + WIDTH) % WIDTH;
        picture.set_colour(column, y, picture.colour(column, y).mixed(colour, std::min(deep, 1.0f)));
    }
};

// How much of a pixel lies within; `away` in pixels.
float covered(float away) { return std::clamp(0.5f - away, 0.0f, 1.0f); }

float crescent(const glm::vec2& at, float radius) {
    return std::max(glm::length(at) - radius, 0.86f * radius - glm::length(at - glm::vec2(0.42f, 0.16f) * radius));
}

// The moon from new to full and back, between two waves.
void carve_frieze(Mason& on) {
    constexpr int MOONS = 8;
    constexpr float RADIUS = 9;
    for (int y = 0; y < ROW - 1; ++y)
        for (int x = 0; x < WIDTH; ++x) {
            const float step = static_cast<float>(WIDTH) / MOONS, column = static_cast<float>(x);
            const int phase = static_cast<int>(column / step);
            const glm::vec2 at(column - (static_cast<float>(phase) + 0.5f) * step, static_cast<float>(y) - 23);
            const float lit = std::cos(static_cast<float>(phase) / MOONS * 2 * PI);  // -1: full
            const float side = phase <= MOONS / 2 ? 1.0f : -1.0f;
            const float edge = lit * std::sqrt(std::max(0.0f, RADIUS * RADIUS - at.y * at.y));
            on.carve(x, FRIEZE * ROW + y, covered(std::abs(glm::length(at) - RADIUS - 1) - 0.8f));
            on.carve(x, FRIEZE * ROW + y, covered(glm::length(at) - RADIUS) * covered(edge - at.x * side), MOON);
            for (const float line : {5.0f, 41.0f})
                on.carve(
                    x, FRIEZE * ROW + y,
                    0.9f * covered(std::abs(static_cast<float>(y) - line - 2 * std::sin(column * 2 * PI / 32)) - 0.7f));
        }
}

void paint_emblem(Mason& on) {
    constexpr int SIDE = 32;
    on.stone(0, EMBLEM * ROW, SIDE, SIDE);
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x) {
            const glm::vec2 at(static_cast<float>(x) - 15.5f, 15.5f - static_cast<float>(y));
            on.carve(x, EMBLEM * ROW + y, covered(glm::length(at) - 12.5f), {0.3f, 0.38f, 0.62f});
            on.carve(x, EMBLEM * ROW + y, covered(crescent(at, 9)), MOON);
            on.carve(x, EMBLEM * ROW + y, covered(std::abs(at.x - 5) + std::abs(at.y - 2) - 2.2f), MOON);
        }
}

}  // namespace

Picture paint_moon_well() {
    Mason on;
    for (int row = 0; row < FRIEZE; ++row) on.course(row, row % 2 ? 3 : 4, 0.16f);
    on.course(FRIEZE, 2, 0.05f);
    carve_frieze(on);
    on.course(COPING, 3, 0.1f);
    for (int i = 0; i < 8; ++i) on.stone(32 * i, VOUSSOIR * ROW, 32, ROW);
    on.course(PAVING, 4, 0.12f);
    paint_emblem(on);
    return on.picture;
}
