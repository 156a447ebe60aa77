// Meshes: building, smoothing, merging, shapes and files.
#include <gmock/gmock.h>

#include "core/log.h"
#include "scene/mesh_builder.h"
#include "scene/shapes.h"

using testing::ElementsAre;
using testing::SizeIs;

TEST(MeshBuilder, SmoothsOverEqualPositionsAndMerges) {
    // A roof of two slopes: the corners of its ridge are given twice.
    MeshBuilder roof;
    roof.set_colour({1, 0, 0, 1});
    roof.add_triangle({-1, 0, 0}, {0, 1, 0}, {0, 1, 2});
    roof.add_triangle({1, 0, 0}, {0, 1, 2}, {0, 1, 0});
    Surface surface = roof.take_smooth();
    EXPECT_EQ(roof.corner_count(), 0u);
    ASSERT_THAT(surface.normals, SizeIs(6));
    // The ridge corner (0, 1, 0) is corner 1 of one slope and corner 5 of the other. The slopes
    // lean opposite ways, so their shared normal is vertical; the sign is left open.
    EXPECT_EQ(surface.normals[1], surface.normals[5]);
    EXPECT_NEAR(std::abs(surface.normals[1].y), 1, 1e-5f);

    merge_corners(surface);
    EXPECT_THAT(surface.positions, SizeIs(4));
    // Six corners become four, numbered as they first appear, and the second slope reuses 2 and 1
    // for the ridge. Flat normals need separate corners again, which undoes the merging.
    EXPECT_THAT(surface.indices, ElementsAre(0, 1, 2, 3, 2, 1));
    flat_normals(surface);
    EXPECT_THAT(surface.positions, SizeIs(6));
    EXPECT_NE(surface.normals[1], surface.normals[5]);
}

TEST(Shapes, HaveTheirSizesAndCounts) {
    const struct {
        std::shared_ptr<Mesh> mesh;
        glm::vec3 size;
        std::size_t triangles;
    } cases[] = {
        {Shapes::box({1, 2, 3}), {1, 2, 3}, 12},
        {Shapes::sphere(0.5f, 1, 4, 1), {1, 1, 1}, 8},  // a diamond
        {Shapes::sphere(1, 2, 12, 7), {2, 2, 2}, 168},
        {Shapes::cylinder(1, 1, 0.3f, 28), {2, 0.3f, 2}, 112},
        {Shapes::tube(1, 1, 0.3f, 28), {2, 0.3f, 2}, 56},
        {Shapes::cylinder(0, 1, 2, 8), {2, 2, 2}, 16},
        {Shapes::torus(0.86f, 1, 40, 6), {2, 0.1212f, 2}, 480},
        {Shapes::quad({2, 1}), {2, 1, 0}, 2},
        {Shapes::plane({2, 1}, 4, 2), {2, 0, 1}, 16},
        {Shapes::pyramid({1, 2, 1}), {1, 2, 1}, 6},
    };
    for (const auto& c : cases) {
        // The torus is 0.1212 high and not 0.14, because its tube of radius 0.07 has six sides:
        // 0.14 * sin 60°. A cylinder of 28 sides has 56 triangles around it and 28 on each lid.
        EXPECT_LT(glm::length(c.mesh->bounds().size() - c.size), 2e-3f) << c.triangles;
        EXPECT_EQ(c.mesh->surfaces()[0].indices.size() / 3, c.triangles);
        EXPECT_EQ(c.mesh->bounds().centre(), glm::vec3(0));
    }
}

TEST(MeshFile, ComesBackWholeOrNotAtAll) {
    Mesh mesh(Shapes::box({1, 1, 1})->surfaces()[0]);
    Surface bare;  // positions and indices alone
    bare.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    bare.indices = {0, 1, 2};
    // Added last, so its three indices are the final 12 bytes of the file, and the byte before
    // them is the last one of their length. The changes below reckon from the end and depend on
    // that.
    mesh.add(bare);
    mesh.name = "floor";
    mesh.marks.set("digest", "abc");
    const std::string file = write_mesh(mesh);

    const auto back = read_mesh(file);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->marks["digest"].as_text(), "abc");
    EXPECT_EQ(back->surfaces()[0].uvs, mesh.surfaces()[0].uvs);
    EXPECT_EQ(back->surfaces()[1].positions, bare.positions);
    EXPECT_EQ(back->bounds(), mesh.bounds());

    for (std::size_t length = 0; length < file.size(); ++length) EXPECT_FALSE(read_mesh(file.substr(0, length)));
    std::string past_the_end = file;
    past_the_end[file.size() - 12] = 3;  // an index: there are only three corners
    EXPECT_FALSE(read_mesh(past_the_end));
    std::string huge = file;
    huge[file.size() - 13] = '\x7f';  // a length
    EXPECT_FALSE(read_mesh(huge));
}

TEST(Mesh, RefusesArraysThatDoNotFit) {
    Log::Catch quiet([](Log::Level, std::string_view) {});
    Mesh mesh;
    Surface surface;
    surface.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    surface.normals = {{0, 1, 0}};
    mesh.add(surface);
    // With the normals gone only the second fault is left: index 3, where three corners allow 0 to
    // 2.
    surface.normals.clear();
    surface.indices = {0, 1, 3};
    mesh.add(surface);
    EXPECT_TRUE(mesh.surfaces().empty());
    EXPECT_TRUE(mesh.bounds().empty());
}
