// Where controls stand, and how large they are.
#include "engine/ui/screen_fixture.h"

namespace {

struct Block : Control {
    explicit Block(const glm::vec2& size) { set_least_size(size); }
};

// "0 0 10 20 | 10 0 …"
std::string places(const Control& parent) {
    std::vector<std::string> all;
    for (const Control* const control : parent.inside()) {
        std::ostringstream out;
        if (control->visible()) out << control->rect();
        all.push_back(out.str());
    }
    return Text::join(all, " | ");
}

}  // namespace

TEST_F(ScreenTest, FollowsItsParentsEdges) {
    const struct {
        const char* how;
        std::function<void(Control&)> set;
        Rect at;  // in 844 × 390, for what needs 40 × 20
    } cases[] = {
        {"nothing", [](Control&) {}, {{0, 0}, {40, 20}}},
        {"fill", [](Control& c) { c.fill({10, 20, 30, 40}); }, {{10, 20}, {804, 330}}},
        {"position", [](Control& c) { c.set_position({5, 6}); }, {{5, 6}, {40, 20}}},
        {"rect", [](Control& c) { c.set_rect({{5, 6}, {70, 8}}); }, {{5, 6}, {70, 20}}},
        {"top right", [](Control& c) { c.pin({1, 0}, {-16, 16}); }, {{788, 16}, {40, 20}}},
        {"top right, sized",
         [](Control& c) { c.pin({1, 0}, {-16, 16}), c.set_size({100, 48}); },
         {{728, 16}, {100, 48}}},
        {"sized, top right",
         [](Control& c) { c.set_size({100, 48}), c.pin({1, 0}, {-16, 16}); },
         {{728, 16}, {100, 48}}},
        {"middle", [](Control& c) { c.pin({0.5f, 0.5f}); }, {{402, 185}, {40, 20}}},
        {"foot", [](Control& c) { c.pin({0.5f, 1}, {0, -36}); }, {{402, 334}, {40, 20}}},
        {"bar", [](Control& c) { c.set_edges({0, 0, 1, 0}, {12, 12, -12, 12}); }, {{12, 12}, {820, 20}}},
        {"upwards", [](Control& c) { c.set_edges({0, 1}, {8, -8}, {0, 1}); }, {{8, 362}, {40, 20}}},
        {"moved", [](Control& c) { c.pin({1, 1}), c.set_position({0, 0}); }, {{0, 0}, {40, 20}}},
    };
    for (const auto& c : cases) {
        Block& block = layer.make<Block>(glm::vec2(40, 20));
        c.set(block);
        EXPECT_EQ(block.rect(), c.at) << c.how;
        block.free_now();
    }
    Block& corner = layer.make<Block>(glm::vec2(40, 20));
    corner.pin({1, 1});
    scene.root().set_size(1280, 800);  // the spare room goes to the height
    EXPECT_NEAR(screen.size().y, 527.5f, 0.01f);
    EXPECT_NEAR(corner.rect().end().y, 527.5f, 0.01f);
}

TEST_F(ScreenTest, SharesOutARow) {
    Row& row = layer.make<Row>(10);
    row.set_size({200, 50});
    Block &a = row.make<Block>(glm::vec2(20, 10)), &b = row.make<Block>(glm::vec2(30, 20)),
          &c = row.make<Block>(glm::vec2(40, 30));
    EXPECT_EQ(places(row), "0 0 20 50 | 30 0 30 50 | 70 0 40 50");
    EXPECT_EQ(row.least_size(), glm::vec2(200, 50));

    b.set_stretch(1);
    EXPECT_EQ(places(row), "0 0 20 50 | 30 0 120 50 | 160 0 40 50");
    c.set_stretch(3);  // of the 160 that both share
    EXPECT_EQ(places(row), "0 0 20 50 | 30 0 40 50 | 80 0 120 50");
    b.set_least_size({100, 0});  // more than its share
    EXPECT_EQ(places(row), "0 0 20 50 | 30 0 100 50 | 140 0 60 50");
    b.set_visible(false);
    EXPECT_EQ(places(row), "0 0 20 50 |  | 30 0 170 50");
    c.set_stretch(0);
    c.set_align(Align::FILL, Align::CENTRE);
    a.set_align(Align::FILL, Align::END);
    EXPECT_EQ(places(row), "0 40 20 10 |  | 30 10 40 30");
    row.set_packed(Align::END);
    EXPECT_EQ(places(row), "130 40 20 10 |  | 160 10 40 30");
    row.set_gap(-5);
    row.set_packed(Align::BEGIN);
    EXPECT_EQ(places(row), "0 40 20 10 |  | 15 10 40 30");
    c.move_to_place(0);
    EXPECT_EQ(places(row), "0 10 40 30 | 35 40 20 10 | ");
}

TEST_F(ScreenTest, ArrangesColumnsGridsAndPanels) {
    Column& column = layer.make<Column>(4);
    Block& top = column.make<Block>(glm::vec2(20, 10));
    column.make<Block>(glm::vec2(50, 20));
    EXPECT_EQ(column.size(), glm::vec2(50, 34));
    column.set_size({60, 100});
    top.set_stretch(1);
    top.set_align(Align::CENTRE, Align::FILL);
    EXPECT_EQ(places(column), "20 0 20 76 | 0 80 60 20");

    Grid& grid = layer.make<Grid>(2, glm::vec2(7, 3));
    for (const float width : {10, 30, 20, 5, 8}) grid.make<Block>(glm::vec2(width, width));
    EXPECT_EQ(grid.size(), glm::vec2(57, 64));
    EXPECT_EQ(places(grid), "0 0 20 30 | 27 0 30 30 | 0 33 20 20 | 27 33 30 20 | 0 56 20 8");

    BoxStyle box;
    box.border_width = 3;
    Panel& panel = layer.make<Panel>(box);
    panel.make<Block>(glm::vec2(10, 10));
    Block& badge = panel.make<Block>(glm::vec2(8, 8));
    badge.pin({1, 1}, {2, 2});
    EXPECT_EQ(places(panel), "3 3 10 10 | 10 10 8 8");  // the badge takes no room
    box.margins = {12, 6};
    panel.set_box(box);
    EXPECT_EQ(panel.size(), glm::vec2(34, 22));
    box.margins_in_border = true;
    panel.set_box(box);
    EXPECT_EQ(panel.size(), glm::vec2(40, 28));

    Centre& centre = layer.make<Centre>();
    centre.set_size({100, 80});
    centre.make<Block>(glm::vec2(10, 20));
    EXPECT_EQ(places(centre), "45 30 10 20");
}

TEST_F(ScreenTest, GoesWhereItIsToldWhoeverHasArrangedIt) {
    BoxStyle box;
    box.margins = {12, 6};
    Panel& panel = layer.make<Panel>(box);
    Block& block = panel.make<Block>(glm::vec2(10, 10));
    EXPECT_EQ(places(panel), "12 6 10 10");
    block.set_position({20, 9});
    EXPECT_EQ(places(panel), "20 9 10 10");
}

TEST(Control, IsMeasuredOutsideAnyScene) {
    BoxStyle box;
    box.margins = 10;
    Column card(5);
    card.set_box(box);
    card.set_size({120, 0});
    Label& title = card.make<Label>("Hello", counting());
    Label& story = card.make<Label>("one two three four", counting());
    story.set_wraps();
    const float line = counting().line_height();
    EXPECT_EQ(story.line_count(), 2u);
    EXPECT_FLOAT_EQ(card.size().y, 20 + line + 5 + line * 2 + 3);
    EXPECT_EQ(story.rect().at, glm::vec2(10, 15 + line));

    title.set_text("A much longer title");  // the card widens at once, and the story needs less height
    EXPECT_FLOAT_EQ(card.size().x, 210);
    EXPECT_EQ(story.line_count(), 1u);
    title.set_visible(false);
    EXPECT_FLOAT_EQ(card.size().x, 120);
    EXPECT_FLOAT_EQ(card.size().y, 20 + line * 2 + 3);
}

TEST_F(ScreenTest, TellsOfChangedSizesWithinTheFrame) {
    Column& column = layer.make<Column>();
    Label& label = column.make<Label>("one", counting());
    Control& shadow = layer.make<Control>();
    int told = 0;
    column.resized().connect([&] {
        ++told;
        shadow.set_size(column.size() * 2.0f);
    });
    Control* last = &shadow;
    shadow.resized().connect([&] { last->set_least_size({shadow.size().x + 1, 0}); });  // never content
    frame();
    EXPECT_EQ(told, 1);
    EXPECT_FLOAT_EQ(column.size().x, 30);
    EXPECT_GE(shadow.size().x, 60);
    frame();
    EXPECT_EQ(told, 1);
    label.set_text("three");
    frame();
    EXPECT_EQ(told, 2);
}

TEST_F(ScreenTest, FollowsTurnsAndScales) {
    Control& card = layer.make<Control>();
    card.set_rect({{100, 100}, {80, 40}});
    Control& mark = card.make<Control>();
    mark.set_rect({{70, 0}, {10, 10}});
    card.set_scale(2);
    EXPECT_EQ(card.screen_rect(), (Rect{{60, 80}, {160, 80}}));
    EXPECT_EQ(mark.screen_rect(), (Rect{{200, 80}, {20, 20}}));
    card.set_scale(1);
    card.set_pivot({0, 0});
    card.set_turn(glm::half_pi<float>());  // clockwise
    EXPECT_NEAR(mark.screen_rect().at.y, 170, 0.01f);
    EXPECT_NEAR(mark.screen_rect().at.x, 90, 0.01f);
    EXPECT_NEAR(mark.from_screen({95, 175}).x, 5, 0.01f);
    EXPECT_EQ(card.rect(), (Rect{{100, 100}, {80, 40}}));  // the layout knows nothing of it
    mark.set_pointer(Control::Pointer::STOPS);
    EXPECT_EQ(screen.at({95, 175}), &mark);
    card.set_clips(true);
    mark.set_position({90, 0});
    EXPECT_EQ(screen.at({95, 195}), nullptr);
}

TEST_F(ScreenTest, ScrollsOnlyAsFarAsThereIsMore) {
    Scroller& scroller = layer.make<Scroller>();
    scroller.set_rect({{0, 0}, {100, 50}});
    Column& list = scroller.make<Column>();
    for (int i = 0; i < 3; ++i) list.make<Block>(glm::vec2(10, 20));
    EXPECT_EQ(scroller.farthest(), 10);
    EXPECT_EQ(list.size().x, 94);  // beside the bar
    int told = -1;
    scroller.scrolled.connect([&told](int offset) { told = offset; });
    scroller.set_offset(99);
    EXPECT_EQ(told, 10);
    EXPECT_EQ(list.position().y, -10);
    scroller.bring_into_view(*list.inside()[0]);
    EXPECT_EQ(scroller.offset(), 0);
    scroller.bring_into_view(*list.inside()[2]);
    EXPECT_EQ(scroller.offset(), 10);
    list.inside()[2]->set_visible(false);
    EXPECT_EQ(scroller.offset(), 0);
    EXPECT_EQ(scroller.bar_width(), 0);
    EXPECT_EQ(list.size(), glm::vec2(100, 50));
}
