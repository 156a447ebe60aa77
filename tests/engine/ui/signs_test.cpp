// Texts and pictures that stand in the world, judged by their pixels.
#include "engine/render/studio.h"
#include "text/world_text.h"

namespace {

// What of the picture is not black, in units of the plane z = 0.
Box seen(const Picture& picture) {
    Box box;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x) {
            const Colour colour = picture.colour(x, y);
            if (colour.r + colour.g + colour.b < 0.5f) continue;
            box.add({static_cast<float>(x - 32) / 16, static_cast<float>(32 - y) / 16, 0});
            box.add({static_cast<float>(x - 31) / 16, static_cast<float>(31 - y) / 16, 0});
        }
    return box;
}

}  // namespace

TEST(Signs, StandAsTheirLookSays) {
    struct Case {
        const char* story;
        SignLook look;
        glm::vec3 turn;
        glm::vec3 low, high;  // of what is seen
    };
    const glm::vec3 none(std::numeric_limits<float>::max());
    const Case cases[] = {
        {"facing the camera", {.pixel = 0.125f}, {0, 2, 1}, {-1, -0.5f, 0}, {1, 0.5f, 0}},
        {"moved by its own pixels", {.pixel = 0.125f, .offset = {4, 8}}, {0, 2, 1}, {-0.5f, 0.5f, 0}, {1.5f, 1.5f, 0}},
        {"flat", {.pixel = 0.125f, .facing = Facing::AS_PLACED}, {0, 0, 1.5707963f}, {-0.5f, -1, 0}, {0.5f, 1, 0}},
        {"flat, from behind", {.pixel = 0.125f, .facing = Facing::AS_PLACED}, {0, 3.1415927f, 0}, none, -none},
    };
    Picture card(16, 8, {1, 1, 1, 1});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.story);
        Studio studio;
        const auto texture = std::make_shared<Texture>();
        WorldPicture& sign = studio.scene.root().make<WorldPicture>(texture, c.look);
        sign.set_turn(c.turn);
        studio.shoot();
        EXPECT_TRUE(seen(studio.picture).empty());
        texture->set_picture(card);  // it comes later
        studio.shoot();
        const Box box = seen(studio.picture);
        EXPECT_LT(glm::distance(box.low, c.low), 0.01f) << box.low.x << ' ' << box.low.y;
        EXPECT_LT(glm::distance(box.high, c.high), 0.01f) << box.high.x << ' ' << box.high.y;
    }
}

TEST(Signs, WriteWords) {
    Studio studio;
    TextStyle style;
    style.size = 40;
    style.colour = hex("ff0000");
    WorldText& text = studio.scene.root().make<WorldText>("H", style, SignLook{.pixel = 0.05f});
    studio.shoot();
    const Box letter = seen(studio.picture);
    EXPECT_NEAR(letter.size().y, 1.45f, 0.15f);  // a capital is some 0.7 of the em
    EXPECT_NEAR(letter.centre().x, 0, 0.07f);
    EXPECT_EQ(studio.at(0, letter.centre().y), "ff0000");  // its bar
    EXPECT_EQ(studio.at(0, letter.high.y - 0.2f), "000000");

    // The outline reaches out by half its width, and lies under the letters.
    style.outline = 8;
    style.outline_colour = hex("0000ff");
    text.set_style(style);
    studio.shoot();
    const Box outlined = seen(studio.picture);
    EXPECT_NEAR(outlined.size().x - letter.size().x, 0.4f, 0.13f);
    EXPECT_EQ(studio.at(0, letter.centre().y), "ff0000");
    EXPECT_EQ(studio.at(letter.low.x - 0.1f, letter.centre().y), "0000ff");

    text.tint.a = 0.5f;
    text.set_text("");
    studio.shoot();
    EXPECT_TRUE(seen(studio.picture).empty());
    EXPECT_EQ(text.size().x, 0);
}

TEST(Signs, AreReadAtEverySize) {
    // As much ink as the letters have, however small they are on the screen.
    Studio studio;
    TextStyle style;
    style.size = 48;
    WorldText& text = studio.scene.root().make<WorldText>("Signet", style, SignLook{});
    const auto ink = [&](float pixel) {
        text.set_look({.pixel = pixel});
        studio.shoot();
        float sum = 0;
        for (int y = 0; y < Studio::SIZE; ++y)
            for (int x = 0; x < Studio::SIZE; ++x) sum += studio.picture.colour(x, y).r;
        return sum / pixel / pixel;
    };
    const float large = ink(0.024f);
    EXPECT_NEAR(ink(0.012f) / large, 1, 0.1f);
    EXPECT_NEAR(ink(0.008f) / large, 1, 0.15f);
}
