// Plain pieces: each corner stands where it is told, and each front looks outward.
#include "client/models/mesh_kit.h"

#include <gtest/gtest.h>

namespace {

using MeshKit::Corner;

constexpr Colour GREY{0.5f, 0.5f, 0.5f}, RED{1, 0, 0};

std::size_t triangles(const Surface& surface) { return surface.positions.size() / 3; }

// Corners run clockwise as seen from where the normals point.
bool faces_its_normals(const Surface& surface) {
    for (std::size_t i = 0; i < surface.positions.size(); i += 3) {
        const glm::vec3* at = &surface.positions[i];
        const glm::vec3 normal = surface.normals[i] + surface.normals[i + 1] + surface.normals[i + 2];
        if (glm::dot(glm::cross(at[1] - at[0], at[2] - at[0]), normal) > 1e-6f) return false;
    }
    return true;
}

TEST(MeshKit, MakesEachPieceOfSoManyTriangles) {
    const struct {
        const char* name;
        std::size_t triangles;
        void (*add)(MeshBuilder& on);
    } cases[] = {
        {"a box", 12, [](MeshBuilder& on) { MeshKit::box(on, {1, 2, 3}, {1, 2, 1}, GREY, 0.7f); }},
        {"a post", 24, [](MeshBuilder& on) { MeshKit::cyl(on, {0, 0, 0}, {0, 1, 0}, 0.5f, 0.4f, 6, GREY); }},
        {"a pipe", 12, [](MeshBuilder& on) { MeshKit::open_cyl(on, {0, 0, 0}, {1, 0, 0}, 0.5f, 0.5f, 6, GREY); }},
        {"a cone", 24, [](MeshBuilder& on) { MeshKit::cyl(on, {0, 0, 0}, {0, 1, 0}, 0.5f, 0, 6, GREY, RED); }},
        {"a bent wire", 24,
         [](MeshBuilder& on) { MeshKit::tube(on, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, 0.1f, 6, GREY); }},
        {"no wire", 0, [](MeshBuilder& on) { MeshKit::tube(on, {{0, 0, 0}}, 0.1f, 6, GREY); }},
        {"a ball", 168, [](MeshBuilder& on) { MeshKit::sphere(on, {0, 1, 0}, 1, 8, 12, GREY); }},
        {"a pyramid", 6, [](MeshBuilder& on) { MeshKit::pyramid(on, {0, 0, 0}, {1, 1, 1}, GREY); }},
    };
    for (const auto& c : cases) {
        MeshBuilder on;
        c.add(on);
        const Surface piece = on.take();
        EXPECT_EQ(triangles(piece), c.triangles) << c.name;
        EXPECT_TRUE(faces_its_normals(piece)) << c.name;
    }
}

TEST(MeshKit, FacesItsNormalsWhateverTheOrder) {
    const glm::vec3 up(0, 1, 0);
    const Corner a{{0, 0, 0}, up}, b{{1, 0, 0}, up}, c{{0, 0, 1}, up};
    MeshBuilder one, other;
    MeshKit::tri(one, a, b, c);
    MeshKit::tri(other, a, c, b);
    EXPECT_EQ(one.take().positions, other.take().positions);
}

TEST(MeshKit, ShadesBoxesBySide) {
    MeshBuilder on;
    MeshKit::box(on, {0, 0, 0}, {1, 1, 1}, {0.5f, 0.5f, 0.5f}, PI / 2);
    const Surface box = on.take();
    EXPECT_NEAR(glm::distance(box.normals.front(), {1, 0, 0}), 0, 1e-5);
    for (std::size_t i = 0; i < box.positions.size(); ++i) {
        const float light = box.normals[i].y > 0.5f ? 0.53f : box.normals[i].y < -0.5f ? 0.35f : 0.5f;
        EXPECT_NEAR(box.colours[i].r, light, 1e-5);
    }
}

}  // namespace
