// Tweens and timers.
#include <gtest/gtest.h>

#include "scene/material.h"
#include "scene/scene.h"

namespace {

struct World {
    Scene scene;
    Node3D& node = scene.root().make<Node3D>("node");
    float x() const { return node.position().x; }
};

}  // namespace

TEST(Tween, RunsTracksSideBySideAndOneAfterTheOther) {
    World world;
    int ended = 0;
    world.node.tween()
        ->to(Drive::position(world.node, Drive::Axis::X), 10, 1)
        .to(Drive::position(world.node, Drive::Axis::Y), 4, 0.5, Curve::QUAD_OUT, 0.5)
        .then()
        .to(Drive::position(world.node), {0, 0, 0}, 1)
        .at_end([&] { ++ended; });
    EXPECT_EQ(world.x(), 0);
    world.scene.frame(0.5);
    EXPECT_FLOAT_EQ(world.x(), 5);
    EXPECT_FLOAT_EQ(world.node.position().y, 0);
    world.scene.frame(0.25);
    EXPECT_FLOAT_EQ(world.node.position().y, 3);
    world.scene.frame(0.5);  // a quarter of a second is left for the next step
    EXPECT_FLOAT_EQ(world.x(), 7.5);
    EXPECT_EQ(ended, 0);
    world.scene.frame(1);
    EXPECT_FLOAT_EQ(world.x(), 0);
    EXPECT_EQ(ended, 1);
}

TEST(Tween, MovesNothingBeforeTheNextFrame) {
    World world;
    world.scene.sockets_due.once([&] { world.node.tween()->to(Drive::position(world.node, Drive::Axis::X), 1, 1); });
    world.scene.frame(0.5);
    EXPECT_EQ(world.x(), 0);
    world.node.set_position({-1, 0, 0});  // read when the track starts
    world.scene.frame(0.5);
    EXPECT_FLOAT_EQ(world.x(), 0);
}

TEST(Tween, StopsWhereItIs) {
    World world;
    bool ended = false;
    const auto first = world.node.tween("slide");
    first->to(Drive::position(world.node, Drive::Axis::X), 10, 1).at_end([&] { ended = true; });
    world.scene.frame(0.3);
    world.node.tween("slide")->to(Drive::position(world.node, Drive::Axis::X), 4, 1);  // takes its place
    world.scene.frame(0.5);
    EXPECT_FLOAT_EQ(world.x(), 3.5);
    EXPECT_FALSE(first->running());
    world.scene.frame(2);
    EXPECT_FALSE(ended);
    EXPECT_FLOAT_EQ(world.x(), 4);
}

TEST(Tween, LoopsWithoutDrift) {
    World world;
    float phase = -1;
    const auto beat = world.node.tween();
    beat->run([&](float share) { phase = share; }, 1.2).loop();
    for (int i = 0; i < 100; ++i) world.scene.frame(0.13);
    EXPECT_NEAR(phase, 10.8333f - 10, 1e-4f);
    beat->pause();
    world.scene.frame(0.1);
    EXPECT_NEAR(phase, 0.8333f, 1e-4f);
    beat->step(0.12);  // by hand
    EXPECT_NEAR(phase, 0.9333f, 1e-4f);
}

TEST(Tween, WaitsAndEndsWithItsNode) {
    World world;
    const auto glow = PlainMaterial::unlit({1, 1, 1, 1}, Blending::ALPHA);
    auto mesh = std::make_unique<Node3D>("mesh");
    world.node.tween()->to(Drive::alpha(glow), 0, 1).to(Drive::position(*mesh), {9, 9, 9}, 1);
    mesh.reset();  // the material goes on without it
    world.scene.frame(0.25);
    EXPECT_FLOAT_EQ(glow->colour.a, 0.75);

    std::unique_ptr<Node3D> held = take_out(world.node);
    world.scene.frame(0.25);
    EXPECT_FLOAT_EQ(glow->colour.a, 0.75);
    Node3D& back = world.scene.root().add(std::move(held));
    world.scene.frame(0.25);
    EXPECT_FLOAT_EQ(glow->colour.a, 0.5);
    back.free_later();
    world.scene.frame(0.25);
    world.scene.frame(0.25);
    EXPECT_FLOAT_EQ(glow->colour.a, 0.5);
}

TEST(Timer, RingsOnceAgainAndNever) {
    World world;
    int rung = 0, beats = 0;
    const auto timer = world.node.after(0.5, [&] { ++rung; });
    const auto beat = world.node.every(0.25, [&] { ++beats; });
    world.scene.frame(0.4);
    timer->start(0.5);  // anew
    world.scene.frame(0.4);
    EXPECT_EQ(rung, 0);
    EXPECT_NEAR(timer->left(), 0.1, 1e-9);
    world.scene.frame(0.2);
    EXPECT_EQ(rung, 1);
    world.scene.frame(2);
    EXPECT_EQ(rung, 1);
    beat->stop();
    const int before = beats;
    EXPECT_GE(before, 3);
    world.scene.frame(2);
    EXPECT_EQ(beats, before);
    timer->start(0.1);  // also after it rang
    world.scene.frame(0.2);
    EXPECT_EQ(rung, 2);
}

TEST(Curves, RunFromStartToEnd) {
    for (int i = 0; i <= static_cast<int>(Curve::EXPO_OUT); ++i) {
        const Curve curve = static_cast<Curve>(i);
        EXPECT_EQ(eased(curve, 0), 0);
        EXPECT_EQ(eased(curve, 1), 1);
        EXPECT_NEAR(eased(curve, 0.001f), 0, 0.01f);
        EXPECT_NEAR(eased(curve, 0.999f), 1, 0.01f);
    }
    EXPECT_FLOAT_EQ(eased(Curve::QUAD_OUT, 0.5f), 0.75f);
    EXPECT_GT(eased(Curve::BACK_OUT, 0.6f), 1.0f);
}
