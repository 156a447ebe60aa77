/*
 * Gathers the signs as pairs of a name and a function that paints it, so making the list paints
 * nothing. The four natures are painted here, each a figure for the middle of a disc with its own
 * ring and ground; spells bring their colours and painters along. sign_paintings joins the natures
 * with the battle signs, world signs and marks, in that order.
 */
#include "painting/signs.h"

#include "core/text.h"
#include "painting/emblems.h"
#include "painting/sign_brush.h"

using namespace Shape2D;

namespace NatureSigns {
namespace {

void water(SignBrush& on) {
    on.placed({0, 0.02f}, 0.7f, 0, [&] { on.figure(Emblems::drop(), hex("9fdcfa"), 0.08f); });
    on.flat(stroke({-0.22f, -0.22f}, {-0.22f, 0}, {-0.08f, 0.16f}, 0.1f, 0.05f), SignBrush::WHITE);
}

void fire(SignBrush& on) {
    on.placed({0, -0.01f}, 0.74f, 0, [&] { on.figure(Emblems::flame(), hex("ff9a2e"), 0.08f); });
    on.placed({0, -0.22f}, 0.34f, 0, [&] { on.flat(Emblems::drop(), hex("ffe58a")); });
}

void wind(SignBrush& on) {
    // The vein is drawn in the same placement as the leaf, so both lean to the right together.
    on.placed({0, 0.02f}, 0.7f, -0.64f, [&] {
        on.figure(Emblems::leaf(), hex("b8ee8c"), 0.08f);
        on.flat(stroke({0, -0.8f}, {0.06f, -0.1f}, {0, 0.62f}, 0.1f, 0.04f), hex("2c7a4c"));
    });
}

void earth(SignBrush& on) {
    on.placed({0, 0}, 0.74f, 0, [&] {
        on.figure(Emblems::mountain(), hex("b98a54"), 0.08f);
        // The snow is cut to the mountain itself, so its rough outline may run past the slopes
        // without showing there.
        on.flat(
            overlap(
                Emblems::mountain(),
                polygon(
                    {{-0.16f, 0.4f}, {0.02f, 0.24f}, {0.16f, 0.38f}, {0.3f, 0.22f}, {0.56f, 0.4f}, {0.14f, 0.84f}})),
            SignBrush::WHITE);
    });
}

void add(std::vector<SignPainting>& all) {
    const struct {
        const char *nature, *ring, *ground;
        void (*paint)(SignBrush&);
    } natures[] = {{"water", "5cc0f4", "1f6fb4", water},
                   {"fire", "ff8a3c", "a82a14", fire},
                   {"wind", "a4e07a", "2c7a4c", wind},
                   {"earth", "e0b060", "7a5226", earth}};
    for (const auto& one : natures)
        all.push_back({std::string("nature-") + one.nature,
                       [one] { return SignBrush::disc(hex(one.ring), hex(one.ground), one.paint); }});
}

}  // namespace
}  // namespace NatureSigns

void add_spells(std::vector<SignPainting>& all, std::span<const SpellPainting> spells) {
    // Each spell is copied into its function, since the painting happens after this loop is over.
    for (const SpellPainting& spell : spells)
        all.push_back({Text::format("spell-%s", spell.name),
                       [spell] { return SignBrush::disc(spell.ring, hex(spell.ground), spell.paint); }});
}

std::vector<SignPainting> sign_paintings() {
    std::vector<SignPainting> all;
    NatureSigns::add(all);
    add_battle_signs(all);
    add_world_signs(all);
    add_sign_marks(all);
    return all;
}
