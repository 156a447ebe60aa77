#include "painting/surrounds.h"

#include <algorithm>
#include <cmath>

#include "painting/canvas.h"

namespace {

constexpr int SIDE = 512;

void patches(Canvas& on, const Colour& tone, int lumps, float strength, std::uint64_t seed) {
    const Field where = noise(lumps, 4, seed);
    on.shade([&](const glm::vec2& at, const Colour& was) {
        return was.mixed(tone, std::clamp((where(at) - 0.4f) * 3, 0.0f, 1.0f) * strength);
    });
}

void tufts(Canvas& on, const Colour& green, int count) {
    for (int i = 0; i < count; ++i) {
        const float lean = on.between(-0.7f, 0.7f), tall = on.between(0.012f, 0.03f);
        on.stroke(on.anywhere(), glm::vec2(std::sin(lean), -std::cos(lean)) * tall, on.between(0.003f, 0.006f),
                  lean * 0.008f, lighter(green, on.between(-0.12f, 0.16f)).with_alpha(0.7f));
    }
}

void blossoms(Canvas& on, const glm::vec2& at, const Colour& colour) {
    for (int i = 0; i < 9; ++i) {
        const glm::vec2 place = at + glm::vec2(on.between(-0.035f, 0.035f), on.between(-0.03f, 0.03f));
        on.dab(place, glm::vec2(on.between(0.003f, 0.006f)), 0, lighter(colour, on.between(-0.05f, 0.12f)), 0.6f);
    }
}

void stone(Canvas& on, const glm::vec2& at, float size, const Colour& colour) {
    const glm::vec2 radii(size, size * on.between(0.6f, 0.85f));
    const float turn = on.between(0, 3);
    on.dab(at + glm::vec2(0.003f, 0.005f), radii * 1.12f, turn, {0.05f, 0.05f, 0.08f, 0.5f}, 0.5f);
    on.dab(at, radii, turn, colour, 0.85f);
    on.dab(at - glm::vec2(0.2f, 0.25f) * size, radii * 0.65f, turn, lighter(colour, 0.1f), 0.4f);
}

// Around a home: a garden in the evening.
Picture garden() {
    const Colour green = hex("4d7a48");
    Canvas on(green, 3);
    patches(on, hex("35583d"), 4, 0.8f, 31);
    patches(on, hex("6b8f4c"), 7, 0.45f, 32);
    tufts(on, green, 5200);
    const Colour colours[] = {hex("f2d27a"), hex("e7a6bd"), hex("d9d4f5"), hex("f4f0e0")};
    for (int i = 0; i < 44; ++i) blossoms(on, on.anywhere(), colours[i % 4]);
    for (int i = 0; i < 30; ++i) stone(on, on.anywhere(), on.between(0.005f, 0.013f), hex("8b8d88"));
    return on.finish(SIDE);
}

// Around a workshop: trodden earth with chips of wood.
Picture yard() {
    const Colour earth = hex("7d6144");
    Canvas on(earth, 4);
    patches(on, hex("5b4632"), 4, 0.85f, 41);
    patches(on, hex("9a7b56"), 8, 0.5f, 42);
    tufts(on, hex("6d7a42"), 900);
    for (int i = 0; i < 900; ++i) {
        const float turn = on.between(0, 6.28f);
        on.stroke(on.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * on.between(0.006f, 0.02f),
                  on.between(0.003f, 0.006f), 0.002f,
                  lighter(hex("c79c62"), on.between(-0.2f, 0.1f)).with_alpha(0.85f));
    }
    for (int i = 0; i < 60; ++i) stone(on, on.anywhere(), on.between(0.004f, 0.011f), hex("7a7268"));
    return on.finish(SIDE);
}

// Around a tent: sand of the market, with straw and lost ribbons.
Picture market() {
    const Colour sand = hex("b58a5c");
    Canvas on(sand, 5);
    patches(on, hex("8c6544"), 4, 0.8f, 51);
    patches(on, hex("d0aa78"), 7, 0.5f, 52);
    for (int i = 0; i < 1500; ++i) {
        const float turn = on.between(0, 6.28f);
        on.stroke(on.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * on.between(0.008f, 0.022f), 0.0025f,
                  0.004f, lighter(hex("e2c67e"), on.between(-0.2f, 0.1f)).with_alpha(0.6f));
    }
    const Colour ribbons[] = {hex("b8322b"), hex("f4e8d0"), hex("f0b429")};
    for (int i = 0; i < 60; ++i) {
        const float turn = on.between(0, 6.28f);
        on.stroke(on.anywhere(), glm::vec2(std::cos(turn), std::sin(turn)) * 0.018f, 0.006f, on.between(-0.01f, 0.01f),
                  ribbons[i % 3]);
    }
    for (int i = 0; i < 50; ++i) stone(on, on.anywhere(), on.between(0.004f, 0.01f), hex("8f7a62"));
    return on.finish(SIDE);
}

}  // namespace

std::vector<Surround> paint_surrounds() { return {{"garden", garden()}, {"yard", yard()}, {"market", market()}}; }
