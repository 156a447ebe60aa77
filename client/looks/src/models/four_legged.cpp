// The creatures that go on four legs.
#include "creature_models.h"
#include "creature_parts.h"

using namespace CreatureParts;

namespace {

struct Build {
    glm::vec3 body, middle;  // its radii, and where it is
    glm::vec3 skull, head;
    float leg = 0.05f;
    glm::vec2 stand{0.1f, 0.18f};  // how far its feet are from the middle
    float snout = 0.5f;            // of the head's length
    float eye = 0.03f;
    Colour iris = INK;
};

template <class More>
Parts walker(const Build& build, const More& more) {
    Kit shape;
    shape.ball(build.middle, build.body, fur(1), 1, 9, 14);
    shape.marks().ball(build.middle - glm::vec3(0, build.body.y * 0.25f, -build.body.z * 0.1f),
                       build.body * glm::vec3(0.86f, 0.85f, 0.9f), fur(1).mixed(BONE, 0.5f), 0.6f, 8, 12);
    shape.marks(false);
    shape.tube({build.middle + glm::vec3(0, build.body.y * 0.3f, build.body.z * 0.5f),
                build.head - glm::vec3(0, 0, build.skull.z * 0.4f)},
               build.body.x * 0.62f, build.skull.x * 0.7f, fur(0.96f), 1, 10);
    shape.ball(build.head, build.skull, fur(1), 1, 9, 14);
    const glm::vec3 nose =
        build.head + glm::vec3(0, -build.skull.y * 0.28f, build.skull.z * (0.55f + build.snout * 0.5f));
    shape.marks().ball(nose, build.skull * glm::vec3(0.52f, 0.42f, 0.25f + build.snout * 0.5f),
                       fur(1).mixed(BONE, 0.45f), 0.7f, 7, 10);
    shape.marks(false);
    eyes(shape, build.head + build.skull * glm::vec3(0.55f, 0.25f, 0.72f), build.eye, build.iris);
    more(shape, build, nose + glm::vec3(0, build.skull.y * 0.12f, build.skull.z * (0.22f + build.snout * 0.45f)));

    Parts parts{part("Body", shape)};
    const struct {
        const char* name;
        float side, end;
    } legs[] = {{"LegLeft", -1, -1}, {"LegRight", 1, -1}, {"ArmLeft", -1, 1}, {"ArmRight", 1, 1}};
    for (const auto& leg : legs) {
        const float x = leg.side * build.stand.x, z = build.middle.z + leg.end * build.stand.y;
        Kit limb;
        limb.tube({{x, build.middle.y, z}, {x, build.middle.y * 0.5f, z - 0.1f * build.leg}, {x, build.leg * 0.7f, z}},
                  build.leg * 1.25f, build.leg * 0.85f, fur(0.92f), 1, 8);
        limb.marks().ball({x, build.leg * 0.6f, z + build.leg * 0.45f},
                          {build.leg * 1.05f, build.leg * 0.6f, build.leg * 1.4f}, fur(0.8f), 0.9f, 5, 8);
        parts.push_back(part(leg.name, limb));
    }
    return parts;
}

void nose_tip(Kit& on, const glm::vec3& at, float size, const Colour& colour) {
    on.ball(at, glm::vec3(size, size * 0.75f, size * 0.7f), colour, 0, 5, 8);
}

// Close to the ground, with elbows that stand out and a flat skull.
Parts lizard(bool frill, bool burns) {
    constexpr glm::vec3 HEAD{0, 0.2f, 0.34f};
    const Colour belly = fur(1).mixed(BONE, 0.5f);
    Kit shape;
    shape.ball({0, 0.13f, 0}, {0.125f, 0.082f, 0.25f}, fur(1), 1, 8, 14);
    shape.marks().ball({0, 0.105f, 0.01f}, {0.11f, 0.068f, 0.23f}, belly, 0.6f, 7, 12).marks(false);
    shape.tube({{0, 0.15f, 0.16f}, HEAD - glm::vec3(0, 0.01f, 0.06f)}, 0.085f, 0.07f, fur(0.97f), 1, 10);
    shape.ball(HEAD, {0.1f, 0.058f, 0.115f}, fur(1), 1, 8, 14);
    shape.ball(HEAD + glm::vec3(0, -0.008f, 0.1f), {0.072f, 0.04f, 0.1f}, fur(1), 1, 7, 12);
    shape.marks().ball(HEAD + glm::vec3(0, -0.028f, 0.07f), {0.078f, 0.034f, 0.115f}, belly, 0.5f, 6, 12).marks(false);
    for (const float side : {-1.0f, 1.0f}) {  // eyes that stand out above
        shape.ball(HEAD + glm::vec3(side * 0.072f, 0.042f, 0.03f), glm::vec3(0.036f), fur(0.9f), 1, 6, 9);
        shape.ball(HEAD + glm::vec3(side * 0.026f, 0.008f, 0.19f), glm::vec3(0.008f), INK, 0, 4, 6);
    }
    eyes(shape, HEAD + glm::vec3(0.088f, 0.05f, 0.048f), 0.024f, burns ? Colour{0.35f, 0.1f, 0.05f} : INK);
    shape.tube({{0, 0.13f, -0.18f},
                {0.03f, 0.1f, -0.38f},
                {0.13f, 0.055f, -0.56f},
                {0.27f, 0.035f, -0.66f},
                {0.38f, 0.03f, -0.64f}},
               0.085f, 0.012f, fur(0.96f), 1, 9);
    shape.marks();
    for (int i = 0; i < 8; ++i) {
        const float z = 0.17f - 0.066f * static_cast<float>(i), tall = i < 6 ? 0.05f : 0.035f;
        const glm::vec3 root(0, 0.205f - 0.0035f * static_cast<float>(i * i), z);
        shape.add(cone(root, root + glm::vec3(0, tall, -0.028f), 0.02f, burns ? EMBERS : fur(0.55f), burns ? 0 : 1));
    }
    if (frill) {
        Kit ruff;
        ruff.skin({{{0, 0.012f, 0}, {0, 0}, fur(0.8f).mixed(ROSE, 0.5f), 0.5f},
                   {{0, 0, 0}, {0.22f, 0.19f}, ROSE.mixed(EMBERS, 0.4f), 0.25f, 0.07f},
                   {{0, -0.015f, 0}, {0.22f, 0.19f}, fur(0.7f), 1, 0.07f},
                   {{0, -0.01f, 0}, {0, 0}, fur(0.7f), 1}},
                  28);
        shape.add(ruff, placement(HEAD + glm::vec3(0, 0.01f, -0.075f), {1.2f, 0, 0}, glm::vec3(1)));
    }
    Parts parts{part("Body", shape)};
    const struct {
        const char* name;
        float side, z;
    } legs[] = {{"LegLeft", -1, -0.15f}, {"LegRight", 1, -0.15f}, {"ArmLeft", -1, 0.14f}, {"ArmRight", 1, 0.14f}};
    for (const auto& leg : legs) {
        const auto at = [&](float x, float y, float z) { return glm::vec3(leg.side * x, y, leg.z + z); };
        Kit limb;
        limb.tube({at(0.08f, 0.12f, 0), at(0.19f, 0.145f, -0.02f), at(0.215f, 0.1f, -0.01f), at(0.21f, 0.03f, 0.03f)},
                  0.042f, 0.026f, fur(0.94f), 1, 8);
        for (const float toe : {-0.6f, 0.0f, 0.6f})
            limb.tube({at(0.21f, 0.02f, 0.03f), at(0.215f + 0.05f * toe, 0.012f, 0.095f - 0.02f * std::abs(toe))},
                      0.018f, 0.01f, fur(0.82f), 0.9f, 6);
        parts.push_back(part(leg.name, limb));
    }
    return parts;
}

}  // namespace

std::unique_ptr<Node3D> CreatureModels::fire_hound(const Colour& skin) {
    static const Parts parts = [] {
        Kit flames;
        Parts all = walker({.body = {0.16f, 0.155f, 0.3f},
                            .middle = {0, 0.48f, -0.04f},
                            .skull = {0.135f, 0.12f, 0.15f},
                            .head = {0, 0.74f, 0.32f},
                            .leg = 0.046f,
                            .stand = {0.1f, 0.2f},
                            .snout = 0.8f,
                            .eye = 0.028f,
                            .iris = {0.5f, 0.12f, 0.04f}},
                           [&flames](Kit& on, const Build& build, const glm::vec3& nose) {
                               nose_tip(on, nose, 0.03f, INK);
                               for (const float side : {-1.0f, 1.0f}) {
                                   const glm::vec3 ear = build.head + glm::vec3(side * 0.09f, 0.08f, -0.03f);
                                   on.add(cone(ear, ear + glm::vec3(side * 0.05f, 0.14f, -0.04f), 0.05f, fur(0.7f), 1));
                               }
                               on.tube({{0, 0.52f, -0.3f}, {0, 0.58f, -0.42f}, {0, 0.7f, -0.5f}}, 0.04f, 0.03f,
                                       fur(0.9f), 1, 7);
                               flames.add(cone({0, 0.68f, -0.49f}, {0, 0.86f, -0.52f}, 0.06f, fur(1), 1));
                               for (int i = 0; i < 9; ++i) {  // a mane, in which every other flame is hotter
                                   const float along = static_cast<float>(i) / 8;
                                   const glm::vec3 root = glm::mix(build.head + glm::vec3(0, 0.08f, -0.06f),
                                                                   build.middle + glm::vec3(0, 0.13f, -0.24f), along);
                                   flames.marks(i % 2 == 0);
                                   for (const float side : {-0.5f, 0.5f})
                                       flames.add(cone(root + glm::vec3(side * 0.07f, 0, 0),
                                                       root + glm::vec3(side * 0.14f, 0.13f - 0.05f * along, -0.07f),
                                                       0.04f, fur(1), 1));
                               }
                           });
        all.push_back(part(FIRE, flames));
        return all;
    }();
    auto hound = assemble(parts, skin);
    auto& fire = *hound->child<Visual>(FIRE);
    fire.tint = EMBERS;
    fire.custom = {1, 0.82f, 0.34f, 1};
    return hound;
}

std::unique_ptr<Node3D> CreatureModels::fire_lizard(const Colour& skin) {
    static const Parts parts = lizard(false, true);
    return assemble(parts, skin);
}
std::unique_ptr<Node3D> CreatureModels::sand_lizard(const Colour& skin) {
    static const Parts parts = lizard(false, false);
    return assemble(parts, skin);
}
std::unique_ptr<Node3D> CreatureModels::frill_lizard(const Colour& skin) {
    static const Parts parts = lizard(true, false);
    return assemble(parts, skin);
}

std::unique_ptr<Node3D> CreatureModels::dragon(const Colour& skin) {
    static const Parts parts = [] {
        Parts all = walker(
            {.body = {0.46f, 0.44f, 0.78f},
             .middle = {0, 1.05f, -0.15f},
             .skull = {0.27f, 0.23f, 0.3f},
             .head = {0, 2.2f, 0.95f},
             .leg = 0.17f,
             .stand = {0.32f, 0.45f},
             .snout = 0.95f,
             .eye = 0.062f,
             .iris = {0.75f, 0.5f, 0.08f}},
            [](Kit& on, const Build& build, const glm::vec3& nose) {
                on.tube({{0, 1.3f, 0.35f}, {0, 1.68f, 0.62f}, {0, 2.05f, 0.78f}}, 0.3f, 0.19f, fur(1), 1, 12);
                for (const float side : {-1.0f, 1.0f}) {
                    on.tube({build.head + glm::vec3(side * 0.13f, 0.16f, -0.1f),
                             build.head + glm::vec3(side * 0.2f, 0.36f, -0.3f),
                             build.head + glm::vec3(side * 0.16f, 0.46f, -0.52f)},
                            0.06f, 0.014f, BONE, 0, 7);
                    on.ball(nose + glm::vec3(side * 0.06f, 0.02f, -0.03f), glm::vec3(0.024f), INK, 0, 4, 6);
                    on.ball(build.head + glm::vec3(side * 0.15f, 0.13f, 0.18f), {0.09f, 0.03f, 0.08f}, fur(0.75f), 1, 4,
                            7);
                }
                on.tube({{0, 1.05f, -0.8f}, {0.08f, 0.72f, -1.3f}, {0.3f, 0.42f, -1.72f}, {0.62f, 0.36f, -2}}, 0.3f,
                        0.05f, fur(0.96f), 1, 10);
                for (int i = 0; i < 12; ++i) {  // a crest from the neck to the tail
                    const float along = static_cast<float>(i) / 11;
                    const glm::vec3 neck =
                        glm::mix(glm::vec3(0, 2.26f, 0.68f), glm::vec3(0, 1.62f, 0.2f), along * 2.2f);
                    const glm::vec3 back =
                        glm::mix(glm::vec3(0, 1.52f, 0.1f), glm::vec3(0.06f, 0.98f, -1.25f), (along - 0.45f) / 0.55f);
                    const glm::vec3 root = along < 0.45f ? neck : back;
                    on.add(cone(root, root + glm::vec3(0, 0.2f, -0.14f), 0.075f, BONE.mixed(EMBERS, 0.35f), 0.2f));
                }
            });
        add_wings(all, leather_wing(1.6f, 1.05f), {0.12f, 1.45f, 0.1f});
        return all;
    }();
    auto root = assemble(parts, skin);
    root->make<Node3D>("Snout").set_position({0, 2.12f, 1.45f});
    return root;
}
