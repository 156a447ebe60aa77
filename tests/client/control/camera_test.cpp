/*
 * Checks the camera's geometry as plain numbers, without a picture. ChaseCamera turns zoom, yaw
 * and tilt into an offset from the player, Overlook raises that eye where the ground would hide
 * the player, and CameraFollow reads stick and drag relative to the yaw. Angles are written here
 * in degrees and handed over in radians.
 */
#include <gtest/gtest.h>

#include <glm/glm.hpp>
#include <numbers>

#include "client/control/camera_follow.h"
#include "client/control/chase_camera.h"
#include "client/control/overlook.h"
#include "client/ground/ground_heights.h"
#include "client/world_look.h"

namespace {

constexpr double rad(double degrees) { return degrees * std::numbers::pi / 180; }

TEST(ChaseCamera, ComesDownAsItComesCloser) {
    // At zoom 1 the eye is 9 up and 7 back, and further out both grow with the zoom. Closer in,
    // the pitch falls evenly to 28 degrees at zoom 0.28: 0.64 lies halfway, so it has 28 + 24.125
    // / 2 = 40.063. At 0.16 the eye keeps about 2.74 away, where the zoom alone would give 1.82.
    const struct {
        float zoom, pitch_deg, up, back, lift, horizon;
    } cases[] = {
        {2.4f, 52.125f, 21.6f, 16.8f, 0, -0.338f},       {1, 52.125f, 9, 7, 0, -0.338f},
        {0.64f, 40.063f, 4.697f, 5.585f, 0.3f, -0.048f}, {0.28f, 28, 1.499f, 2.819f, 0.6f, 0.153f},
        {0.16f, 8, 0.381f, 2.710f, 1.3f, 0.408f},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(glm::degrees(ChaseCamera::pitch(c.zoom)), c.pitch_deg, 0.01) << c.zoom;
        const glm::vec3 offset = ChaseCamera::offset(c.zoom);
        EXPECT_EQ(offset.x, 0);
        EXPECT_NEAR(offset.y, c.up, 0.002) << c.zoom;
        EXPECT_NEAR(offset.z, c.back, 0.002) << c.zoom;
        EXPECT_NEAR(ChaseCamera::focus_lift(c.zoom).y, c.lift, 0.001) << c.zoom;
        EXPECT_NEAR(ChaseCamera::horizon_on_screen(c.zoom, WorldLook::FOV_DEG), c.horizon, 0.002) << c.zoom;
    }
    // Seen at a slope of 9 up to 7 back, a height of 1.8 covers 1.8 * 7 / 9 = 1.4 rows.
    EXPECT_NEAR(ChaseCamera::rise_rows(1.8f, 1), 1.4, 0.001);
}

TEST(ChaseCamera, StandsBehindTheBearingAndKeepsItsDistance) {
    const auto near = [](const glm::vec3& a, const glm::vec3& b) { return glm::distance(a, b) < 1e-4f; };
    // A quarter turn takes the eye from +z to -x, so the player is then seen looking towards +x.
    EXPECT_TRUE(near(ChaseCamera::offset(1, static_cast<float>(std::numbers::pi / 2)), {-7, 9, 0}));
    EXPECT_TRUE(near(ChaseCamera::offset(1, static_cast<float>(std::numbers::pi)), {0, 9, -7}));
    // A tilt swings the eye on a circle around its target, so the distance must be the same as
    // without one.
    EXPECT_NEAR(glm::length(ChaseCamera::offset(1, 0, 0.2f)), glm::length(ChaseCamera::OFFSET), 1e-4);
    // However far the tilt goes, the pitch stays between 8 and 78 degrees.
    EXPECT_NEAR(glm::degrees(ChaseCamera::pitch(ChaseCamera::ZOOM_MIN, -1)), 8, 1e-3);
    EXPECT_NEAR(glm::degrees(ChaseCamera::pitch(1, 2)), 78, 1e-3);
}

TEST(Overlook, SeesThePlayerOverMountains) {
    constexpr int MOUNTAIN = 52;
    AreaGrid grid(12, 14);
    // The mountains fill rows 6 to 10. The player walks along row 5 with the camera on the +z
    // side, so they stand right between the two.
    for (int y = 6; y < 11; ++y)
        for (int x = 3; x < 9; ++x) grid.set_ground({x, y}, MOUNTAIN);
    const Landforms landforms = GroundMesh::landform_parts(grid);
    Overlook overlook;
    for (const float zoom : {1.0f, 0.6f, 0.28f, 0.16f}) {
        const glm::vec3 away = ChaseCamera::focus_lift(zoom) + ChaseCamera::offset(zoom);
        float before = 0;
        for (float x = 0; x < 11; x += 0.1f) {
            const glm::vec3 feet(x, 0, 5);
            glm::vec3 eye = feet + away;
            eye.y = overlook.height_over(grid, feet, eye);
            // Points along the line from one unit above the feet to the eye must all lie above the
            // ground, or the player would be hidden there.
            for (float share = 0.05f; share < 1; share += 0.05f) {
                const glm::vec3 at = glm::mix(feet + glm::vec3(0, 1, 0), eye, share);
                ASSERT_GT(at.y, GroundMesh::surface_at(grid, landforms, at.x, at.z)) << zoom << ' ' << x;
            }
            // At the first x there is no height before it to compare with. After that, a tenth of
            // a cell may change the eye by less than 0.4, which rules out a sudden lift at the
            // mountain's edge.
            if (x > 0) ASSERT_LT(std::abs(eye.y - before), 0.4f) << "it jumps as one walks past " << x;
            before = eye.y;
        }
        // Row 12 has the mountains behind it as the camera looks, so the height must come back
        // just as it was handed in.
        EXPECT_FLOAT_EQ(overlook.height_over(grid, {5, 0, 12}, glm::vec3(5, 0, 12) + away), away.y)
            << "nothing hides it";
    }
}

TEST(Overlook, StaysLowOverWhoeverWadesInMud) {
    constexpr int MUD = 48;
    AreaGrid grid(12, 14);
    for (int y = 3; y < 7; ++y)
        for (int x = 3; x < 9; ++x) grid.set_ground({x, y}, MUD);
    Overlook overlook;
    // Rows 2 and 7 lie just outside the mud, so the edges are checked on the way in and on the way
    // out as well.
    for (int y = 2; y < 8; ++y) {
        const glm::vec3 feet(5, GroundMesh::standing_height(grid, {5, y}), y), eye = feet + ChaseCamera::OFFSET;
        EXPECT_NEAR(overlook.height_over(grid, feet, eye), eye.y, 1e-4) << y;
    }
}

TEST(CameraFollow, ReadsTheStickThroughTheCamera) {
    // Screen y grows downwards, so pushing up is negative.
    constexpr glm::vec2 UP{0, -50}, RIGHT{50, 0};
    // Ways count in steps of 45 degrees, with 0 to the right and 6 up when the yaw is 0; -1 is
    // none. The edge between 6 and 7 is at 22.5 degrees. At 25 a held 6 stays while a fresh push
    // gives 7, and at 30 even a held 6 gives way. Coming back, 7 lasts at 20 and ends at 15.
    const struct {
        glm::vec2 stick;
        double yaw_deg;
        int held, way;
    } cases[] = {
        {UP, 0, -1, 6},
        {RIGHT, 0, -1, 0},
        {UP, 90, -1, 0},
        {RIGHT, 90, -1, 2},
        {UP, 45, -1, 7},
        {UP, 180, -1, 2},
        {UP, -90, -1, 4},
        {{0, 0}, 0, 6, -1},
        // A held way holds a little past its edge.
        {UP, 25, 6, 6},
        {UP, 25, -1, 7},
        {UP, 30, 6, 7},
        {UP, 20, 7, 7},
        {UP, 15, 7, 6},
    };
    for (const auto& c : cases)
        EXPECT_EQ(CameraFollow::octant(c.stick, rad(c.yaw_deg), c.held), c.way) << c.yaw_deg << ' ' << c.held;
    // A quarter turn adds two ways and wraps at eight: 6 becomes 0, and 7 becomes 1. No way stays
    // no way, whatever the turn.
    EXPECT_EQ(CameraFollow::turned(6, std::numbers::pi / 2), 0);
    EXPECT_EQ(CameraFollow::turned(7, std::numbers::pi / 2), 1);
    EXPECT_EQ(CameraFollow::turned(Octants::NONE, 1), Octants::NONE);
    EXPECT_EQ(CameraFollow::lean({10, -50}, 0, 6), 1);
    EXPECT_EQ(CameraFollow::lean({-10, -50}, 0, 6), -1);
}

TEST(CameraFollow, DoesNotWaverWithTheCamera) {
    // The stick starts right on an edge and the camera sways 3 degrees to either side of it. The
    // first sway may settle the way, and from then on the held way must outlast the rest.
    int changes = 0, way = CameraFollow::octant({0, -50}, rad(22.5));
    for (int i = 0; i < 40; ++i) {
        const int next = CameraFollow::octant({0, -50}, rad(22.5 + (i % 2 ? 3 : -3)), way);
        changes += next != way;
        way = next;
    }
    EXPECT_LE(changes, 1);
}

TEST(CameraFollow, TurnsAndTiltsWithADrag) {
    constexpr glm::vec2 VIEW{844, 390};
    // The two answers must differ at each x, so a touch belongs to the stick or to the view, never
    // to both or neither.
    for (int x = 0; x <= 844; ++x)
        EXPECT_NE(CameraFollow::on_stick_side(static_cast<float>(x), VIEW.x),
                  CameraFollow::in_pan_area({x, 200}, VIEW));
    // The distance counts, not each axis: 8 and 6 make 10, which is not yet a drag, while 13 is.
    EXPECT_FALSE(CameraFollow::is_pan({500, 100}, {508, 106}));
    EXPECT_TRUE(CameraFollow::is_pan({500, 100}, {513, 100}));
    EXPECT_GT(CameraFollow::yaw_after_pan(0, 100), 0);
    // A yaw of 3 is just short of pi, so turning on carries it over to the negative side.
    EXPECT_LT(CameraFollow::yaw_after_pan(3, 100), 0);  // it wraps
    EXPECT_NEAR(CameraFollow::tilt_after_pan(0, 5000), rad(30), 1e-9);
    EXPECT_NEAR(CameraFollow::tilt_after_pan(0, -5000), rad(-24), 1e-9);
}

TEST(CameraFollow, WouldSwingBehindAWalkToTheSide) {
    // For the same walk auto_turn gives nothing while swing_rate gives the full rate, so the two
    // must not be taken for each other.
    EXPECT_EQ(CameraFollow::auto_turn(0, 0), 0);
    EXPECT_NEAR(CameraFollow::swing_rate(0, 0), CameraFollow::SWING_RATE, 1e-9);
    EXPECT_NEAR(CameraFollow::swing_rate(4, 0), -CameraFollow::SWING_RATE, 1e-9);
    // Walking straight away from the camera, or towards it in any of three ways, leaves it alone;
    // only the walks to the side, 0 and 4, swing it here, with opposite signs.
    for (const int quiet : {6, 2, 1, 3, Octants::NONE}) EXPECT_EQ(CameraFollow::swing_rate(quiet, 0), 0) << quiet;
    // With a third argument of 1.5 there is no swing yet, and with 2.4 there is the full one, as
    // when it is left out.
    EXPECT_EQ(CameraFollow::swing_rate(0, 0, 1.5), 0);
    EXPECT_NEAR(CameraFollow::swing_rate(0, 0, 2.4), CameraFollow::SWING_RATE, 1e-9);
}

}  // namespace
