// The one look of everything in 2D.
#include "client/theme/tev_ui.h"

#include <cmath>

#include "engine/ui/screen_fixture.h"
#include "rules/world/ground_types.h"

namespace {

// Checks the shared look of the 2D parts: ink that can be read on its ground, texts cut short,
// words that shrink to fit a box, and panels that let presses through. The two helpers give the
// brightness of a colour in linear light and the contrast ratio of two colours, which the first
// test holds against 4.5, the usual least for body text.
double brightness(const Colour& colour) {
    const auto linear = [](float part) {
        return part <= 0.04045f ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(colour.r) + 0.7152 * linear(colour.g) + 0.0722 * linear(colour.b);
}

double contrast(const Colour& a, const Colour& b) {
    // The braces matter: given a list, minmax returns values, while with two plain arguments it
    // would return references to temporaries that are gone by the next line.
    const auto [dark, light] = std::minmax({brightness(a), brightness(b)});
    return (light + 0.05) / (dark + 0.05);
}

}  // namespace

TEST(TevUI, WritesReadablyOnEveryGround) {
    EXPECT_EQ(TevUI::lift_colour(hex("000000")).to_hex(), "2c2a27");
    EXPECT_EQ(TevUI::art_window_ground(hex("000000")).to_hex(), "9f9a90");
    EXPECT_EQ(TevUI::art_window_ground(hex("ffffff")).to_hex(), "fdf9ee");
    EXPECT_EQ(TevUI::ink_for(TevUI::GOLD), TevUI::INK);
    EXPECT_EQ(TevUI::ink_for(TevUI::PLUM), TevUI::CARD_BG);
    for (int kw = 1; kw <= 64; ++kw)
        EXPECT_GE(contrast(TevUI::INK, TevUI::art_window_ground(hex(GroundTypes::element_of(kw)->colour))), 4.5) << kw;
}

TEST(TevUI, CutsTextsShort) {
    // The limit counts letters, not bytes, and includes the dots: Óbaróba has 7 letters in 9 bytes
    // and stays whole, and Firebird cut to 5 keeps two letters. At least one letter is left, even
    // when the limit is 0.
    const struct {
        const char* text;
        std::size_t most;
        const char* cut;
    } cases[] = {{"Óbaróba", 7, "Óbaróba"}, {"Firebird", 5, "Fi..."}, {"Kettle", 2, "K..."}, {"Kettle", 0, "K..."}};
    for (const auto& c : cases) EXPECT_EQ(TevUI::truncate(c.text, c.most), c.cut);
}

TEST_F(ScreenTest, FitsWordsIntoTheirBox) {
    Label& label = layer.make<Label>("aaaa aaaa aaaa", counting(20));
    label.set_wraps();
    TevUI::shrink_to_fit(label, 6);
    // A character is as wide here as the type is high. In a box 100 wide, nine characters of size
    // 11 take 99, so the words fit in two lines; at size 12 they would take 108 and need a third.
    // The smallest box stops at the least size, 6.
    const struct {
        glm::vec2 box;
        float shown;
    } cases[] = {{{300, 30}, 20}, {{100, 25}, 11}, {{20, 10}, 6}, {{300, 30}, 20}};  // and grows back
    for (const auto& c : cases) {
        label.set_rect({{0, 0}, c.box});
        EXPECT_FLOAT_EQ(label.shown_size(), c.shown) << c.box.x;
    }
    label.set_wraps(false);
    // Without wrapping, all 14 characters share one line, and 140 / 14 gives 10.
    label.set_rect({{0, 0}, {140, 30}});
    EXPECT_FLOAT_EQ(label.shown_size(), 10);  // in one line
    // Five characters of size 10 need 50, more than the 30 allowed, so the text takes two lines.
    EXPECT_EQ(TevUI::text_height("aa aa", counting().font, 10, 30), 2 * counting().line_height() + 3);
}

TEST_F(ScreenTest, LetsPressesThroughAllButButtons) {
    Panel& panel = layer.make<Panel>();
    panel.set_rect({{0, 0}, {200, 100}});
    panel.set_pointer(Control::Pointer::STOPS);
    Row& row = panel.make<Row>();
    row.make<Label>("words", counting()).set_pointer(Control::Pointer::STOPS);
    Button& close = row.add(TevUI::close_button());
    EXPECT_EQ(close.size().x, 44);
    // The panel and the label were both set to stop the pointer. Afterwards a press on them finds
    // nothing, while the button nested in the row still takes its own.
    TevUI::pass_through(panel);
    EXPECT_EQ(screen.at({5, 5}), nullptr);
    EXPECT_EQ(screen.at(close.screen_rect().centre()), &close);
}
