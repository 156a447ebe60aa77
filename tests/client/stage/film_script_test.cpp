// Films: what happens when, and from where it is seen.
#include "client/stage/film_script.h"

#include <gtest/gtest.h>

#include "client/stage/film_run.h"
#include "client/stage/shot_run.h"

namespace {

// Plays films by times handed in, without a clock, and checks what happens at each of them.
// OwnScript opens up _play so that a test can step a script itself; seen_at is asked directly for
// the camera. The last two tests cover how a list of numbers is read and which frames a run goes
// through and saves.
class OwnScript : public FilmScript {
public:
    using FilmScript::_play;
};

TEST(FilmScript, PlaysEachEventOnce) {
    OwnScript film;
    std::string played;
    const auto says = [&played](const char* what) { return [&played, what] { played += what; }; };
    film.on(0.5, says("c"));
    film.on(-0.75, says("a"));
    // This event adds another while the script is playing. As the new one lies in the past, it
    // runs in the same step, after b and before the frame callback.
    film.on(0, [&] {
        played += "b";
        film.on(-1, says("!"));  // it is due already
    });
    film.every_frame([&, frames = 0](double) mutable { played += std::to_string(++frames); });
    // Events go by their time and not by the order they were added in: a is due at -0.5, b and the
    // late one at 0, none at 0.4 and c at 0.6. The digit counts the steps, and comes after the
    // events of its step.
    const struct {
        double time;
        const char* played;
    } steps[] = {{-0.5, "a1"}, {0, "a1b!2"}, {0.4, "a1b!23"}, {0.6, "a1b!23c4"}};
    for (const auto& step : steps) {
        film._play(step.time);
        EXPECT_EQ(played, step.played) << step.time;
    }
}

TEST(FilmScript, HoldsTheCameraUntilTheNextMove) {
    OwnScript film;
    const auto nobody = [](std::string_view) { return std::optional<glm::vec3>(); };
    EXPECT_FALSE(film.seen_at(0, nobody));
    film.cam_key(6, {0, 0, 9}, {0, 0, 0}, 30);
    // The key at 6 was added first but comes later. Before the move begins its start is shown,
    // halfway x is 2 and the field of view 50, and its end at x 4 is held until the key takes
    // over.
    film.cam_move({1, 3, {{0, 0, 0}, {5, 0, 0}, 40}, {{4, 0, 0}, {5, 0, 0}, 60}});
    const struct {
        double time;
        float x, fov;
    } moments[] = {{0, 0, 40}, {2, 2, 50}, {3, 4, 60}, {5.9, 4, 60}, {9, 0, 30}};
    for (const auto& moment : moments) {
        const auto look = film.seen_at(moment.time, nobody);
        EXPECT_FLOAT_EQ(look->from.x, moment.x) << moment.time;
        EXPECT_FLOAT_EQ(look->fov, moment.fov) << moment.time;
    }
    // It goes along with a body, and shakes for a while.
    const auto there = [](std::string_view) { return std::optional(glm::vec3(10, 0, 0)); };
    // Tied to a body, the places are offsets from it: (0, 1, 0) beside a body at (10, 0, 0) gives
    // (10, 1, 0), and still does after the move has ended at 11.
    film.cam_move({10, 11, {{0, 1, 0}, {0, 0, 0}, 45}, {{0, 1, 0}, {0, 0, 0}, 45}, false, "you", true});
    EXPECT_EQ(film.seen_at(12, there)->from, glm::vec3(10, 1, 0));
    // The shake begins at 12 and has left no trace at 12.5.
    film.shake(12, 1, 0.5);
    EXPECT_NE(film.seen_at(12, there)->from, glm::vec3(10, 1, 0));
    EXPECT_EQ(film.seen_at(12.5, there)->from, glm::vec3(10, 1, 0));
    // A fixed camera wins over moves, bodies and the shake, which would be at work at 12.
    film.fix_camera({{1, 2, 3}, {0, 0, 0}, 45});
    EXPECT_EQ(film.seen_at(12, there)->from, glm::vec3(1, 2, 3));
}

TEST(ShotRun, SkipsWhatIsEmptyInAList) {
    EXPECT_EQ(ShotRun::reals("TR_AT", "0.5,, 2,", 1, 9), (std::vector{0.5, 2.0}));
}

TEST(FilmRun, SavesTheFramesThatItIsAskedFor) {
    const auto frames = [](const FilmRun::Settings& settings, const ShotPlan& plan) {
        const FilmRun::Frames all(settings, plan);
        std::vector<int> saved;
        for (int frame = all.first; frame < all.last; ++frame)
            if (all.saves(frame)) saved.push_back(frame);
        return std::tuple(all.first, all.last, saved);
    };
    FilmRun::Settings settings;
    const auto [first, last, whole] = frames(settings, {});
    // At 30 frames a second the run starts half a second early and ends before frame 90. That
    // makes 105 frames, of which the 15 of the lead-in are not saved.
    EXPECT_EQ(std::pair(first, last), std::pair(-15, 90));
    EXPECT_EQ(whole.size(), 90U);

    settings.from = 1;
    settings.to = 1.3;
    settings.step = 3;
    // From 1 to 1.3 seconds is frame 30 up to but not including 39, and every third of these is
    // saved.
    EXPECT_EQ(std::get<2>(frames(settings, {})), (std::vector{30, 33, 36}));

    settings.stills = true;
    settings.at = {0.5, 2};
    // Stills go by their own times: 0.5 s is frame 15, saved although it lies before the start set
    // above. The run ends right after the last still, frame 60.
    EXPECT_EQ(frames(settings, {}), std::tuple(-15, 61, std::vector{15, 60}));
}

}  // namespace
