// Pictures: pixels, files, resampling, and those made at run time.
#include <gtest/gtest.h>

#include "scene/texture.h"

// Writes a picture as PNG, which must come back equal, and as JPEG, which may only come close:
// 0x60 is 96 / 255 = 0.376. Bytes that are cut short or no picture at all give an empty result.
TEST(Picture, GoesThroughFiles) {
    Picture picture(5, 3, hex("204060"));
    picture.set_colour(4, 2, {1, 0.5f, 0, 0.25f});
    const std::string png = picture.to_png();
    EXPECT_EQ(Picture::read(png), picture);
    const auto jpeg = Picture::read(picture.to_jpeg());
    ASSERT_TRUE(jpeg);
    EXPECT_NEAR(jpeg->colour(0, 0).b, 0.376f, 0.03f);
    EXPECT_FALSE(Picture::read(png.substr(0, 30)));
    EXPECT_FALSE(Picture::read("no picture"));
    // Four pixels of four bytes need 16, so 15 are refused.
    EXPECT_FALSE(Picture::from_bytes(2, 2, std::vector<std::uint8_t>(15)));
}

TEST(Picture, CutsCopiesAndBlends) {
    Picture sheet(4, 4);
    sheet.fill(hex("ff0000"), {1, 1, 2, 2});
    EXPECT_EQ(sheet.drawn(), (PixelRect{1, 1, 2, 2}));
    EXPECT_EQ(sheet.part({1, 1, 2, 2}), Picture(2, 2, hex("ff0000")));
    // From (3, -1) only the pixel in the lower left corner of the copy falls on the sheet, at (3,
    // 0).
    sheet.copy(Picture(2, 2, hex("00ff00")), 3, -1);  // only what is within
    EXPECT_EQ(sheet.colour(3, 0), hex("00ff00"));
    sheet.blend(Picture(4, 4, {0, 0, 1, 0.5f}), 0, 0);
    // Half blue over full red gives about half of each, and the result stays opaque.
    EXPECT_EQ(sheet.colour(1, 1).to_hex(true), "7f0080ff");
    EXPECT_EQ(sheet.colour(0, 0).to_hex(true), "0000ff80");  // over nothing it keeps its own colour
    sheet.adjust(1, 1, 0);
    // Without saturation a pixel becomes the mean of its channels: 255 / 3 = 85, or 55 in hex.
    EXPECT_EQ(sheet.colour(0, 0).to_hex(), "555555");
}

TEST(Picture, IsResizedWithoutFringes) {
    // The clear pixels around the dot are black. If they counted as much as the solid ones, the
    // green of 0.5 would darken at the rim, so colours must be weighed by their alpha.
    Picture dot(64, 64, {0, 0, 0, 0});
    dot.fill(hex("ff8000"), {16, 16, 32, 32});
    for (const int size : {16, 128}) {
        const Picture resized = dot.resized(size, size);
        EXPECT_EQ(resized.colour(size / 2, size / 2).to_hex(true), "ff8000ff");
        EXPECT_EQ(resized.colour(0, 0).a, 0);
        for (int x = 0; x < size; ++x)
            if (const Colour at = resized.colour(x, size / 2); at.a > 0.1f) EXPECT_NEAR(at.g, 0.5f, 0.03f) << x;
    }
}

TEST(Texture, RemembersWhatChanged) {
    Texture texture(Picture(8, 8, {}));
    const std::uint32_t version = texture.version();
    texture.change(Picture(2, 2, hex("ff0000")), 1, 1);
    texture.change(Picture(2, 2, hex("ff0000")), 7, 5);
    // The second change is cut to column 7, rows 5 and 6. The rectangle around both runs from (1,
    // 1) to (8, 7), so it is 7 wide and 6 high. Taking it empties it.
    EXPECT_EQ(texture.take_changed(), (PixelRect{1, 1, 7, 6}));
    EXPECT_TRUE(texture.take_changed().empty());
    EXPECT_EQ(texture.version(), version);
    EXPECT_EQ(texture.picture().colour(7, 6), hex("ff0000"));
}

TEST(Texture, HasGradientsAndNoise) {
    const std::vector<ColourStop> stops = {{0, {1, 1, 1, 1}}, {0.5f, {1, 1, 1, 0.5f}}, {1, {0, 0, 0, 0}}};
    const Picture round = radial_gradient(64, 64, stops);
    EXPECT_NEAR(round.colour(32, 32).a, 1, 0.05f);
    // 16 pixels from the middle is half of the radius of 32, where the middle stop applies. The
    // corner lies beyond the radius and gets the last stop.
    EXPECT_NEAR(round.colour(48, 32).a, 0.5f, 0.05f);
    EXPECT_EQ(round.colour(0, 0).a, 0);

    const Picture noise = seamless_noise(64, 8, 3, 5);
    float steps = 0, seam = 0;
    for (int y = 0; y < 64; ++y) {
        steps = std::max(steps, std::abs(noise.colour(30, y).r - noise.colour(31, y).r));
        // The last column against the first. Laid side by side they may differ by little more than
        // two neighbours within the picture do.
        seam = std::max(seam, std::abs(noise.colour(63, y).r - noise.colour(0, y).r));
    }
    EXPECT_LT(seam, steps * 2.5f);
    EXPECT_EQ(noise, seamless_noise(64, 8, 3, 5));
}
