// The sky behind the world: how its lamps and stars move, and what takes its place.
#include <gmock/gmock.h>

#include "client/sky/sky_backdrop.h"
#include "engine/render/studio.h"

namespace {

struct Heavens {
    Heavens() { backdrop.set_deaf(true); }

    // Sets the warm lamp and the two times anew at each call; whatever else a test has put into
    // state stays and is applied again.
    void apply(const Offset& warm, double glide = 0.25, double fade = 0.25) {
        state.warm.at = warm;
        state.glide = glide;
        state.fade = fade;
        backdrop.apply_sky(state);
    }
    void pass(double seconds) { scene.frame(seconds); }
    // Where the middle of a disc is, as shares of the view.
    glm::vec2 middle(const SkyQuad& disc) const {
        // Adds half the size to the corner of the disc. Rows count downwards here while the state
        // counts upwards, so a lamp at height 0.7 is seen at 0.3.
        return (glm::vec2(disc.at[0], disc.at[1]) + glm::vec2(disc.size[0], disc.size[1]) / 2.0f) /
               backdrop.view_size();
    }

    Scene scene;
    Screen screen{scene};
    SkyBackdrop& backdrop = scene.root().make<SkyBackdrop>();
    SkyState state;
};

void expect_at(const glm::vec2& seen, const glm::vec2& wanted) {
    EXPECT_LT(glm::distance(seen, wanted), 1e-3f) << seen.x << ' ' << seen.y;
}

TEST(SkyBackdrop, LampsRiseGlideAndSet) {
    Heavens sky;
    EXPECT_FALSE(sky.backdrop.warm().shown);
    sky.apply({0.3, 0.7});
    // A lamp that was not shown stands at its place at once instead of gliding there, and is still
    // fully transparent.
    expect_at(sky.middle(sky.backdrop.warm()), {0.3f, 0.3f});
    EXPECT_EQ(sky.backdrop.warm().colour[3], 0) << "it fades in";
    sky.pass(0.25);
    sky.apply({0.32, 0.72});
    // Half of the 0.25 seconds of gliding: halfway from 0.3 to 0.32 is 0.31, and from 0.7 to 0.72
    // it is 0.71, seen at 0.29.
    sky.pass(0.125);
    expect_at(sky.middle(sky.backdrop.warm()), {0.31f, 0.29f});
    sky.pass(0.125);
    expect_at(sky.middle(sky.backdrop.warm()), {0.32f, 0.28f});

    // Below the horizon. After 0.1 seconds it is still on its way, after 0.3 it has set. The next
    // place is then taken at once again, as at the first rise.
    sky.apply({0.95, -0.4});
    sky.pass(0.1);
    EXPECT_TRUE(sky.backdrop.warm().shown) << "until it is down";
    sky.pass(0.2);
    EXPECT_FALSE(sky.backdrop.warm().shown);
    sky.apply({0.05, 0.4});
    expect_at(sky.middle(sky.backdrop.warm()), {0.05f, 0.6f});
}

TEST(SkyBackdrop, StarsGoOnWhereTheirTilesRepeat) {
    Heavens sky;
    sky.state.star_drift = 0.97;
    sky.apply({0.5, 0.5});
    const float tile = sky.backdrop.stars().tile, before = sky.backdrop.stars().at[0];
    // The place is minus one tile and the fraction of the drift: 0.97 gives -1.97 tiles, 1.02
    // gives -1.02. Gliding straight between them would run almost a tile backwards, so the stars
    // first leap a whole tile to -0.97, which cannot be seen, and then glide on by 0.05.
    EXPECT_NEAR(before, -1.97f * tile, 0.1f);
    sky.state.star_drift = 1.02;
    sky.apply({0.5, 0.5});
    EXPECT_NEAR(sky.backdrop.stars().at[0], before + tile, 0.1f) << "which looks the same";
    sky.pass(0.3);
    EXPECT_NEAR(sky.backdrop.stars().at[0], -1.02f * tile, 0.1f);
}

TEST(SkyBackdrop, TheBandOfStarsHangsFromTheTop) {
    Heavens sky;
    sky.state.frame.band = 1;
    sky.apply({0.5, 0.5});
    expect_at(sky.middle(sky.backdrop.band()), {0.5f, 0.06f});

    // It turns evenly, also after many years and into a new turn.
    constexpr double STEP = 0.001;
    // The three steps lead to .9995, 1.0005 and 1.0015, so the second one passes a whole turn. In
    // radians this is over three million, where neighbouring floats are 0.25 apart, so whole turns
    // must be dropped before the value becomes a float.
    sky.state.band_turn = 500'000.9985;
    sky.apply({0.5, 0.5}, 0);
    for (int i = 0; i < 3; ++i) {
        sky.state.band_turn += STEP;
        sky.apply({0.5, 0.5});
        const float before = sky.backdrop.band().turn;
        sky.pass(0.25);
        EXPECT_NEAR(sky.backdrop.band().turn - before, 2 * PI * STEP, 1e-5) << i;
    }
}

TEST(SkyBackdrop, AnEclipseCoversTheWarmLamp) {
    Heavens sky;
    sky.state.eclipse = {1, SkyClock::EclipseKind::DARK, 2.5};
    // Both lamps stand at the same place, and with no glide and no fade the colours are final at
    // once.
    sky.state.cold.at = {0.5, 0.8};
    sky.apply({0.5, 0.8}, 0, 0);
    EXPECT_THAT(sky.backdrop.moon().colour, testing::ElementsAre(0.17f, 0.13f, 0.34f, 1.0f));
    EXPECT_NEAR(sky.backdrop.warm_halo().size[0] / sky.backdrop.warm().size[0], 5.2, 1e-3);
}

TEST(SkyBackdrop, ACometNeedsTheDark) {
    Heavens sky;
    sky.state.comet = 0.5;
    // At exactly 0.8 the comet stays hidden; the stars must be brighter than that.
    for (const double stars : {0.8, 1.5}) {
        sky.state.frame.stars = stars;
        sky.apply({0.5, 0.5}, 0, 0);
        EXPECT_EQ(sky.backdrop.comet().shown, stars > 0.8) << stars;
    }
}

TEST(SkyBackdrop, KeepsTheHourForWhenItShowsAgain) {
    Heavens sky;
    sky.backdrop.set_room("player-home");
    // The hour is applied while a room hides the sky. Once room and painted sky are both gone, the
    // lamp must stand there without another apply.
    sky.apply({0.3, 0.7});
    EXPECT_FALSE(sky.backdrop.warm().shown);
    EXPECT_FALSE(sky.backdrop.room().picture->empty());
    sky.backdrop.set_painted("cloud-sea");
    sky.backdrop.set_room("");
    EXPECT_FALSE(sky.backdrop.warm().shown) << "the painted one lies before it";
    sky.backdrop.set_painted("");
    expect_at(sky.middle(sky.backdrop.warm()), {0.3f, 0.3f});
    sky.backdrop.show_still_sky();
    EXPECT_FALSE(sky.backdrop.warm().shown);
    EXPECT_TRUE(sky.backdrop.moon().shown);
    EXPECT_NEAR(sky.backdrop.stars().colour[3], 0.55, 1e-6);
}

// It may come from afar, or never.
TEST(SkyBackdrop, ShowsPlainAirWithoutThePaintedPicture) {
    // The order matters: the device needs the GL context, and the scene draws with the renderer.
    // They go away in reverse, so neither is left without what it uses.
    const auto gl = WindowlessGl::open(64, 36);
    Renderer renderer{Device::open_gl()};
    Heavens sky;
    sky.scene.root().set_size(64, 36);
    sky.scene.root().surroundings.background = Surroundings::Background::LAYERS;
    sky.scene.set_drawer(&renderer);
    sky.screen.draw_with(renderer);
    sky.backdrop.set_painted("cloud-sea");
    // A frame of no length draws once. The pixel in the middle of the 64 by 36 view must then have
    // the plain colour of the air.
    sky.pass(0);
    EXPECT_EQ(Seen{sky.scene.root().read().colour(32, 18)}, sky.backdrop.air().to_hex().c_str());
}

TEST(SkyBackdrop, ShootingStarsFlyAtNightAndNotBesideAComet) {
    Heavens sky;
    FinerSky& finer = *sky.backdrop.finer();
    sky.state.frame.stars = 1.5;
    const auto at = [&](double elapsed, double comet) {
        sky.state.elapsed = elapsed;
        sky.state.comet = comet;
        sky.apply({0.5, 0.5});
    };
    at(0, -1);
    // Set by hand, so that the shot is due at a known time; 20.1 is just past it.
    finer.next_shot = 20;
    at(20.1, -1);
    EXPECT_TRUE(finer.shooting.shown);
    EXPECT_GE(finer.next_shot, 40);
    sky.pass(0.12);
    EXPECT_GT(finer.shooting.colour[3], 0.5f);
    sky.pass(0.4);
    EXPECT_FALSE(finer.shooting.shown);

    // This one falls due beside a comet. It is skipped and a later time is set, so it does not
    // wait for the comet to go.
    finer.next_shot = 26;
    at(26.1, 0.5);
    EXPECT_FALSE(finer.shooting.shown);
    EXPECT_GT(finer.next_shot, 26.1);
    const glm::vec2 view = sky.backdrop.view_size();
    // The same arguments must give the same pose, so nothing random may enter here.
    EXPECT_EQ(finer.pose_shooting(0.5f, 7, view, 1), finer.pose_shooting(0.5f, 7, view, 1));
}

}  // namespace
