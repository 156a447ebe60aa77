// Places: turns, frames of reference, boxes, and what a camera makes of them.
#include <gtest/gtest.h>

#include "scene/rays.h"
#include "scene/scene.h"
#include "scene/shapes.h"

namespace {

// Compares by the distance between the points, not axis by axis, and prints both when they are too
// far apart.
void expect_near(const glm::vec3& a, const glm::vec3& b, float within = 1e-4f) {
    EXPECT_LT(glm::length(a - b), within)
        << a.x << ' ' << a.y << ' ' << a.z << " against " << b.x << ' ' << b.y << ' ' << b.z;
}

constexpr float QUARTER_TURN = 1.57079633f;

}  // namespace

TEST(Space, TurnsAndPartsAgain) {
    Node3D model;
    // At yaw 0 a model faces along +z, so facing +x takes a turn about y.
    model.set_yaw(yaw_toward(1, 0));
    expect_near(model.to_world({0, 0, 1}), {1, 0, 0});  // faces east
    // Two of the turns tip by exactly a quarter about x, where different angles can give the same
    // turn. So the rebuilt matrices are compared, column by column, and not the angles.
    for (const glm::vec3 turn :
         {glm::vec3(0.3f, -2, 1), glm::vec3(QUARTER_TURN, 0.5f, 0), glm::vec3(-QUARTER_TURN, 1, 0)}) {
        const glm::mat4 placed = placement({1, 2, 3}, turn, {2, 0.5f, 3});
        const Placement parts = Placement::of(placed);
        const glm::mat4 again = placement(parts.position, parts.turn, parts.scale);
        for (int i = 0; i < 4; ++i) expect_near(glm::vec3(placed[i]), glm::vec3(again[i]), 2e-3f);
    }
}

TEST(Space, CarriesWhatStandsBelow) {
    Scene scene;
    Node3D& boat = scene.root().make<Node3D>("boat");
    boat.set_position({10, 0, 0});
    boat.set_turn({0, QUARTER_TURN, 0});
    // The deck has no place of its own, yet the boat's must reach the sailor through it.
    Node3D& sailor = boat.make<Node>("deck").make<Node3D>("sailor");
    sailor.set_position({0, 1, 2});
    // The boat's quarter turn carries the sailor's z of 2 over to x: 10 + 2 = 12.
    expect_near(sailor.world_position(), {12, 1, 0});
    boat.set_position({20, 0, 0});
    // Asked once before the move and once after it, so a place worked out earlier must not be
    // kept.
    expect_near(sailor.world_position(), {22, 1, 0});

    // Moving under another parent keeps the place in the world and works out a new local one.
    // Under the root the two are the same, and the boat's turn becomes the sailor's own.
    sailor.move_under(scene.root());
    expect_near(sailor.position(), {22, 1, 0});
    EXPECT_NEAR(sailor.turn().y, QUARTER_TURN, 1e-4f);
    boat.set_scale({2, 1, 1});
    sailor.move_under(boat);
    expect_near(sailor.world_position(), {22, 1, 0});

    // Another view is another world.
    Node3D& inside = boat.make<View>().make<Node3D>();
    // Places are counted from the nearest view, so the boat's 20 does not reach inside.
    expect_near(inside.world_position(), {0, 0, 0});
}

TEST(Space, MeasuresWhatIsDrawn) {
    Node3D tower;
    MeshNode& body = tower.make<MeshNode>(Shapes::box({1, 2, 1}));
    body.set_position({0, 1, 0});
    MeshNode& roof = body.make<MeshNode>(Shapes::pyramid({2, 1, 2}));
    roof.set_position({0, 1.5f, 0});
    tower.set_position({5, 5, 5});
    // Bounds are in the tower's own space, without its position of 5. The roof's middle is at 1 +
    // 1.5 = 2.5 and its top at 3, which is 8 in the world.
    expect_near(tower.bounds().low, {-1, 0, -1});
    expect_near(tower.bounds().high, {1, 3, 1});
    EXPECT_EQ(roof.world_bounds().high.y, 8);
    roof.set_mesh(Shapes::box({1, 1, 1}));
    EXPECT_EQ(roof.world_bounds().high.y, 8);
    // Twice as high about the same middle: 5 + 2.5 + 1 = 8.5. The bounds must follow the new mesh.
    roof.set_mesh(Shapes::box({1, 2, 1}));
    EXPECT_EQ(roof.world_bounds().high.y, 8.5f);
    // Bounds set by hand take the place of the mesh's: 2.5 + 2 = 4.5.
    roof.set_bounds(Box::around({0, 0, 0}, {4, 4, 4}));
    expect_near(tower.bounds().high, {2, 4.5f, 2});
}

TEST(Camera, MeetsTheScreen) {
    Scene scene;
    scene.root().set_screen_size({844, 390});
    EXPECT_EQ(scene.root().camera(), nullptr);
    Camera& camera = scene.root().make<Camera>();
    // The first camera in a view becomes the current one unasked.
    EXPECT_TRUE(camera.current());
    camera.fov = 0.6981317f;
    camera.near_plane = 0.3f;
    camera.set_position({0, 5, 8});
    camera.look_at({0, 0, 0});
    const auto at = [&](const glm::vec3& point) { return camera.to_screen(point); };
    EXPECT_NEAR(at({0, 0, 0}).x, 422, 0.1);
    EXPECT_NEAR(at({0, 0, 0}).y, 195, 0.1);
    EXPECT_GT(at({1, 0, 0}).x, 422);  // east is right
    EXPECT_LT(at({0, 1, 0}).y, 195);  // up is up
    EXPECT_TRUE(camera.sees({1, 0, 0}));
    EXPECT_FALSE(camera.sees({30, 0, 0}));
    // Farther back than the camera, on the line from its target through it and beyond.
    EXPECT_TRUE(camera.behind({0, 8, 12}));

    // The lens moved aside: what it looks at is drawn three quarters across, and 60 % down.
    camera.off_centre = {-0.5f, 0.2f};
    // Half of the half width to the right, 422 + 211 = 633, and a fifth of the half height down,
    // 195 + 39 = 234.
    EXPECT_NEAR(at({0, 0, 0}).x, 633, 0.1);
    EXPECT_NEAR(at({0, 0, 0}).y, 234, 0.1);

    for (const auto lens : {Camera::Lens::PERSPECTIVE, Camera::Lens::ORTHOGRAPHIC}) {
        camera.lens = lens;
        glm::vec3 ground;
        // There and back: a point on the ground goes to the screen, and the ray from there must
        // meet the ground at the same point. The lens is still moved aside, so both ways have to
        // allow for it.
        ASSERT_TRUE(camera.ray(at({2, 0, 1})).meets_height(0, ground));
        expect_near(ground, {2, 0, 1}, 0.01f);
    }
    camera.free_now();
    EXPECT_EQ(scene.root().camera(), nullptr);
}

TEST(Ray, MeetsBoxesAndSurfaces) {
    const auto cube = Shapes::box({2, 2, 2});
    // Distances count in lengths of the ray's direction, which need not be 1: from z = 5 to the
    // face at 1 is 4, or 0.5 with a direction of 8. From within, the box is met at 0, but the
    // surface only at the far wall.
    const struct {
        Ray ray;
        std::optional<float> box, surface;
    } cases[] = {
        {{{0, 0, 5}, {0, 0, -1}}, 4, 4},       {{{0, 0, 5}, {0, 0, -8}}, 0.5f, 0.5f},
        {{{0.1f, 0.3f, 0}, {0, 0, -1}}, 0, 1},  // from within
        {{{0, 0, 5}, {0, 0, 1}}, {}, {}},      {{{0, 1.1f, 5}, {0, 0, -1}}, {}, {}},
        {{{4, 0, 3}, {-1, 0, -1}}, 3, 3},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(meets(c.ray, cube->bounds()), c.box) << c.ray.from.z;
        EXPECT_EQ(meets(c.ray, cube->surfaces().front()), c.surface) << c.ray.from.z;
    }
}
