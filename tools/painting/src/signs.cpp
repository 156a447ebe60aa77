#include "painting/signs.h"

#include "painting/emblems.h"

using namespace Shape2D;

namespace {

constexpr int SIDE = 256;
const Colour INK = hex("2a2135"), WHITE = hex("fffdf4");

// A disc in the nature's colours, with its emblem on it.
Picture nature(const Colour& ground, const Colour& rim, const std::function<void(Cutout&)>& paint) {
    Cutout on({0, 0}, {2, 2}, SIDE);
    on.lay(oval({0, 0}, {0.98f, 0.98f}), INK);
    on.lay(oval({0, 0}, {0.9f, 0.9f}), rim);
    on.lay(oval({0, 0}, {0.76f, 0.76f}), [&](const glm::vec2& at) { return ground.mixed(rim, 0.25f + 0.3f * at.y); });
    paint(on);
    return on.finish();
}

Shape smaller(const Shape& shape, float by, const glm::vec2& at = {0, 0}) {
    return [=](const glm::vec2& place) { return shape((place - at) / by) * by; };
}

void lay_emblem(Cutout& on, const Shape& shape, const Colour& colour, float edge = 0.07f) {
    on.lay(grown(shape, edge), INK);
    on.lay(shape, [&](const glm::vec2& at) { return colour.mixed(WHITE, 0.15f + 0.3f * at.y); });
}

}  // namespace

std::vector<SignPicture> paint_signs() {
    std::vector<SignPicture> all;
    all.push_back({"nature-water", nature(hex("1f6fb4"), hex("5cc0f4"), [](Cutout& on) {
                       lay_emblem(on, smaller(Emblems::drop(), 0.62f, {0, 0.02f}), hex("9fdcfa"));
                       on.lay(stroke({-0.2f, -0.2f}, {-0.2f, 0}, {-0.08f, 0.14f}, 0.1f, 0.05f), WHITE);
                   })});
    all.push_back({"nature-fire", nature(hex("a82a14"), hex("ff8a3c"), [](Cutout& on) {
                       lay_emblem(on, smaller(Emblems::flame(), 0.66f, {0, -0.01f}), hex("ff9a2e"));
                       on.lay(smaller(Emblems::drop(), 0.3f, {0, -0.2f}), hex("ffe58a"));
                   })});
    all.push_back(
        {"nature-wind", nature(hex("2c7a4c"), hex("a4e07a"), [](Cutout& on) {
             const Shape leaf = smaller(Emblems::leaf(), 0.6f, {0, 0.03f});
             lay_emblem(
                 on, [=](const glm::vec2& at) { return leaf({at.x * 0.8f + at.y * 0.6f, at.y * 0.8f - at.x * 0.6f}); },
                 hex("b8ee8c"));
             on.lay(stroke({-0.3f, -0.38f}, {0.02f, -0.1f}, {0.2f, 0.3f}, 0.07f, 0.03f), hex("2c7a4c"));
         })});
    all.push_back(
        {"nature-earth", nature(hex("7a5226"), hex("e0b060"), [](Cutout& on) {
             lay_emblem(on, smaller(Emblems::mountain(), 0.66f, {0, 0}), hex("b98a54"));
             on.lay(
                 overlap(
                     smaller(Emblems::mountain(), 0.66f, {0, 0}),
                     polygon(
                         {{-0.1f, 0.28f}, {0.02f, 0.18f}, {0.12f, 0.28f}, {0.22f, 0.16f}, {0.4f, 0.3f}, {0.1f, 0.6f}})),
                 WHITE);
         })});
    return all;
}
