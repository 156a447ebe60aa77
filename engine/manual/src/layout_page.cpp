// Layout: rows, columns, grids, panels and pins, with what is turned, scaled, faded and cut off.
#include "manual/flat_page.h"

namespace {

// Shows one layout rule per card: section() makes the titled card and hands back the container
// inside it, which on_build() then fills with block().
class LayoutPage final : public FlatPage {
public:
    LayoutPage() : FlatPage("layout") {}

protected:
    void on_build() override {
        // Read once while building: a screen taller than wide gets one column of cards, any other
        // gets two.
        const bool upright = screen_size().y > screen_size().x;
        Grid& page = middle().make<Grid>(upright ? 1 : 2, glm::vec2(12, 10));

        Row& stretch = section<Row>(page, "A row: fixed, stretched by 1, stretched by 2", 6.0f);
        block(stretch, "60", {60, 26});
        block(stretch, "1", {0, 26}).set_stretch(1);
        // What the fixed block and the gaps leave is shared 1 to 2: of 306 left over, these two
        // get 102 and 204.
        block(stretch, "2", {0, 26}).set_stretch(2);

        // A gap of -6 lets neighbours overlap by 6.
        Row& aligned = section<Row>(page, "Aligned across the row; a gap below 0", -6.0f);
        const std::pair<const char*, Align> ways[] = {
            {"fill", Align::FILL}, {"begin", Align::BEGIN}, {"centre", Align::CENTRE}, {"end", Align::END}};
        for (const auto& [name, way] : ways) block(aligned, name, {62, 22}).set_align(Align::FILL, way);
        // Twice the height of a block, so that the ways differ: a centred block of 22 has 11 free
        // above and below, while the filling one grows to 44.
        aligned.set_least_size({0, 44});

        Grid& grid = section<Grid>(page, "A grid, as wide as its widest", 4, glm::vec2(6, 6));
        // Seven blocks in four columns make rows of four and three. The widest of each column sets
        // its width: 50, 70, 60 and 24.
        for (const float width : {30.0f, 70.0f, 44.0f, 24.0f, 50.0f, 30.0f, 60.0f})
            block(grid, std::to_string(static_cast<int>(width)), {width, 20});

        Control& pins = section<Control>(page, "Pinned to corners and middles");
        pins.set_least_size({0, 84});
        for (const float y : {0.0f, 0.5f, 1.0f})
            for (const float x : {0.0f, 0.5f, 1.0f}) block(pins, "", {34, 18}).pin({x, y});

        Control& turned = section<Control>(page, "Turned, scaled, faded; the layout knows nothing of it");
        turned.set_least_size({0, 64});
        for (int i = 0; i < 6; ++i) {
            // The last one, step 5, stands at x = 320, turned by 0.6, at 0.6 of its size and 0.25
            // opacity.
            const auto step = static_cast<float>(i);
            Control& one = block(turned, "Quill", {48, 24});
            one.set_position({10 + step * 62, 20});
            one.set_turn(step * 0.12f);
            one.set_scale(1 - step * 0.08f);
            one.set_opacity(1 - step * 0.15f);
        }

        Panel& clipping = section<Panel>(page, "Cut off at the edges, with a badge that stands out");
        clipping.set_least_size({0, 64});
        Control& window = clipping.make<Control>();
        // The clipping sits on this inner control and not on the panel, since the badge is the
        // panel's child and would be cut off too.
        window.set_clips(true);
        window.set_box(BoxStyle{.fill = hex("1c1426")});
        // Starts 30 left of the edge and ends at 34 + 40 = 74, below the panel's least height of
        // 64, so two sides are cut.
        block(window, "over the edge", {160, 40}).set_position({-30, 34});
        Label& badge = clipping.make<Label>("12", TextStyle{nullptr, 11, INK});
        badge.set_box(BoxStyle{.fill = GOLD, .radius = 999, .margins = {6, 1}});
        // Pinned to the top right corner, then pushed 6 further out on both axes.
        badge.pin({1, 0}, {6, -6});
    }

private:
    // The container comes back rather than the panel, so callers add straight to the contents. The
    // extra arguments go to T's constructor, such as the gap of a row or the columns of a grid.
    template <class T, class... Args>
    static T& section(Grid& page, const char* title, Args... args) {
        Panel& panel = page.make<Panel>(card(PLUM, hex("6b5a86")));
        panel.set_stretch(1);
        Column& column = panel.make<Column>(8);
        column.make<Label>(title, TextStyle{nullptr, 12, LIGHT});
        return column.make<T>(args...);
    }

    static Control& block(Control& parent, const std::string& word, const glm::vec2& size) {
        Label& made = parent.make<Label>(word, TextStyle{nullptr, 11, INK});
        made.set_box(BoxStyle{.fill = CREAM, .border = GOLD, .border_width = 2, .radius = 5});
        made.set_text_align(TextAlign::CENTRE, Align::CENTRE);
        made.set_least_size(size);
        return made;
    }
};

}  // namespace

std::unique_ptr<GalleryPage> layout_page() { return std::make_unique<LayoutPage>(); }
