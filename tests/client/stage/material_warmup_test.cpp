// What is drawn ahead is drawn whole, and leaves nothing behind but the player's own body.
#include "client/stage/material_warmup.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "client/bodies/entity_node.h"
#include "client/ground/area_view.h"
#include "core/clock.h"
#include "rules/world/ground_types.h"
#include "scene/scene.h"

namespace {

TEST(MaterialWarmup, KeepsOnlyTheOwnBody) {
    AreaView::threads_override = false;
    Scene scene;
    MaterialWarmup& warmup = scene.root().make<MaterialWarmup>(MaterialWarmup::Player{"ab12", "Ada", {}});
    int finished = 0, frames = 0;
    const std::int64_t end_ms = Clock::now_ms() + 30'000;  // it waits for a body that is read beside the frames
    warmup.finished.connect([&](double ms) { finished += ms >= 0; });
    for (; !warmup.done() && Clock::now_ms() < end_ms; ++frames) scene.frame(0.02);
    AreaView::threads_override.reset();
    EXPECT_EQ(finished, 1);
    EXPECT_GT(frames, 8) << "one piece in each";
    ASSERT_TRUE(warmup.body());
    EXPECT_FALSE(warmup.body()->parent());
    EXPECT_TRUE(warmup.children().empty());
    warmup.release_body();
    EXPECT_FALSE(warmup.body());
}

TEST(MaterialWarmup, HasEveryGround) {
    const auto grid = MaterialWarmup::warm_grid();
    for (int kw = 1; kw <= 64; ++kw) EXPECT_TRUE(std::count(grid->ground.begin(), grid->ground.end(), kw)) << kw;
    EXPECT_GE(
        std::count_if(grid->ground.begin(), grid->ground.end(), [](int kw) { return GroundTypes::is_volcano(kw); }),
        25);
    EXPECT_TRUE(grid->is_portal({9, 6}));
}

}  // namespace
