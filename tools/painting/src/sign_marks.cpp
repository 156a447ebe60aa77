// What rides on signs, or stands beside words.
#include "core/text.h"
#include "figures.h"
#include "painting/emblems.h"
#include "painting/signs.h"

using namespace Shape2D;

namespace SignMarks {
namespace {

const Colour GOLD = hex("ffcf4a"), CREAM = hex("fdf6e6");

// How a spell is sent: a plain figure on a dark disc.
Picture delivery(const std::function<void(SignBrush&)>& paint) {
    return SignBrush::clear([&](SignBrush& on) {
        on.flat(oval({0, 0}, {0.98f, 0.98f}), CREAM);
        // Leaves a light rim 0.14 wide. Figures are not cut to the dark disc, so they have to keep
        // within 0.84 themselves.
        on.flat(oval({0, 0}, {0.84f, 0.84f}), SignBrush::INK);
        paint(on);
    });
}

Shape ring(float radius, float width) {
    // radius is that of the middle of the band, with half the width to each side.
    return without(oval({0, 0}, glm::vec2(radius + width / 2)), oval({0, 0}, glm::vec2(radius - width / 2)));
}

void homing(SignBrush& on) {
    on.flat(ring(0.48f, 0.15f), GOLD);
    on.flat(oval({0, 0}, {0.19f, 0.19f}), GOLD);
    // One tick, turned by quarters about the centre. It starts at 0.46, inside the band of 0.405
    // to 0.555, so the two join.
    for (int i = 0; i < 4; ++i)
        on.placed({0, 0}, 1, static_cast<float>(i) * PI / 2,
                  [&] { on.flat(stroke({0, 0.46f}, {0, 0.6f}, {0, 0.7f}, 0.15f, 0.15f), GOLD); });
}

void burst(SignBrush& on) {
    on.placed({0, 0}, 0.8f, 0, [&] { on.flat(Emblems::star(8, 0.46f), GOLD); });
}

void self(SignBrush& on) {
    on.flat(oval({0, 0.3f}, {0.24f, 0.24f}), GOLD);
    // The oval alone would reach down to -0.98. The overlap rounds it off at 0.72, which leaves a
    // dark margin to the rim.
    on.flat(overlap(oval({0, -0.5f}, {0.5f, 0.48f}), oval({0, 0}, {0.72f, 0.72f})), GOLD);
}

void ahead(SignBrush& on) {
    on.flat(
        polygon({{0, 0.62f}, {0.54f, 0}, {0.2f, 0}, {0.2f, -0.56f}, {-0.2f, -0.56f}, {-0.2f, 0}, {-0.54f, 0}}, 0.03f),
        GOLD);
}

// So many waves from the one who casts it.
void waves(SignBrush& on, int count) {
    // Two waves need more room above, so their start is lower. Either way the figure has its
    // middle at about -0.09: from -0.59 to 0.415 with two, from -0.43 to 0.255 with one. The
    // condition on the rings keeps what lies above y = 0.95 * |x|, a wedge of some 46 degrees to
    // each side of straight up.
    on.placed({0, count > 1 ? -0.42f : -0.26f}, 1, 0, [&] {
        on.flat(oval({0, 0}, {0.17f, 0.17f}), GOLD);
        for (int i = 1; i <= count; ++i)
            on.flat(overlap(ring(0.12f + 0.32f * static_cast<float>(i), 0.15f),
                            [](const glm::vec2& at) { return std::abs(at.x) * 0.95f - at.y; }),
                    GOLD);
    });
}

void tower_of(SignBrush& on, const char* material) {
    on.placed({0, 0.12f}, 1.12f, 0, [&] { Figures::tower(on, hex(material), true); });
}

void eyes(SignBrush& on) {
    // Dark rims of 0.165 * 1.22 = 0.201 just touch in the middle. Both eyes look the same way, so
    // looks is not multiplied by side.
    for (const float side : {-1.0f, 1.0f}) on.eye({side * 0.2f, 0.08f}, 0.165f, {0.45f, 0.05f});
}

void add(std::vector<SignPainting>& all) {
    // Only a name and a function are kept; nothing is painted until that function is called.
    const auto add = [&all](std::string name, std::function<Picture()> paint) {
        all.push_back({std::move(name), std::move(paint)});
    };
    add("mark-homing", [] { return delivery(homing); });
    add("mark-burst", [] { return delivery(burst); });
    add("mark-self", [] { return delivery(self); });
    add("mark-ahead", [] { return delivery(ahead); });
    add("mark-near", [] { return delivery([](SignBrush& on) { waves(on, 1); }); });
    add("mark-far", [] { return delivery([](SignBrush& on) { waves(on, 2); }); });
    using Material = std::pair<const char*, const char*>;
    // The first entry names its type so that the bare braces after it can follow. Each is copied
    // into its function, as the loop's own reference is gone by the time of painting.
    for (const Material& of :
         {Material("stone", "b4b0bc"), {"gold", "ffc832"}, {"charcoal", "57525f"}, {"silver", "e4eef6"}})
        add(Text::format("mark-tower-%s", of.first),
            [of] { return SignBrush::clear([of](SignBrush& on) { tower_of(on, of.second); }); });
    add("mark-eyes", [] { return SignBrush::clear(eyes, SignBrush::SIDE); });
    add("mark-thing-round-bush", [] {
        return SignBrush::clear([](SignBrush& on) { on.placed({0, 0}, 0.9f, 0, [&] { Figures::bush(on); }); },
                                SignBrush::SIDE);
    });
    add("mark-terra-crystal",
        [] { return SignBrush::clear([](SignBrush& on) { Figures::crystal(on, hex("5fd08a")); }); });
    add("book", [] { return SignBrush::clear(Figures::book, 160, {2, 1.9f}); });
}

}  // namespace
}  // namespace SignMarks

void add_sign_marks(std::vector<SignPainting>& all) { SignMarks::add(all); }
