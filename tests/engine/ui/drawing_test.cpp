// What stands on the screen in the end, pixel by pixel.
#include "engine/render/studio.h"
#include "engine/ui/screen_fixture.h"
#include "ui/images.h"

namespace {

struct WithRenderer {  // which outlives the screen
    std::unique_ptr<WindowlessGl> gl = WindowlessGl::open(1688, 780);
    Renderer renderer{Device::open_gl()};
};

struct DrawingTest : WithRenderer, ScreenTest {
    DrawingTest() {
        scene.set_drawer(&renderer);
        screen.draw_with(renderer);
        scene.root().surroundings.colour = {0, 0, 0, 1};
    }
    void shoot() {
        frame();
        picture = scene.root().read();
    }
    Seen at(int x, int y) const { return {picture.colour(x, y)}; }

    Picture picture;
};

BoxStyle plain(const char* colour) { return {.fill = hex(colour)}; }

}  // namespace

TEST_F(DrawingTest, LaysLayersAndControlsOverEachOther) {
    Control& low = scene.root().make<Layer>(5).make<Control>();
    Control& first = layer.make<Control>();
    Control& second = layer.make<Control>();
    low.set_rect({{0, 0}, {60, 60}});
    first.set_rect({{20, 0}, {60, 60}});
    second.set_rect({{40, 0}, {60, 60}});
    low.set_box(plain("ff0000"));
    first.set_box(plain("00ff00"));
    second.set_box(plain("0000ff"));
    shoot();
    EXPECT_EQ(at(10, 30), "ff0000");
    EXPECT_EQ(at(30, 30), "00ff00");
    EXPECT_EQ(at(50, 30), "0000ff");
    first.move_to_place(1);
    shoot();
    EXPECT_EQ(at(50, 30), "00ff00");
    first.set_opacity(0.5f);  // mixed as stored
    shoot();
    EXPECT_EQ(at(30, 30), "808000");
    EXPECT_EQ(at(50, 30), "008080");
    first.set_visible(false);
    shoot();
    EXPECT_EQ(at(30, 30), "ff0000");
    EXPECT_EQ(renderer.counts().draw_calls, 2);  // one for each layer
}

TEST_F(DrawingTest, DrawsBoxesWithSharpEdges) {
    BoxStyle box = plain("202020");
    box.border = hex("ff0000");
    box.border_width = {1, 4, 2, 0};
    Control& card = layer.make<Control>();
    card.set_rect({{10, 10}, {40, 30}});
    card.set_box(box);
    Control& pill = layer.make<Control>();
    pill.set_rect({{60, 10}, {40, 20}});
    box.border_width = 2;
    box.radius = 999;
    pill.set_box(box);
    Control& row = layer.make<Control>();  // marked on one side
    row.set_rect({{110, 10}, {40, 30}});
    box.fill = {0, 0, 0, 1};
    box.border_width = {3, 0, 0, 0};
    box.radius = 12;
    row.set_box(box);
    shoot();
    for (const auto& [x, y, colour] : {std::tuple{9, 20, "000000"},
                                       {10, 20, "ff0000"},
                                       {11, 20, "202020"},
                                       {47, 20, "202020"},
                                       {48, 20, "ff0000"},
                                       {49, 20, "ff0000"},
                                       {50, 20, "000000"},
                                       {30, 9, "000000"},
                                       {30, 13, "ff0000"},
                                       {30, 14, "202020"},
                                       {30, 39, "202020"}})
        EXPECT_EQ(at(x, y), colour) << x << ' ' << y;
    for (const auto& [x, y, colour] : {std::tuple{60, 10, "000000"},
                                       {62, 12, "000000"},
                                       {61, 20, "ff0000"},
                                       {80, 11, "ff0000"},
                                       {80, 20, "202020"},
                                       {63, 20, "202020"}})
        EXPECT_EQ(at(x, y), colour) << x << ' ' << y;
    EXPECT_EQ(at(111, 25), "ff0000");
    for (int x = 138; x < 150; ++x)
        for (int y = 10; y < 22; ++y) EXPECT_EQ(at(x, y), "000000") << x << ' ' << y;

    scene.root().set_size(1688, 780);  // twice as many pixels
    shoot();
    EXPECT_EQ(at(21, 40), "ff0000");
    EXPECT_EQ(at(22, 40), "202020");
}

TEST_F(DrawingTest, WritesSharplyAtAnyScale) {
    TextStyle style = counting(8);
    style.colour = hex("ffffff");
    Label& label = layer.make<Label>("I", style);
    label.set_position({20, 20});
    // Letters of this font are made of squares: at its own size each is one pixel.
    const auto greys = [this](int size) {
        int count = 0, whites = 0;
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                const float light = picture.colour(20 * size / 8 + x, 20 * size / 8 + y).r;
                count += light > 0.05f && light < 0.95f;
                whites += light >= 0.95f;
            }
        EXPECT_GT(whites, size * size / 8);
        return count;
    };
    shoot();
    EXPECT_EQ(greys(8), 0);
    scene.root().set_size(1688, 780);
    shoot();
    EXPECT_EQ(greys(16), 0);
    scene.root().set_size(844, 390);
    label.set_pivot({0, 0});
    label.set_scale(2);
    shoot();
    label.set_position({40, 40});
    shoot();  // as soon as it rests
    EXPECT_EQ(greys(16), 0);
}

TEST_F(DrawingTest, CutsOffWhatStandsOver) {
    Control& window = layer.make<Control>();
    window.set_rect({{10, 10}, {20, 20}});
    window.set_clips(true);
    Control& inside = window.make<Control>();
    inside.set_rect({{-5, 5}, {50, 5}});
    inside.set_box(plain("ffffff"));
    shoot();
    EXPECT_EQ(at(9, 17), "000000");
    EXPECT_EQ(at(10, 17), "ffffff");
    EXPECT_EQ(at(29, 17), "ffffff");
    EXPECT_EQ(at(30, 17), "000000");
    window.set_clips(false);
    shoot();
    EXPECT_EQ(at(30, 17), "ffffff");
}

TEST_F(DrawingTest, ShowsWorldsOfTheirOwn) {
    LiveView& live = layer.make<LiveView>();
    live.set_rect({{10, 10}, {32, 32}});
    live.view().surroundings.background = Surroundings::Background::COLOUR;
    live.view().surroundings.colour = hex("00ff00");
    shoot();
    EXPECT_EQ(live.view().width(), 32);
    shoot();
    EXPECT_EQ(at(20, 20), "00ff00");
    live.view().surroundings.colour = hex("0000ff");  // it is drawn anew while the screen stands still
    shoot();
    EXPECT_EQ(at(20, 20), "0000ff");
    live.set_scale(2);
    shoot();
    shoot();
    EXPECT_EQ(live.view().width(), 64);
    const int drawn = live.view().drawn_count();
    live.set_visible(false);
    shoot();
    shoot();
    EXPECT_LE(live.view().drawn_count(), drawn + 1);
}

TEST_F(DrawingTest, ShowsPicturesAsTheyChange) {
    const auto small = Texture::make(Picture(8, 8, hex("ff0000"))), late = std::make_shared<Texture>();
    const auto large = Texture::make(Picture(300, 300, hex("0000ff")));
    const std::shared_ptr<Texture> all[] = {small, late, large};
    float x = 0;
    for (const auto& texture : all) {
        Image& image = layer.make<Image>(texture);
        image.set_rect({{x, 0}, {20, 20}});
        x += 20;
    }
    shoot();
    EXPECT_EQ(at(0, 10), "ff0000");
    EXPECT_EQ(at(19, 19), "ff0000");
    EXPECT_EQ(at(30, 10), "000000");
    EXPECT_EQ(at(50, 10), "0000ff");
    small->change(Picture(4, 8, hex("00ff00")), 0, 0);
    late->set_picture(Picture(2, 2, hex("ffffff")));
    shoot();
    EXPECT_EQ(at(4, 10), "00ff00");
    EXPECT_EQ(at(15, 10), "ff0000");
    EXPECT_EQ(at(30, 10), "ffffff");
    large->set_picture(Picture(10, 10, hex("ff00ff")));
    shoot();
    EXPECT_EQ(at(50, 10), "ff00ff");
}
