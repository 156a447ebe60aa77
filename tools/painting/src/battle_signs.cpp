// The signs of spells that people throw at each other, and of those that keep them whole.
#include "figures.h"
#include "painting/emblems.h"
#include "painting/signs.h"

using namespace Shape2D;

namespace BattleSigns {
namespace {

// The ring tells the two kinds of spell apart. The table in add() refers to these colours without
// copying them, so they have to live as long as the program.
const Colour ATTACK = hex("d4548c"), DEFENCE = hex("8ecdf2");

// Three streaks at the left that grow from 0.03 to 0.09 in width towards the middle. Call it
// before the figure is painted, so that the figure covers their ends.
void speed_lines(SignBrush& on) {
    for (const float up : {0.34f, 0.02f, -0.3f})
        on.flat(stroke({-0.84f, up}, {-0.6f, up}, {-0.4f, up}, 0.03f, 0.09f), SignBrush::WHITE.with_alpha(0.75f));
}

// Painted from the back to the front: glow, dark flame, lighter flame, yellow heart, white core.
// Each layer is smaller than the flame below it and leaves a rim of it showing, so their order
// can't change.
void fireball(SignBrush& on) {
    on.glow({-0.1f, -0.1f}, 0.8f, hex("ffb04a").with_alpha(0.6f));
    // Three tongues run from the ball to the top right and thin out to 0.02. They are joined into
    // one shape with the ball before it is painted, because a figure gets its dark edge around the
    // whole shape; painted one by one, they would show edges where they cross.
    const Shape tail = both(stroke({-0.08f, -0.1f}, {0.24f, 0.2f}, {0.72f, 0.56f}, 0.62f, 0.02f),
                            both(stroke({-0.26f, 0.02f}, {-0.1f, 0.42f}, {0.28f, 0.74f}, 0.42f, 0.02f),
                                 stroke({0.08f, -0.34f}, {0.46f, -0.16f}, {0.78f, 0.12f}, 0.4f, 0.02f)));
    on.figure(both(oval({-0.18f, -0.2f}, {0.42f, 0.42f}), tail), hex("f2551e"), 0.07f);
    on.part(both(oval({-0.18f, -0.21f}, {0.31f, 0.31f}),
                 stroke({-0.1f, -0.12f}, {0.14f, 0.12f}, {0.46f, 0.36f}, 0.44f, 0.02f)),
            hex("ffa02e"));
    on.flat(oval({-0.2f, -0.24f}, {0.19f, 0.19f}), hex("ffe27a"));
    on.flat(oval({-0.23f, -0.22f}, {0.1f, 0.1f}), SignBrush::WHITE);
}

void freeze(SignBrush& on) {
    on.placed({0, 0}, 0.84f, 0.1f, [&] { on.figure(Emblems::flake(), hex("c4ecff"), 0.07f); });
    on.sparkle({0.52f, 0.5f}, 0.14f);
    on.sparkle({-0.58f, -0.42f}, 0.1f);
}

// Everything stands within one placed call, so the snail can be moved or scaled as a whole. The
// body comes first and the shell covers its back; the eyes come after the stalks, near whose ends
// they sit.
void snail(SignBrush& on) {
    const Colour skin = hex("b7d98a");
    on.placed({0, -0.04f}, 1.08f, 0, [&] {
        const Shape stalks = both(stroke({0.46f, 0.1f}, {0.4f, 0.26f}, {0.36f, 0.34f}, 0.07f, 0.07f),
                                  stroke({0.6f, 0.1f}, {0.68f, 0.24f}, {0.7f, 0.3f}, 0.07f, 0.07f));
        on.figure(both(both(stroke({-0.7f, -0.44f}, {0, -0.5f}, {0.46f, -0.38f}, 0.06f, 0.28f),
                            stroke({0.42f, -0.36f}, {0.62f, -0.22f}, {0.54f, 0.06f}, 0.28f, 0.26f)),
                       stalks),
                  skin);
        on.figure(oval({-0.14f, 0}, {0.46f, 0.44f}), hex("e08a4a"), 0.065f);
        on.flat(coil({-0.14f, 0}, 0.36f, 1.9f, 0.075f), hex("8a4324"));
        on.eye({0.35f, 0.38f}, 0.08f, {0.5f, 0});
        on.eye({0.71f, 0.34f}, 0.08f, {0.3f, 0});
        on.flat(stroke({0.54f, -0.08f}, {0.6f, -0.13f}, {0.66f, -0.07f}, 0.035f, 0.035f), SignBrush::INK);
    });
}

// The two flat pieces are the lit and the shaded side of the stone. They meet at the corner (0.06,
// 0.1), which has to move in both if it moves in one. Light lies at the top left, as on the other
// signs.
void rock(SignBrush& on) {
    speed_lines(on);
    on.placed({0.12f, 0}, 1.1f, 0.12f, [&] {
        on.figure(polygon({{-0.14f, 0.5f},
                           {0.26f, 0.46f},
                           {0.54f, 0.1f},
                           {0.44f, -0.36f},
                           {0.02f, -0.52f},
                           {-0.38f, -0.34f},
                           {-0.46f, 0.14f}},
                          0.03f),
                  hex("a39a92"), 0.065f);
        on.flat(polygon({{-0.1f, 0.42f}, {0.22f, 0.38f}, {0.06f, 0.1f}, {-0.3f, 0.12f}}),
                SignBrush::WHITE.with_alpha(0.35f));
        on.flat(polygon({{0.06f, 0.1f}, {0.46f, 0.08f}, {0.38f, -0.32f}, {0.02f, -0.44f}}),
                SignBrush::INK.with_alpha(0.22f));
    });
    // The splinters stand outside the placed call, so they keep their places when the stone is
    // turned or scaled.
    on.figure(oval({0.52f, 0.58f}, {0.09f, 0.07f}), hex("a39a92"), 0.045f);
    on.figure(oval({0.66f, -0.42f}, {0.07f, 0.07f}), hex("a39a92"), 0.045f);
}

void gale(SignBrush& on) {
    on.placed({0.02f, 0.02f}, 0.88f, 0.08f, [&] { on.figure(Emblems::curl(), hex("d4fbe8"), 0.07f); });
    on.placed({-0.42f, 0.5f}, 0.2f, -0.6f, [&] { on.figure(Emblems::leaf(), hex("ffb84a"), 0.05f); });
}

void water_jet(SignBrush& on) {
    const Colour water = hex("4db4f5");
    // The stream swells from 0.2 to 0.44 in width and runs into a fan with its broad side at the
    // top right. Both are one shape, so no edge is drawn between them.
    const Shape jet = both(stroke({-0.7f, -0.5f}, {-0.2f, -0.46f}, {0.1f, 0.02f}, 0.2f, 0.44f),
                           polygon({{-0.1f, 0.22f}, {0.66f, 0.62f}, {0.36f, -0.16f}}, 0.05f));
    on.figure(jet, water, 0.07f);
    on.flat(stroke({-0.54f, -0.46f}, {-0.14f, -0.36f}, {0.12f, 0.12f}, 0.04f, 0.12f),
            SignBrush::WHITE.with_alpha(0.8f));
    // Size and turn go straight to placed. A turn is in radians to the left, so −1.4 tips a drop
    // about 80 degrees to the right.
    const struct {
        glm::vec2 at;
        float size, turn;
    } drops[] = {{{0.08f, 0.62f}, 0.17f, -0.2f},
                 {{0.64f, 0.08f}, 0.17f, -1.4f},
                 {{-0.24f, 0.32f}, 0.12f, 0.4f},
                 {{0.42f, -0.42f}, 0.12f, -1.8f}};
    for (const auto& drop : drops)
        on.placed(drop.at, drop.size, drop.turn, [&] { on.figure(Emblems::drop(), water, 0.05f); });
}

void narwhal_blast(SignBrush& on) {
    speed_lines(on);
    // The narwhal is painted in its own upright space and tipped here by about 41 degrees to the
    // right.
    on.placed({0.02f, 0.06f}, 0.82f, -0.72f, [&] { Figures::narwhal(on); });
}

void healing(SignBrush& on) {
    on.glow({0, 0}, 0.85f, hex("d8ffb0").with_alpha(0.55f));
    on.placed({0, 0}, 0.76f, 0, [&] { on.figure(Emblems::cross(), hex("7fe08a"), 0.07f); });
    on.sparkle({0.5f, 0.5f}, 0.16f);
    on.sparkle({-0.52f, -0.48f}, 0.13f);
    on.sparkle({-0.5f, 0.54f}, 0.09f);
}

void health(SignBrush& on) {
    on.placed({0, -0.02f}, 0.78f, 0, [&] { on.figure(Emblems::heart(), hex("f0486a"), 0.07f); });
    // The same heart again, around the same point at 0.42 in place of 0.78, so a broad rim of the
    // deeper red is left around it.
    on.placed({0, -0.02f}, 0.42f, 0, [&] { on.part(Emblems::heart(), hex("ff9ab0")); });
    on.flat(oval({-0.34f, 0.3f}, {0.1f, 0.07f}, 0.7f), SignBrush::WHITE);
}

void stamina(SignBrush& on) {
    on.glow({0, 0}, 0.85f, hex("fff0a0").with_alpha(0.5f));
    on.placed({0, 0}, 0.84f, 0, [&] { on.figure(Emblems::bolt(), hex("ffc928"), 0.07f); });
}

void speed(SignBrush& on) {
    const Colour feather = hex("fff6e0");
    // Where each feather bends and ends. The wing and the lines upon it are both made from this
    // list, so they stay together when a feather is changed.
    const struct {
        glm::vec2 bend, to;
    } feathers[] = {
        {{-0.5f, 0.24f}, {-0.62f, 0.6f}}, {{-0.6f, 0.06f}, {-0.8f, 0.3f}}, {{-0.56f, -0.12f}, {-0.78f, 0.02f}}};
    // The round root joins the feathers, which all start within it, into one shape with a single
    // edge.
    Shape wing = oval({-0.24f, 0}, {0.16f, 0.16f});
    for (const auto& one : feathers) wing = both(wing, stroke({-0.18f, 0}, one.bend, one.to, 0.24f, 0.1f));
    const Shape shoe =
        both(polygon({{-0.26f, 0.5f}, {0.12f, 0.5f}, {0.14f, 0}, {0.16f, -0.42f}, {-0.3f, -0.42f}}, 0.05f),
             stroke({0.06f, -0.26f}, {0.4f, -0.1f}, {0.6f, -0.3f}, 0.4f, 0.28f));
    // The shoe is painted first, then the sole and the cuff over its ends, and the wing over them
    // all.
    on.figure(shoe, hex("d8763a"), 0.07f);
    on.figure(polygon({{-0.34f, -0.44f}, {0.7f, -0.44f}, {0.68f, -0.54f}, {-0.34f, -0.54f}}, 0.03f), hex("7a3d1e"),
              0.05f);
    on.figure(polygon({{-0.3f, 0.4f}, {0.16f, 0.4f}, {0.16f, 0.54f}, {-0.3f, 0.54f}}, 0.04f), hex("ffd98a"), 0.05f);
    on.figure(wing, feather, 0.06f);
    // The lines stop 0.7 of the way from bend to tip, so that they end within the feather: for the
    // first one at about (−0.58, 0.49), short of its tip at (−0.62, 0.6).
    for (const auto& one : feathers)
        on.flat(stroke({-0.26f, 0}, one.bend, glm::mix(one.bend, one.to, 0.7f), 0.03f, 0.03f), hex("b8a888"));
}

void invisibility(SignBrush& on) {
    const Shape hood = both(oval({0, 0.2f}, {0.36f, 0.42f}),
                            polygon({{-0.35f, 0.14f}, {0.35f, 0.14f}, {0.52f, -0.56f}, {-0.52f, -0.56f}}, 0.05f));
    on.glow({0, 0}, 0.8f, SignBrush::WHITE.with_alpha(0.35f));
    on.flat(hood, SignBrush::WHITE.with_alpha(0.3f));
    // A band of 0.07 along the outline: the hood grown by 0.035, less the hood shrunk by as much.
    const Shape edge = without(grown(hood, 0.035f), grown(hood, -0.035f));
    // Cuts the band into dashes by the angle around (0, −0.1). The second shape is inside where
    // the sine's size is 0.42 or more, which happens once in 20 degrees and so gives 18 dashes.
    // The factor has to be a whole number, or the dashes would not meet where the angle jumps from
    // π to −π. This shape gives no true distance, so don't grow it.
    on.flat(overlap(edge,
                    [](const glm::vec2& at) { return 0.42f - std::abs(std::sin(std::atan2(at.y + 0.1f, at.x) * 9)); }),
            SignBrush::WHITE);
    // Mirrors one stroke by the sign of x, so that both eyes stay alike.
    for (const float side : {-1.0f, 1.0f})
        on.flat(stroke({side * 0.24f, 0.16f}, {side * 0.15f, 0.06f}, {side * 0.06f, 0.16f}, 0.06f, 0.06f),
                SignBrush::INK);
    on.sparkle({0.52f, 0.4f}, 0.13f);
    on.sparkle({-0.56f, 0.28f}, 0.1f);
}

void shield(SignBrush& on) {
    // Placed calls nest, and their scales multiply: the blue field stands at 0.84 × 0.76, about
    // 0.64, and the star at about 0.3.
    on.placed({0, 0}, 0.84f, 0, [&] {
        on.figure(Emblems::shield(), hex("f0c04a"), 0.07f);
        on.placed({0, 0.01f}, 0.76f, 0, [&] { on.part(Emblems::shield(), hex("3f8fdc")); });
        on.placed({0, 0.08f}, 0.36f, 0, [&] { on.figure(Emblems::star(5, 0.42f), hex("ffe58a"), 0.03f); });
    });
}

void rebound(SignBrush& on) {
    on.placed({0.08f, 0}, 0.84f, 0, [&] { on.figure(Emblems::hook(), hex("ffc84a"), 0.07f); });
    on.sparkle({-0.38f, 0.56f}, 0.13f);
}

// Name, ring, ground and painter of each sign. The names are those of the spells and may differ
// from the painters': "slow" is painted by snail. The list lives only during this call, so
// whatever is kept for later painting has to be copied out of it. The painters may run on any
// thread; they keep nothing between calls and write to the brush alone.
void add(std::vector<SignPainting>& all) {
    const SpellPainting signs[] = {
        {"fireball", ATTACK, "7a2440", fireball},   {"freeze", ATTACK, "2f6fb8", freeze},
        {"slow", ATTACK, "7a5aa0", snail},          {"narwhal-blast", ATTACK, "2a5f96", narwhal_blast},
        {"rock-blast", ATTACK, "8a5a3c", rock},     {"gale", ATTACK, "2f8f86", gale},
        {"water-jet", ATTACK, "23508f", water_jet}, {"healing", DEFENCE, "2c8060", healing},
        {"health", DEFENCE, "6a4a9a", health},      {"stamina", DEFENCE, "3a6a4a", stamina},
        {"speed", DEFENCE, "4a8fc0", speed},        {"invisibility", DEFENCE, "5a5a8a", invisibility},
        {"shield", DEFENCE, "7a3f5a", shield},      {"rebound", DEFENCE, "3a4f8f", rebound},
    };
    add_spells(all, signs);
}

}  // namespace
}  // namespace BattleSigns

void add_battle_signs(std::vector<SignPainting>& all) { BattleSigns::add(all); }
