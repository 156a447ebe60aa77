// Work beside the main loop.
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "scene/scene.h"
#include "scene/work.h"

namespace {

void run_until(Scene& scene, const bool& done) {
    const auto start = std::chrono::steady_clock::now();
    while (!done && std::chrono::steady_clock::now() - start < std::chrono::seconds(20)) {
        scene.frame(0.001);
        if (has_threads()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

}  // namespace

TEST(Work, HandsItsResultOver) {
    Scene scene;
    Node& node = scene.root().make<Node>();
    bool whole = false, stepped = false;
    int result = 0;
    work<int>(
        node, [] { return 7; },
        [&](int made) {
            result = made;
            whole = true;
        });
    run_until(scene, whole);
    EXPECT_EQ(result, 7);
    work_in_steps<int>(
        node, 0, [](int& count) { return ++count < 1000; },
        [&](int& count) {
            result = count;
            stepped = true;
        });
    run_until(scene, stepped);
    EXPECT_EQ(result, 1000);
}

TEST(Work, IsForNothingWhenItsNodeLeaves) {
    Scene scene;
    Node& node = scene.root().make<Node>();
    bool handed_over = false, other = false;
    work_in_steps<int>(node, 0, [](int&) { return true; }, [&](int&) { handed_over = true; });  // without end
    scene.frame(0.001);
    const auto held = take_out(node);
    Node& stays = scene.root().make<Node>();
    stays.after(0.01, [&] { other = true; });
    run_until(scene, other);
    scene.root().add(std::make_unique<Node>());
    EXPECT_FALSE(handed_over);
}

// Else the program's end takes away what it still reads.
TEST(Work, IsOverWhenTheSceneEnds) {
    std::atomic<bool> is_over = false;
    {
        Scene scene;
        work<int>(
            scene.root().make<Node>(),
            [&is_over] {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                is_over = true;
                return 0;
            },
            [](int) {});
    }
    EXPECT_TRUE(is_over);
}
