/*
 * Builds the coloured mesh for the top of a tower and keeps one for each type of spell. mesh_of
 * looks the type up in HEADS, and a row there draws its own figure; a type without a row gets a
 * bubble, with an emblem where add_emblem knows one. The drawing functions append simple shapes to
 * one MeshBuilder, with colours from TowerLooks::head_colours stored in the corners.
 * MeshKit::finish then turns the builder into the mesh that is kept. The shapes are drawn around
 * the origin, so whoever places a head decides its height and size.
 */
#include "tower_heads.h"

#include <array>
#include <cmath>
#include <map>

#include "client/models/tower_looks.h"
#include "client/theme/tev_ui.h"

namespace {

using MeshKit::Corner;
using MeshKit::darker;
using MeshKit::lighter;
using TevUI::rgb;

constexpr Colour RED = rgb(0xe8401c), IVORY = rgb(0xf2ead8), PALE = rgb(0xf6ecd7), WING = rgb(0x7a4a0e), WHITE{1, 1, 1};

// The two ends of a blend: an ellipsoid goes from low at its bottom to high at its top, a cone
// from low at its base to high at its tip.
struct Shades {
    Colour low, high;
};

// --- Shapes ---

void ellipsoid(MeshBuilder& on, const glm::vec3& centre, const glm::vec3& radii, int segments, int rings,
               const Shades& shades) {
    // One direction serves as both place and normal, so the normal is exact for equal radii and an
    // approximation for a flattened ball. The blend maps out.y from -1..1 to 0..1, which gives the
    // equator an even mix of both shades.
    MeshKit::net(on, rings, segments, [&](int ring, int i) {
        const glm::vec3 out = MeshKit::out_of_ball(ring, rings, MeshKit::turns(i, segments));
        return Corner{centre + out * radii, out, {}, shades.low.mixed(shades.high, (out.y + 1) / 2)};
    });
}

// Base and tip must differ, because the axis is the normalized way from one to the other. The tip
// may point anywhere; side and up span the circle around the base.
void cone(MeshBuilder& on, const glm::vec3& base, const glm::vec3& tip, float radius, int segments,
          const Shades& shades) {
    const glm::vec3 axis = glm::normalize(tip - base);
    // The cross product with a parallel vector is zero and can't be normalized. An upright cone,
    // such as the middle tongue of flame with its axis of (0, 1, 0), therefore crosses with x
    // instead of y.
    const glm::vec3 side =
        glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0)));
    const glm::vec3 up = glm::normalize(glm::cross(side, axis));
    const auto around = [&](int i) {
        return side * std::cos(MeshKit::turns(i, segments)) + up * std::sin(MeshKit::turns(i, segments));
    };
    for (int i = 0; i < segments; ++i) {
        const glm::vec3 a = around(i), b = around(i + 1);
        // The side normals point straight out from the axis and leave out the slope. At the tip
        // each facet takes the direction midway between its two base corners, as a single shared
        // normal would have no side to face.
        MeshKit::tri(on, {base + radius * a, a, {}, shades.low}, {base + radius * b, b, {}, shades.low},
                     {tip, glm::normalize(a + b), {}, shades.high});
        MeshKit::tri(on, {base, -axis, {}, shades.low}, {base + radius * b, -axis, {}, shades.low},
                     {base + radius * a, -axis, {}, shades.low});
    }
}

// Two pyramids on one square waist.
void crystal(MeshBuilder& on, const glm::vec3& centre, float half, float up, float down, const SpellColours& of) {
    // The eighth of a turn puts the corners on the diagonals, so the flat sides face along x and
    // z. The parameter half is the way from the centre to a corner: 0.13 makes a side of about
    // 0.18.
    const auto waist = [&](int i) {
        const float angle = PI / 4 + MeshKit::turns(i, 4);
        return centre + half * glm::vec3(std::cos(angle), 0, std::sin(angle));
    };
    for (int i = 0; i < 4; ++i)
        for (const bool is_top : {true, false}) {
            const glm::vec3 a = waist(i), b = waist(i + 1), end = centre + glm::vec3(0, is_top ? up : -down, 0);
            // All three corners share one normal, taken from the middle of the face as seen from
            // the centre, so the facet looks flat instead of rounded.
            const glm::vec3 normal = glm::normalize((a + b + end) / 3.0f - centre);
            MeshKit::tri(on, {a, normal, {}, of.glow}, {b, normal, {}, of.glow},
                         {end, normal, {}, is_top ? of.core : darker(of.glow, 0.2f)});
        }
}

// A tube wound into a rising spiral, with a thin bright ridge along its outside. Thirty steps over
// 2.5 turns make 30 degrees a step; halfway, at step 15, the tube is 0.0575 thick, 0.085 away from
// the axis and at a height of 0.07.
void shell(MeshBuilder& on, const SpellColours& of) {
    constexpr int STEPS = 30;
    constexpr float TURNS = 2.5f;
    const auto share = [](int i) { return static_cast<float>(i) / STEPS; };
    const auto thick = [&](int i) { return glm::mix(0.085f, 0.03f, share(i)); };
    const auto at = [&](int i, bool on_ridge) {
        const float angle = share(i) * TURNS * 2 * PI, away = glm::mix(0.15f, 0.02f, share(i));
        const glm::vec3 place(std::cos(angle) * away, glm::mix(-0.06f, 0.2f, share(i)), std::sin(angle) * away);
        if (!on_ridge) return place;
        // The ridge is pushed out and a little up by 0.92 of the tube's thickness, so it lies
        // partly sunk in the surface and leaves no gap.
        return place + glm::normalize(glm::vec3(std::cos(angle), 0.35f, std::sin(angle))) * thick(i) * 0.92f;
    };
    // Each step joins place i - 1 to place i, hence the start at 1. Neighbours use the same
    // thickness where they meet, which keeps the tube whole, while the ridge tapers anew in every
    // step and so looks notched.
    for (int i = 1; i <= STEPS; ++i) {
        MeshKit::open_cyl(on, at(i - 1, false), at(i, false), thick(i - 1), thick(i), 6,
                          of.glow.mixed(darker(of.glow, 0.25f), share(i)));
        MeshKit::open_cyl(on, at(i - 1, true), at(i, true), 0.02f, 0.016f, 4, of.core);
    }
    // The tubes are open at their ends; this flat ball fills the wide lower end and the hollow
    // within the first winding.
    ellipsoid(on, {0, -0.04f, 0}, {0.12f, 0.07f, 0.12f}, 8, 4, {darker(of.glow, 0.3f), of.glow});
}

// --- Heads ---

void orb(MeshBuilder& on, const SpellColours& of) { ellipsoid(on, {}, glm::vec3(0.17f), 10, 6, {of.glow, of.core}); }

// The tongues start inside the ball, which hides their flat bases. The two smaller ones lean to
// opposite sides.
void flame(MeshBuilder& on, const SpellColours& of) {
    ellipsoid(on, {}, {0.15f, 0.12f, 0.15f}, 10, 6, {RED, of.glow});
    cone(on, {0, 0.02f, 0}, {0, 0.4f, 0}, 0.13f, 8, {of.glow, of.core});
    cone(on, {0.07f, 0, 0.03f}, {0.16f, 0.26f, 0.05f}, 0.07f, 6, {RED, of.glow});
    cone(on, {-0.07f, 0, -0.02f}, {-0.15f, 0.24f, -0.06f}, 0.07f, 6, {RED, of.glow});
}

void tusk(MeshBuilder& on, const SpellColours& of) {
    ellipsoid(on, {}, {0.16f, 0.15f, 0.16f}, 10, 6, {darker(of.glow, 0.25f), of.core});
    MeshKit::cyl(on, {0, 0.08f, 0}, {0.15f, 0.48f, 0.05f}, 0.1f, 0.008f, 8, IVORY, darker(IVORY, 0.3f), false);
}

void shards(MeshBuilder& on, const SpellColours& of) {
    crystal(on, {}, 0.13f, 0.3f, 0.17f, of);
    crystal(on, {0.12f, -0.07f, 0.04f}, 0.05f, 0.12f, 0.06f, of);
    crystal(on, {-0.11f, -0.08f, -0.03f}, 0.05f, 0.1f, 0.05f, of);
}

void rock(MeshBuilder& on, const SpellColours& of) {
    const Shades pebble{darker(of.glow, 0.4f), of.glow};
    ellipsoid(on, {}, {0.18f, 0.15f, 0.16f}, 6, 4, {darker(of.glow, 0.35f), of.core});
    ellipsoid(on, {0.15f, -0.07f, 0.06f}, {0.06f, 0.05f, 0.06f}, 5, 3, pebble);
    ellipsoid(on, {-0.13f, -0.08f, -0.07f}, {0.05f, 0.04f, 0.05f}, 5, 3, pebble);
}

void gust(MeshBuilder& on, const SpellColours& of) {
    TowerHeads::torus(on, {0, -0.08f, 0}, 0.18f, 0.05f, 18, 6, darker(of.glow, 0.15f));
    TowerHeads::torus(on, {0.025f, 0.05f, 0}, 0.14f, 0.045f, 16, 6, of.glow);
    TowerHeads::torus(on, {0.05f, 0.17f, 0}, 0.09f, 0.035f, 14, 6, of.core);
    ellipsoid(on, {0.02f, -0.02f, 0}, glm::vec3(0.06f), 8, 4, {of.core, WHITE});
}

void drop(MeshBuilder& on, const SpellColours& of) {
    ellipsoid(on, {}, {0.17f, 0.16f, 0.17f}, 12, 7, {darker(of.glow, 0.3f), of.glow});
    // At a height of 0.1 the ball is still about 0.13 wide from its axis, so a cone of 0.105
    // starts inside it and the two read as one drop.
    cone(on, {0, 0.1f, 0}, {0, 0.27f, 0}, 0.105f, 12, {of.glow, lighter(of.glow, 0.25f)});
    ellipsoid(on, {-0.07f, 0.07f, 0.12f}, {0.035f, 0.06f, 0.03f}, 8, 4, {of.core, WHITE});
}

// Goes on top of the bubble and changes nothing for a type without a branch, such as stamina,
// which is told by its colours alone. Healing and health share their colours, so they depend on
// the branches here.
void add_emblem(MeshBuilder& on, std::string_view type) {
    if (type == "healing") {
        MeshKit::box(on, {0, 0.05f, 0.17f}, {0.05f, 0.17f, 0.05f}, PALE);
        MeshKit::box(on, {0, 0.05f, 0.17f}, {0.17f, 0.05f, 0.05f}, PALE);
    } else if (type == "health") {
        cone(on, {0, 0.17f, 0}, {0, 0.36f, 0}, 0.1f, 8, {PALE, WHITE});
    } else if (type == "speed") {
        for (const float side : {0.21f, -0.21f})
            ellipsoid(on, {side, 0.07f, -0.02f}, {0.13f, 0.05f, 0.08f}, 8, 4, {WING, lighter(WING, 0.3f)});
    } else if (type == "invisibility") {
        for (const glm::vec3& at :
             {glm::vec3(0.1f, 0.12f, 0.12f), {-0.12f, -0.02f, 0.14f}, {0.05f, -0.08f, 0.17f}, {-0.02f, 0.17f, 0.05f}})
            ellipsoid(on, at, glm::vec3(0.035f), 6, 3, {PALE, WHITE});
    } else if (type == "rebound") {
        TowerHeads::torus(on, {}, 0.19f, 0.025f, 20, 5, PALE);
    }
}

void bubble(MeshBuilder& on, const SpellColours& of) {
    ellipsoid(on, {}, glm::vec3(0.19f), 12, 7, {darker(of.glow, 0.38f), lighter(of.glow, 0.18f)});
    ellipsoid(on, {-0.08f, 0.1f, 0.12f}, glm::vec3(0.05f), 8, 4, {of.core, WHITE});
}

struct Crown {
    std::string_view type;
    void (*draw)(MeshBuilder& on, const SpellColours& of);
};
// The order has no meaning, as the names differ. A type added here loses the bubble and the
// emblem, for mesh_of draws one or the other.
constexpr std::array HEADS = {Crown{"lightning", orb}, Crown{"fireball", flame}, Crown{"narwhal-blast", tusk},
                              Crown{"freeze", shards}, Crown{"slow", shell},     Crown{"rock-blast", rock},
                              Crown{"gale", gust},     Crown{"water-jet", drop}};

}  // namespace

// The radius runs to the middle of the tube: 0.18 with a thickness of 0.05 reaches from 0.13 to
// 0.23. The index i goes around the ring and k around the tube; the last of each plus one is a
// full turn, so the ends meet.
void TowerHeads::torus(MeshBuilder& on, const glm::vec3& centre, float radius, float thick, int segments, int around,
                       const Colour& colour) {
    const auto corner = [&](int i, int k) {
        const float turn = MeshKit::turns(i, segments), about = MeshKit::turns(k, around);
        const glm::vec3 out(std::cos(turn), 0, std::sin(turn));
        const glm::vec3 normal = out * std::cos(about) + glm::vec3(0, std::sin(about), 0);
        return Corner{centre + out * radius + normal * thick, normal, {}, colour};
    };
    for (int i = 0; i < segments; ++i)
        for (int k = 0; k < around; ++k)
            MeshKit::quad(on, corner(i, k), corner(i + 1, k), corner(i + 1, k + 1), corner(i, k + 1));
}

// Compares the bare name, so an empty type isn't plain here; TowerModel puts in "lightning" before
// it asks.
bool TowerHeads::is_plain(std::string_view type) { return type == "lightning"; }

// The returned reference points into the map and stays good when other types are added, since
// std::map doesn't move its entries.
const std::shared_ptr<Mesh>& TowerHeads::mesh_of(const std::string& type) {
    static std::map<std::string, std::shared_ptr<Mesh>> built;
    // A new type gets an empty slot at once, and the last line fills it through this reference. If
    // drawing throws, the slot stays empty and the next call draws again.
    std::shared_ptr<Mesh>& mesh = built[type];
    if (mesh) return mesh;
    const SpellColours colours = TowerLooks::head_colours(type);
    MeshBuilder on;
    const auto* const own =
        std::find_if(HEADS.begin(), HEADS.end(), [&](const Crown& head) { return head.type == type; });
    if (own != HEADS.end()) {
        own->draw(on, colours);
    } else {
        bubble(on, colours);
        add_emblem(on, type);
    }
    return mesh = MeshKit::finish(on);
}
