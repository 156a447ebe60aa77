// What the player sees: who has the camera, and how it follows.
#include <gtest/gtest.h>

#include <glm/glm.hpp>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "scene/scene.h"
#include "ui/screen.h"

namespace {

// A player whose area is in a scene and whose controls hear a screen, so that tests can turn the
// wheel and look at the camera. The screen is built from the scene and has to be declared after
// it.
struct Seeing : testing::Test {
    void SetUp() override {
        visitor.come();
        visitor.client().scene->show_in(scene.root());
        visitor.client().controls->listen_to(screen);
        scene.draws = false;
        // One frame goes by first, so that body and camera have their places before a test reads
        // them.
        frame(TestRealm::FRAME_MS);
    }
    Controls& controls() { return *visitor.client().controls; }
    Camera& camera() { return visitor.client().scene->camera(); }
    void frame(int ms) {
        visitor.realm.frame(ms);
        scene.frame(ms / 1000.0);
    }
    // Splits one turn into equal events whose sum is the same, whatever the number of parts.
    void turn_wheel(float notches, int parts) {
        for (int i = 0; i < parts; ++i)
            screen.put_in({.type = InputEvent::Type::WHEEL, .at = {600, 300}, .by = {0, notches / parts}});
    }

    Scene scene;
    Screen screen{scene};
    Visitor visitor;
};

TEST_F(Seeing, ZoomsByTheSizeOfAWheelsTurn) {
    // 25 events of -0.04 notches make one notch and a zoom of 1.1. Two notches back in a single
    // event then divide by 1.1 twice, which gives 1 / 1.1.
    turn_wheel(-1, 25);  // as trackpads tell it
    EXPECT_NEAR(controls().view.zoom(), 1.1, 1e-4);
    turn_wheel(2, 1);
    EXPECT_NEAR(controls().view.zoom(), 1 / 1.1, 1e-4);
}

TEST_F(Seeing, KeepsTheBodyStillOnTheScreenWhateverAFrameTakes) {
    const PersonNode& body = *visitor.client().body->node();
    const glm::vec2 middle = camera().to_screen(body.position());
    visitor.client().body->record.grid_position = {8, 9};
    float most = 0;
    for (int i = 0; i < 60; ++i) {
        // Uneven on purpose: 20 frames of 21 ms and 40 of 12 ms, or 900 ms in all. A camera that
        // lagged by the frame's length would let the body jitter.
        frame(i % 3 == 0 ? 21 : 12);
        most = std::max(most, glm::distance(camera().to_screen(body.position()), middle));
    }
    // Makes sure that the body did walk, or a still picture would prove nothing.
    EXPECT_GT(body.position().z, 4);
    EXPECT_LT(most, 0.02f);
}

TEST_F(Seeing, LendsTheCameraAndGetsItBack) {
    const glm::vec3 behind = camera().position(), focus = visitor.client().body->node()->position();
    const CameraPose from_north{.focus = focus, .place = focus + glm::vec3(0, 9, -7), .fov = 0.7f};
    Viewpoint& viewpoint = controls().viewpoint;
    // Held in an optional so that the test can end this lifetime by itself, further down.
    std::optional<Lifetime> pot(std::in_place);
    viewpoint.take(Viewpoint::CAULDRON, *pot, [&] { return from_north; }, 0.7);
    for (int i = 0; i < 200; ++i) {
        frame(20);
        const glm::vec3 way = camera().position() - focus;
        // Both ends of the flight are about 7 from the player on the ground, on opposite sides. A
        // straight line between them would pass through 0, so the camera has to go around.
        ASSERT_GT(glm::length(glm::vec2(way.x, way.z)), 6.9f) << "it flies over the player's head";
    }
    EXPECT_LT(glm::distance(camera().position(), from_north.place), 0.01f);
    EXPECT_FLOAT_EQ(camera().fov, 0.7f);
    // The wheel does nothing while somebody else has the camera.
    turn_wheel(1, 1);
    EXPECT_EQ(controls().view.zoom(), 1);

    // Who comes later in the order covers it, at once when it wants to.
    const CameraPose above{.focus = focus, .place = focus + glm::vec3(0, 30, 8), .haste = CameraPose::AT_ONCE};
    const Lifetime opening;
    viewpoint.take(Viewpoint::OPENING, opening, [&] { return above; });
    frame(20);
    EXPECT_LT(glm::distance(camera().position(), above.place), 1e-4f);

    // The camera is freed in two ways here: by giving it back, and by the end of the holder's
    // lifetime. With both gone it flies back to the player's view.
    viewpoint.give_back(Viewpoint::OPENING);
    pot.reset();  // whoever is gone holds nothing
    for (int i = 0; i < 200; ++i) frame(20);
    EXPECT_TRUE(viewpoint.is_players());
    EXPECT_LT(glm::distance(camera().position(), behind), 0.01f);
    EXPECT_FLOAT_EQ(camera().fov, glm::radians(WorldLook::FOV_DEG));
}

}  // namespace
