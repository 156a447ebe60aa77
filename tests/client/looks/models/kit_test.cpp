// What models can do without: what a crown of leaves hides, and most corners from afar.
#include "client/models/kit.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr Colour GREEN{0.3f, 0.6f, 0.3f};

std::size_t faces(const Surface& surface) { return surface.corner_count() / 3; }

TEST(Kit, LeavesOutWhatACrownHides) {
    const auto crown_and = [](const glm::vec3& twig) {
        // Two cells long, and turned by a quarter: it lies along x.
        return Kit()
            .at({0, 2, 0}, PI / 2)
            .leaves({}, {0.5f, 0.5f, 2}, GREEN, 1)
            .at({})
            .ball(twig, glm::vec3(0.1f), GREEN);
    };
    const std::size_t crown = faces(Kit().leaves({}, {0.5f, 0.5f, 2}, GREEN, 1).take());
    for (const glm::vec3& within : {glm::vec3(0, 2, 0), {1.3f, 2, 0}, {-1.3f, 2, 0}})
        EXPECT_EQ(faces(crown_and(within).leave_out_hidden().take()), crown) << within.x;
    for (const glm::vec3& beyond : {glm::vec3(0, 2, 1.3f), {0, 2.5f, 0}, {0, 1, 0}}) {
        const std::size_t all = faces(crown_and(beyond).surface());
        EXPECT_EQ(faces(crown_and(beyond).leave_out_hidden().take()), all) << beyond.y << ' ' << beyond.z;
    }
}

// How much neighbouring leaves differ.
float liveliness(const Surface& crown) {
    float sum = 0;
    for (std::size_t i = 0; i < crown.indices.size(); i += 3)
        sum += std::abs(crown.colours[crown.indices[i]].g - crown.colours[crown.indices[i + 1]].g);
    return sum / static_cast<float>(faces(crown));
}

TEST(Kit, KeepsItsLookWhenCornersAreJoined) {
    const Kit tree =
        Kit().post({0, 0, 0}, {0, 2, 0}, 0.1f, 0.1f, GREEN).leaves({0, 2.5f, 0}, glm::vec3(0.8f), GREEN, 3);
    const Surface &near = tree.surface(), far = tree.joined(0.2f);
    EXPECT_LT(faces(far), faces(near) / 2);
    EXPECT_GE(faces(far), faces(Kit().post({0, 0, 0}, {0, 2, 0}, 0.1f, 0.1f, GREEN).take()));
    EXPECT_TRUE(far.sound());
    EXPECT_LT(glm::distance(far.bounds().low, near.bounds().low), 0.1f);
    EXPECT_LT(glm::distance(far.bounds().high, near.bounds().high), 0.15f);

    const Kit crown = Kit().leaves({}, glm::vec3(0.8f), GREEN, 3);
    EXPECT_GT(liveliness(crown.joined(0.3f)), 0.8f * liveliness(crown.surface())) << "it has become a smooth ball";
}

TEST(Kit, KeepsWhatIsThinWhenCornersAreJoined) {
    const Kit lamp = Kit().turned({{0.2f, 0}, {0.2f, 0.05f}, {0.03f, 0.1f}, {0.03f, 1.5f}, {0, 1.5f}}, GREEN);
    const Surface far = lamp.joined(0.2f);
    EXPECT_LT(faces(far), faces(lamp.surface()) / 2);
    int along_its_post = 0;
    for (std::size_t i = 0; i < far.indices.size(); i += 3) {
        const auto [low, high] = std::minmax({far.positions[far.indices[i]].y, far.positions[far.indices[i + 1]].y,
                                              far.positions[far.indices[i + 2]].y});
        along_its_post += high - low > 1;
    }
    EXPECT_GE(along_its_post, 3);

    const Kit pea = Kit().ball({}, glm::vec3(0.05f), GREEN);
    EXPECT_LT(faces(pea.joined(0.2f)), faces(pea.surface()) / 2);
}

TEST(Kit, HewsClosedStones) {
    for (int seed = 0; seed < 20; ++seed) {
        const Surface stone = Kit().stone({0, 1, 0}, {0.5f, 0.6f, 0.4f}, GREEN, GREEN, seed).take();
        float volume = 0;
        glm::vec3 open(0);  // what the faces' normals leave over, by their areas
        for (std::size_t i = 0; i < stone.indices.size(); i += 3) {
            const auto at = [&](std::size_t corner) { return stone.positions[stone.indices[i + corner]]; };
            const glm::vec3 area = glm::cross(at(2) - at(0), at(1) - at(0)) / 2.0f;  // fronts run clockwise
            open += area;
            volume += glm::dot(at(0) - glm::vec3(0, 1, 0), area) / 3;
        }
        EXPECT_LT(glm::length(open), 1e-3f) << seed;
        EXPECT_GT(volume, 0.15f) << seed;
        EXPECT_LT(faces(stone), 120u) << seed;
    }
}

}  // namespace
