// The run for times without a realm.
#include "screens/runner/runner_sim.h"

#include "core/files.h"
#include "engine/ui/screen_fixture.h"
#include "own_folder.h"
#include "screens/runner/offline_runner.h"

namespace {

using namespace RunnerRules;

TEST(RunnerRules, OfferATakeOffForEveryGroupThatCanCome) {
    const Counts all{3, 3, 2, 1};
    for (const double speed : {6.0, 7.0, 8.5, 10.0, 13.0})
        for (const Kind kind : {ROUND_BUSH, SPIKY_BUSH, SMALL_TREE})
            for (const double draw : {0.0, 0.3, 0.7, 0.9}) {
                const Group group = group_kinds(kind, speed, draw, all);
                const Window window = jump_window(span_of(group), top_of(group), speed);
                EXPECT_GT((window.farthest - window.nearest) / speed, 0.12) << kind << ' ' << speed << ' ' << draw;
            }
    const double dragon = DRAGON_LOW_Y + top_of({{DRAGON}, 1}), closing = 9.2 + DRAGON_EXTRA_SPEED;
    EXPECT_TRUE(jump_window(0.6, dragon, closing).is_open());
}

TEST(RunnerRules, HitWhatIsInTheWayAlone) {
    for (const double size : {0.85, 1.0, 2.0}) {
        for (const Kind kind : {ROUND_BUSH, SPIKY_BUSH, SMALL_TREE}) {
            EXPECT_TRUE(hit(player_box(0, size), obstacle_box(kind, 0, 0)));
            EXPECT_FALSE(hit(player_box(JUMP_APEX, size), obstacle_box(kind, 0, 0)));
        }
        EXPECT_FALSE(hit(player_box(0, size), obstacle_box(DRAGON, 0, DRAGON_HIGH_Y))) << size;
        EXPECT_TRUE(hit(player_box(JUMP_APEX, size), obstacle_box(DRAGON, 0, DRAGON_HIGH_Y)));
    }
}

TEST(RunnerRules, DrawWhatMayCome) {
    const Counts all{3, 3, 2, 1}, none{}, one_tree{0, 0, 1, 0};
    EXPECT_EQ(pick_kind(399, 0.1, all), ROUND_BUSH);
    EXPECT_EQ(pick_kind(400, 0.1, all), DRAGON);
    EXPECT_EQ(pick_kind(400, 0.99, all), SMALL_TREE);
    EXPECT_EQ(pick_kind(0, 0.9, one_tree), SMALL_TREE);
    EXPECT_EQ(pick_kind(0, 0.5, none), NONE);
    EXPECT_NEAR(night_ease(0.2), 0.056, 0.001);
    EXPECT_NEAR(night_ease(0.75), 0.930, 0.001);
    EXPECT_EQ(format_score(123456), "99999");
}

TEST(RunnerSim, BeginsAgainAfterAMoment) {
    RunnerSim run{Random(7)};
    run.step(1);
    EXPECT_EQ(run.distance, 0);
    run.tap();
    for (int i = 0; i < 3000 && run.state == RunnerSim::RUNNING; ++i) run.step(1.0 / 60);
    ASSERT_EQ(run.state, RunnerSim::OVER);
    const int best = run.high;
    EXPECT_GT(best, 0);
    run.tap();
    EXPECT_EQ(run.state, RunnerSim::OVER);
    run.step(0.36);
    run.tap();
    EXPECT_EQ(run.state, RunnerSim::RUNNING);
    EXPECT_EQ(run.score, 0);
    EXPECT_EQ(run.high, best);
}

// Whoever leaps in time never has to crash: neither the smallest nor the tallest, and on no slow device.
TEST(RunnerSim, CanBeRunForTenMinutes) {
    for (unsigned seed = 1; seed <= 20; ++seed)
        for (const double body : {0.5, 2.0})
            for (const double step : {1.0 / 60, 1.0 / 20}) {
                RunnerSim run{Random(seed)};
                run.body_height = body;
                run.tap();
                for (double seconds = 0; seconds < 600 && run.state == RunnerSim::RUNNING; seconds += step) {
                    run.step(step);
                    if (run.is_on_ground() && RunnerSim::policy_jumps(run.nearest_group())) run.tap();
                }
                EXPECT_EQ(run.state, RunnerSim::RUNNING)
                    << "seed " << seed << ", body " << body << ", step " << step << ": " << run.score;
            }
}

TEST(OfflineRunner, ShowsTheWholeRunnerAndNobodyWhoAppearsFromNowhere) {
    const struct {
        glm::vec2 screen;
        Rect stage;
    } cases[] = {
        {{844, 390}, {{0, 0}, {844, 390}}},        // a phone
        {{1000, 1000}, {{0, 250}, {1000, 500}}},   // a square
        {{3840, 1080}, {{570, 0}, {2700, 1080}}},  // two desktops side by side
    };
    for (const auto& c : cases) EXPECT_EQ(OfflineRunner::stage_rect(c.screen), c.stage) << c.screen.x;
}

struct OfflineRunnerTest : ScreenTest {
    OfflineRunnerTest() { PlayerFiles::set_root(own_folder("offline-runner")); }
    OfflineRunner& open() { return layer.make<OfflineRunner>(); }
};

TEST_F(OfflineRunnerTest, KeepsTheBestScoreAlone) {
    PlayerFiles::write("runner.cfg", "[runner]\nhigh_score=12\n");
    OfflineRunner& first = open();
    EXPECT_TRUE(showing<Label>("HI 00012  00000"));
    tap({400, 200});
    while (first.sim.state == RunnerSim::RUNNING) first.advance(0.05);
    const std::string best = format_score(first.sim.score);
    ASSERT_GT(best, "00012");
    first.free_now();

    OfflineRunner& second = open();
    EXPECT_TRUE(showing<Label>("HI " + best + "  00000"));
    second.sim.score = 1;
    second.sim.crashed(ROUND_BUSH);
    second.free_now();

    OfflineRunner& third = open();
    EXPECT_TRUE(showing<Label>("HI " + best + "  00000"));
    tap({400, 200});
    third.sim.score = 80'000;
    third.free_now();  // in the midst of a run, since the realm is back
    open();
    EXPECT_TRUE(showing<Label>("HI 80000  00000"));
}

TEST_F(OfflineRunnerTest, CanBeReadUpright) {
    OfflineRunner& runner = open();
    runner.set_full(true);
    runner.set_place_open(true);
    const auto place_of = [&](const char* words) {
        for (const auto& one : runner.child<Control>("Band")->children())
            if (const auto* const button = dynamic_cast<const Button*>(one.get()); button && button->text() == words)
                return button->screen_rect();
        return Rect();
    };
    const float lying = place_of("Back").size.y / screen.size().y * 390;
    scene.root().set_size(390, 844);
    frame();
    const Rect back = place_of("Back"), go_in = place_of("Go in");
    EXPECT_GE(back.size.y / screen.size().y * 844, 0.9f * lying) << "as large for fingers";
    EXPECT_FALSE(back.meets(go_in));
    EXPECT_LE(back.end().y, runner.stage.screen_rect().at.y) << "above the run";
}

TEST_F(OfflineRunnerTest, LetsWhoeverHasOnlyKeysOut) {
    OfflineRunner& runner = open();
    int left = 0;
    runner.closed.connect([&left] { ++left; });
    key(Key::TAB);
    key(Key::ENTER);
    EXPECT_EQ(left, 0);  // there is no way yet
    runner.set_realm_back(true);
    key(Key::TAB);
    key(Key::ENTER);
    EXPECT_EQ(left, 1);
}

TEST_F(OfflineRunnerTest, TurnsToNightAndBack) {
    OfflineRunner& runner = open();
    const Control& page = *runner.child<Control>("Page");
    for (const bool night : {true, false}) {
        runner.sim.night = night;
        runner.debug_advance(2);
        EXPECT_EQ(page.opacity(), night ? 0 : 1);
        EXPECT_EQ(runner.child<Control>("SkyGround")->visible(), night);
    }
}

}  // namespace
