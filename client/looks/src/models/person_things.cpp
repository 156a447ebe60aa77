/*
 * Sculpts the meshes for what people wear, hold, sit on or lie under, out of rings, tubes and
 * balls. Each mesh is made on the first call, kept in a function-local static and shared by all
 * later calls. Mitten, quilt and stool hand out that mesh itself, while hats, staff and broom pass
 * through worn, which puts it in a new node tinted with the robe's colour. The hats share hair_cap
 * and pointed_hat or build their own crown, and all of them measure downwards from HEAD.
 */
#include "client/models/person_things.h"

#include <cmath>

#include "client/models/kit.h"
#include "client/models/stand_in.h"
#include "scene/visual.h"

namespace {

constexpr Colour BAND_GOLD{0.93f, 0.72f, 0.28f}, STRAP{0.36f, 0.24f, 0.17f}, WOOD{0.5f, 0.34f, 0.2f};
constexpr Colour SILVER{0.86f, 0.87f, 0.92f}, RAVEN{0.24f, 0.17f, 0.3f}, CHESTNUT{0.42f, 0.22f, 0.14f},
    STRAW{0.94f, 0.8f, 0.48f};

// Equal channels give a grey without a hue of its own, so parts of one cloth differ in brightness
// alone: shade(0.85f) on top of a brim against shade(0.4f) beneath it. In the hats these greys
// carry a 1 after the colour; hair, bands and straw have real colours and leave it out or pass 0.
constexpr Colour shade(float by) { return {by, by, by}; }

// The dye goes on the node and not into the mesh, because one mesh serves all wearers: two witches
// in different robes differ only in their tint. The caller owns the new node.
std::unique_ptr<Node3D> worn(const std::shared_ptr<Mesh>& mesh, const Colour& dye, const char* name) {
    auto node = std::make_unique<MeshNode>(mesh, Kit::material());
    node->set_name(name);
    node->tint = dye;
    return node;
}

// Hats stand on the crown of the head, whose middle is so far below. They bring their wearer's hair along.
constexpr float HEAD = -0.222f;

void hair_cap(Kit& on, const Colour& hair) {
    std::vector<SoftRing> rings;
    constexpr int ROWS = 14;
    for (int i = 0; i <= ROWS; ++i) {  // down to the nape, and ever farther back
        const float angle = 2.35f * static_cast<float>(i) / ROWS, out = std::sin(angle);
        // Heights go from HEAD + 0.285 at the top to about HEAD - 0.2 in the last row, while the
        // middle slides back from z -0.03 to about -0.09. The last ring is forced to no width,
        // since sin(2.35) is still 0.71 and would leave the cap open below.
        rings.push_back({{0, HEAD + 0.285f * std::cos(angle), -0.03f - 0.025f * angle},
                         i == 0 || i == ROWS ? glm::vec2(0) : out * glm::vec2(0.325f, 0.272f),
                         shaded(hair, 0.06f * angle)});
    }
    on.skin(rings, 28);
}

// A tall hat with a bent tip; the brim is lifted from the face.
void pointed_hat(Kit& on, float tall, float brim) {
    // The hat is built upright in a kit of its own, with its foot at height 0, so that one
    // placement can tilt all of it without moving the hair already in the other kit.
    Kit hat;
    // Rings run from the tip down to the brim and back up inside. Only the upper four depend on
    // tall: 0.52 puts them at 0.52, 0.46, 0.364 and 0.208. tall * 0.4f has to stay above the band
    // at 0.09, or the cone folds into itself. Two rings at one height make a sharp step, as where
    // the band stands out from 0.2 to 0.212.
    hat.skin({{{0.06f, tall, -0.2f}, {0, 0}, shade(0.8f), 1},
              {{0.05f, tall - 0.06f, -0.17f}, {0.035f, 0.035f}, shade(0.8f), 1, 0, -0.5f},
              {{0.02f, tall * 0.7f, -0.09f}, {0.075f, 0.07f}, shade(0.78f), 1, 0, -0.35f},
              {{0, tall * 0.4f, -0.03f}, {0.135f, 0.13f}, shade(0.8f), 1, 0, -0.1f},
              {{0, 0.09f, 0}, {0.2f, 0.19f}, shade(0.78f), 1},
              {{0, 0.09f, 0}, {0.212f, 0.202f}, BAND_GOLD},
              {{0, 0.03f, 0}, {0.228f, 0.216f}, BAND_GOLD},
              {{0, 0.03f, 0}, {0.222f, 0.21f}, shade(0.7f), 1},
              {{0, 0, 0}, {0.25f, 0.24f}, shade(0.72f), 1},
              {{0, -0.035f, 0}, {brim, brim}, shade(0.85f), 1, 0.025f},
              {{0, -0.05f, 0}, {brim, brim}, shade(0.4f), 1, 0.025f},
              {{0, -0.02f, 0}, {0.2f, 0.2f}, shade(0.35f), 1}},
             20);
    // The face looks along +z, so the turn of -0.3 about x raises the front: by about 0.12 at the
    // edge of a brim of 0.4.
    on.add(hat, placement({0, -0.045f, -0.05f}, {-0.3f, 0, 0}, glm::vec3(1)));
}

}  // namespace

// The hand reaches down to 0.24 and the cuff begins at 0.3, so they overlap and leave no gap. The
// cuff's last ring has no width and closes it at the bottom.
std::shared_ptr<Mesh> PersonThings::mitten() {
    static const auto made = Kit()
                                 .ball({0, 0.62f, 0}, {0.3f, 0.38f, 0.16f}, shade(1), 1, 10, 14)
                                 .ball({0.3f, 0.5f, 0}, {0.13f, 0.2f, 0.12f}, shade(0.95f), 1, 8, 10)
                                 .skin({{{0, 0.3f, 0}, {0.2f, 0.12f}, {1, 0.97f, 0.9f}},
                                        {{0, 0.27f, 0}, {0.28f, 0.18f}, {1, 0.97f, 0.9f}},
                                        {{0, 0.1f, 0}, {0.28f, 0.18f}, {1, 0.97f, 0.9f}},
                                        {{0, 0.06f, 0}, {0, 0}, {0.8f, 0.76f, 0.7f}}},
                                       14)
                                 .finish();
    return made;
}

// That of the bed, as it lies on somebody.
std::shared_ptr<Mesh> PersonThings::quilt() {
    static const auto made = [] {
        // Asking for the bed's own colour keeps quilt and bed alike. It is read once, when the
        // mesh is first made.
        const Colour cloth = StandIn::colour_of("bed");
        Kit quilt;
        // The first box spans z from -1.08 to 0, so the origin lies in the middle of one end. The
        // pale box at the other end is a turned-down edge: its top at 0.22 stands above the
        // quilt's 0.15, and it laps a little over the end.
        quilt.box({0, 0.03f, -0.54f}, {0.92f, 0.24f, 1.08f}, cloth, 0.09f)
            .lump({0, 0.04f, -0.68f}, {0.38f, 0.26f, 0.56f}, lit(cloth, 0.06f), 0.02f, 5)
            .lump({0, 0.05f, -0.19f}, {0.26f, 0.2f, 0.17f}, lit(cloth, 0.06f), 0.02f, 9)
            .box({0, 0.1f, -1.05f}, {0.94f, 0.24f, 0.17f}, lit(cloth, 0.45f), 0.08f);
        return quilt.finish();
    }();
    return made;
}

std::shared_ptr<Mesh> PersonThings::stool() {
    static const auto made = [] {
        Kit shape;
        shape.skin({{{0, 0.45f, 0}, {0, 0}, WOOD},
                    {{0, 0.45f, 0}, {0.2f, 0.2f}, WOOD},
                    {{0, 0.43f, 0}, {0.22f, 0.22f}, WOOD},
                    {{0, 0.4f, 0}, {0.21f, 0.21f}, STRAP},
                    {{0, 0.39f, 0}, {0, 0}, STRAP}},
                   16);
        for (int i = 0; i < 3; ++i) {
            // 2.0944 is a third of a full turn, which spaces the three legs evenly; the 0.5 merely
            // turns all of them together.
            const float angle = 2.0944f * static_cast<float>(i) + 0.5f;
            const glm::vec3 out(std::sin(angle), 0, std::cos(angle));
            // Each leg starts at 0.41, inside the seat that spans 0.39 to 0.45, so its upper end
            // is hidden. It spreads from 0.13 to 0.2 on the way to the floor.
            shape.tube({out * 0.13f + glm::vec3(0, 0.41f, 0), out * 0.2f}, 0.03f, 0.025f, STRAP);
        }
        return shape.finish();
    }();
    return made;
}

std::unique_ptr<Node3D> PersonThings::witch_hat(const Colour& robe) {
    // The robe must stay out of this lambda: the mesh is made once, so the first wearer's colour
    // would stick to everyone after.
    static const auto mesh = [] {
        Kit shape;
        hair_cap(shape, RAVEN);
        // One plait for each side, mirrored by the sign of x. Its first point lies within the hair
        // cap, so no open end shows.
        for (const float side : {-1.0f, 1.0f})
            shape.tube({{side * 0.27f, HEAD + 0.05f, 0.02f},
                        {side * 0.31f, HEAD - 0.15f, 0.03f},
                        {side * 0.3f, HEAD - 0.36f, 0.05f},
                        {side * 0.26f, HEAD - 0.5f, 0.09f}},
                       0.085f, 0.03f, RAVEN);
        pointed_hat(shape, 0.52f, 0.4f);
        return shape.finish();
    }();
    return worn(mesh, robe, "Hat");
}

std::unique_ptr<Node3D> PersonThings::wizard_hat(const Colour& robe) {
    static const auto mesh = [] {
        Kit shape;
        hair_cap(shape, SILVER);
        // A beard that grows narrow, and brows.
        shape.skin({{{0, HEAD - 0.08f, 0.17f}, {0.1f, 0.06f}, SILVER},
                    {{0, HEAD - 0.13f, 0.18f}, {0.2f, 0.09f}, SILVER},
                    {{0, HEAD - 0.24f, 0.17f}, {0.18f, 0.1f}, SILVER, 0, 0.03f},
                    {{0, HEAD - 0.42f, 0.17f}, {0.11f, 0.08f}, SILVER, 0, 0.04f},
                    {{0.01f, HEAD - 0.6f, 0.19f}, {0.03f, 0.03f}, shaded(SILVER, 0.08f)},
                    {{0.02f, HEAD - 0.65f, 0.2f}, {0, 0}, shaded(SILVER, 0.08f)}},
                   14);
        // Both pairs of tubes draw back in z as they go outwards, following the curve of the face.
        // They are paler than SILVER so that they stand out from the beard and the hair.
        for (const float side : {-1.0f, 1.0f}) {
            shape.tube({{side * 0.02f, HEAD - 0.09f, 0.275f},
                        {side * 0.09f, HEAD - 0.1f, 0.27f},
                        {side * 0.16f, HEAD - 0.16f, 0.25f}},
                       0.034f, 0.012f, {0.95f, 0.95f, 0.98f});
            shape.tube({{side * 0.06f, HEAD + 0.092f, 0.25f},
                        {side * 0.12f, HEAD + 0.11f, 0.235f},
                        {side * 0.18f, HEAD + 0.08f, 0.21f}},
                       0.016f, 0.01f, {0.95f, 0.95f, 0.98f});
        }
        pointed_hat(shape, 0.58f, 0.34f);
        return shape.finish();
    }();
    return worn(mesh, robe, "Hat");
}

std::unique_ptr<Node3D> PersonThings::sun_hat(const Colour& robe) {
    static const auto mesh = [] {
        // Hair and plait go straight into shape and stay upright; the hat is made apart and tilted
        // only when it is added at the end.
        Kit shape, hat;
        hair_cap(shape, CHESTNUT);
        shape.tube({{0.2f, HEAD - 0.05f, -0.16f},
                    {0.26f, HEAD - 0.25f, -0.12f},
                    {0.27f, HEAD - 0.45f, -0.02f},
                    {0.24f, HEAD - 0.56f, 0.06f}},
                   0.08f, 0.035f, CHESTNUT);
        // Ties the single plait just above its lower end. It has the same grey and the same 1 as
        // the ribbon, so both are coloured alike.
        shape.ball({0.24f, HEAD - 0.55f, 0.055f}, {0.045f, 0.03f, 0.045f}, shade(1), 1, 4, 8);
        // The ribbon lies between heights 0.05 and 0. Its lower edge is doubled at height 0, once
        // in grey and once in STRAW, so the colours change at a hard line instead of fading into
        // each other.
        hat.skin({{{0, 0.16f, 0}, {0, 0}, STRAW},
                  {{0, 0.14f, 0}, {0.12f, 0.12f}, STRAW},
                  {{0, 0.07f, 0}, {0.2f, 0.19f}, STRAW},
                  {{0, 0.05f, 0}, {0.215f, 0.205f}, shade(1), 1},
                  {{0, 0, 0}, {0.235f, 0.225f}, shade(1), 1},
                  {{0, 0, 0}, {0.23f, 0.22f}, STRAW},
                  {{0, -0.03f, 0}, {0.39f, 0.39f}, STRAW, 0, 0.03f},
                  {{0, -0.045f, 0}, {0.39f, 0.39f}, shaded(STRAW, 0.4f), 0, 0.03f},
                  {{0, -0.02f, 0}, {0.2f, 0.2f}, shaded(STRAW, 0.5f)}},
                 20);
        for (int i = 0; i < 5; ++i) {  // a flower on the ribbon
            // 1.2566 is a fifth of a full turn. Petal 1 therefore sits about 0.009 across and
            // 0.029 above the flower's middle, which is itself 0.23 from the hat's axis, right at
            // the ribbon.
            const float angle = 1.2566f * static_cast<float>(i);
            hat.ball(glm::vec3(0.16f, 0.03f, 0.165f) + 0.03f * glm::vec3(std::cos(angle), std::sin(angle), 0.01f),
                     {0.024f, 0.024f, 0.014f}, {1, 0.97f, 0.94f}, 0, 4, 6);
        }
        // The flower's heart lies 0.013 farther out than the petals, or they would cover it.
        hat.ball({0.165f, 0.03f, 0.178f}, {0.018f, 0.018f, 0.014f}, BAND_GOLD, 0, 4, 6);
        shape.add(hat, placement({0, -0.04f, -0.05f}, {-0.3f, 0, 0}, glm::vec3(1)));
        return shape.finish();
    }();
    return worn(mesh, robe, "Hat");
}

std::unique_ptr<Node3D> PersonThings::staff(const Colour& robe) {
    // Both prongs start at 1.58, just inside the shaft that ends at 1.6, so the fork has no gap.
    // The ball hangs between them at 1.73.
    static const auto mesh =
        Kit()
            .tube({{0, 0.02f, 0}, {0.01f, 0.6f, 0}, {-0.01f, 1.2f, 0.01f}, {0, 1.6f, 0}}, 0.024f, 0.03f, WOOD)
            .tube({{0, 1.58f, 0}, {0.07f, 1.66f, 0}, {0.075f, 1.76f, 0}, {0.02f, 1.84f, 0}}, 0.028f, 0.012f, WOOD)
            .tube({{0, 1.58f, 0}, {-0.06f, 1.65f, 0}, {-0.07f, 1.72f, 0}}, 0.026f, 0.012f, WOOD)
            .ball({0, 1.73f, 0}, {0.05f, 0.062f, 0.05f}, {0.62f, 0.92f, 1}, 0, 8, 10)
            .finish();
    return worn(mesh, robe, "Staff");
}

std::unique_ptr<Node3D> PersonThings::broom(const Colour& robe) {
    static const auto mesh = [] {
        Kit shape;
        // The stick begins at 0.3, hidden within the bundle of straw that reaches from 0.02 to
        // 0.5.
        shape.tube({{0, 0.3f, 0}, {0.01f, 0.9f, 0}, {0, 1.55f, 0}}, 0.022f, 0.02f, WOOD);
        // The doubled ring at 0.42 is the step from strap to straw. The last ring lies at 0.03,
        // above the rim at 0.02, which makes the underside slightly hollow.
        shape.skin({{{0, 0.5f, 0}, {0, 0}, STRAW},
                    {{0, 0.48f, 0}, {0.04f, 0.04f}, STRAP},
                    {{0, 0.42f, 0}, {0.045f, 0.045f}, STRAP},
                    {{0, 0.42f, 0}, {0.05f, 0.05f}, shaded(STRAW, 0.15f)},
                    {{0, 0.2f, 0}, {0.12f, 0.09f}, shaded(STRAW, 0.08f), 0, 0.08f},
                    {{0, 0.02f, 0}, {0.13f, 0.1f}, STRAW, 0, 0.1f},
                    {{0, 0.03f, 0}, {0, 0}, shaded(STRAW, 0.4f)}},
                   14);
        return shape.finish();
    }();
    return worn(mesh, robe, "Broom");
}
