// Films from files. This one shows red, green, blue and white, each for a fifth of a second.
#include "ui/video.h"

#include "engine/ui/screen_fixture.h"

TEST_F(ScreenTest, PlaysAFilm) {
    Video& film = layer.make<Video>();
    EXPECT_FALSE(film.open("tests/engine/ui/native/none.ogv"));
    EXPECT_FALSE(film.open("tests/engine/ui/native/video_test.cpp"));
    film.play();
    frame();
    ASSERT_TRUE(film.open("tests/engine/ui/native/four_colours.ogv"));
    int ends = 0;
    film.ended.connect([&ends](bool whole) { ends += whole; });

    EXPECT_EQ(film.texture()->size(), glm::vec2(24, 20));
    const auto colour = [&film] {
        const Colour seen = film.texture()->picture().colour(12, 10);
        return std::string(seen.r > 0.8f ? "r" : "") + (seen.g > 0.8f ? "g" : "") + (seen.b > 0.8f ? "b" : "");
    };
    EXPECT_EQ(colour(), "r");
    frame(0.25);  // it does not play yet
    EXPECT_EQ(colour(), "r");
    film.play();
    for (const char* const wanted : {"r", "g", "b", "rgb"}) {
        frame(0.1);
        EXPECT_EQ(colour(), wanted) << film.position();
        frame(0.1);
    }
    frame(0.2);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(film.playing());
    EXPECT_EQ(colour(), "rgb");  // the last picture stays
}
