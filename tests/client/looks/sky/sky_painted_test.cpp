// The painted skies: which there are, and what of them a camera sees.
#include <gmock/gmock.h>

#include "client/sky/sky_painted.h"
#include "core/files.h"
#include "scene/camera.h"
#include "scene/platform.h"

namespace {

using SkyPainted::CornerRays;

void expect_near(const glm::vec2& seen, const glm::vec2& wanted) {
    EXPECT_LT(glm::distance(seen, wanted), 1e-3f) << seen.x << ' ' << seen.y;
}

// The looks form a ring of seven, from "land-below" through "on" and back. "off" and the empty
// look lie outside and enter it at "witching-hour". "on" is a step of the ring but no picture.
TEST(SkyPainted, StepsThroughAllLooks) {
    const struct {
        const char *look, *next;
    } cases[] = {{"land-below", "witching-hour"},
                 {"witching-hour", "cloud-sea"},
                 {"cloud-sea", "open-sea"},
                 {"open-sea", "day-clouds"},
                 {"day-clouds", "night"},
                 {"night", "on"},
                 {"on", "land-below"},
                 {"off", "witching-hour"},
                 {"", "witching-hour"}};
    for (const auto& c : cases) EXPECT_EQ(SkyPainted::next(c.look), c.next) << c.look;
    for (const std::string_view id : SkyPainted::ids())  // browsers fetch the one that is looked at
        EXPECT_TRUE(Platform::current().has_feature("web") || GameFiles::exists(SkyPainted::picture_path(id))) << id;
    EXPECT_FALSE(SkyPainted::has("on"));
    EXPECT_EQ(SkyPainted::word("cloud-sea"), "above the clouds");
    EXPECT_EQ(SkyPainted::word("night"), "");
}

// Columns go once round: 0.5 is straight ahead, and 90 degrees to the right add a quarter. Rows go
// by angle, a degree being 1/114: 30 degrees down is row 54, straight down is 114, so the horizon
// is at 24. The two ways just beside straight back fall on opposite edges of the picture.
TEST(SkyPainted, HangsEveryDirectionInItsPlace) {
    const float horizon = SkyPainted::horizon_row();
    const struct {
        glm::vec3 way;
        glm::vec2 at;
    } cases[] = {{{0, 0, -1}, {0.5f, horizon}},
                 {{1, 0, 0}, {0.75f, horizon}},
                 {{-1, 0, 0}, {0.25f, horizon}},
                 {{1, 0, -1}, {0.625f, horizon}},
                 {{1e-4f, 0, 1}, {1, horizon}},
                 {{-1e-4f, 0, 1}, {0, horizon}},
                 {{0, -0.5f, -0.8660254f}, {0.5f, 54 / 114.0f}}};
    for (const auto& c : cases) expect_near(SkyPainted::uv_for(c.way), c.at);
    EXPECT_FLOAT_EQ(SkyPainted::uv_for({0, -1, 0}).y, 1);
}

TEST(SkyPainted, ShowsWhatTheCameraLooksAt) {
    const float fov = glm::radians(75.0f), side = std::tan(fov / 2);
    const CornerRays rays = SkyPainted::corner_rays(1560 / 720.0f, fov);
    expect_near(rays.top_left, {-side * 1560 / 720, side});
    expect_near(rays.bottom_right, -rays.top_left);
    // With a half angle of 45 degrees the corners would be (-2, 1) and (2, -1). The shift counts
    // in half views, so they move by 0.25 * 2 = 0.5 and by -0.2.
    const CornerRays aside = SkyPainted::corner_rays(2, PI / 2, {0.25f, -0.2f});
    expect_near(aside.top_left, {-1.5f, 0.8f});
    expect_near(aside.bottom_right, {2.5f, -1.2f});

    Camera camera;
    camera.set_turn({glm::radians(-52.0f), 0, 0});
    // 52 degrees down is row 24 + 52 = 76. The upper edge looks 37.5 degrees higher, 14.5 down,
    // which is row 38.5.
    expect_near(SkyPainted::uv_at({0.5f, 0.5f}, glm::mat3(camera.world_transform()), rays), {0.5f, 76 / 114.0f});
    expect_near(SkyPainted::uv_at({0.5f, 0}, glm::mat3(camera.world_transform()), rays), {0.5f, 38.5f / 114});
    camera.set_turn({glm::radians(-52.0f), -PI / 2, 0});
    expect_near(SkyPainted::uv_at({0.5f, 0.5f}, glm::mat3(camera.world_transform()), rays), {0.75f, 76 / 114.0f});

    const CornerRays map = SkyPainted::overhead_rays(19.5f / 9);
    EXPECT_NEAR(SkyPainted::uv_at({0.5f, 0}, SkyPainted::overhead_basis(), map).y, 0.519, 1e-3);
    // The row is compared with itself, so this checks the column alone.
    expect_near(SkyPainted::uv_at({1, 1}, SkyPainted::overhead_basis(), map),
                {0.736f, SkyPainted::uv_at({1, 1}, SkyPainted::overhead_basis(), map).y});
}

}  // namespace
