// Drawing on request: lines, shapes, boxes and pictures, with smooth edges.
#include "manual/flat_page.h"

namespace {

// Eight small canvases, each with a function that draws on it when asked. The functions use fixed
// numbers that fit the least canvas size set in cell, 160 by 98, so a change there has to go with
// a change of the drawings.
class DrawingPage final : public FlatPage {
public:
    DrawingPage() : FlatPage("drawing") {}

protected:
    void on_build() override {
        // The eight cells make four rows of two on an upright screen, otherwise two rows of four.
        const bool upright = screen_size().y > screen_size().x;
        Grid& page = middle().make<Grid>(upright ? 2 : 4, glm::vec2(10, 10));
        cell(page, "lines", [](Pen& pen) {
            for (int i = 0; i < 6; ++i) {
                const auto x = static_cast<float>(i);
                // The starts lie 9 apart and the ends 13, so the lines fan out while they grow
                // thicker: the last goes from (8, 55) to (60, 71) with a width of 4.
                pen.line({8, 10 + x * 9}, {60, 6 + x * 13}, LIGHT, 0.5f + x * 0.7f);
            }
            pen.dashes({72, 10}, {150, 10}, GOLD, 3, 7);
            pen.dashes({72, 24}, {150, 40}, GOLD, 2, 5, 3);
            pen.polyline({{74, 60}, {94, 82}, {140, 46}}, hex("7cc46a"), 6);
        });
        cell(page, "colours along the way", [](Pen& pen) {
            Pen::Points points;
            std::vector<Colour> colours;
            for (int i = 0; i <= 60; ++i) {
                const float share = static_cast<float>(i) / 60;
                // Two full waves, as the angle runs to 4 * PI over the whole way. x goes from 10
                // to 150, and y swings by 30 about 48.
                points.push_back({10 + share * 140, 48 + std::sin(share * 4 * PI) * 30});
                // One colour for each point, so both lists must grow together. Alpha sinks from 1
                // to 0.2 along the way.
                colours.push_back(hex("d4548c").mixed(hex("8ecdf2"), share).with_alpha(1 - share * 0.8f));
            }
            pen.polyline(points, colours, 5);
        });
        cell(page, "arcs, circles, discs", [](Pen& pen) {
            pen.disc({40, 48}, 30, hex("1c1426"));
            pen.arc({40, 48}, 26, -PI / 2, PI, GOLD, 6);
            pen.circle({104, 36}, 22, LIGHT, 3);
            pen.disc({104, 36}, 12, hex("d4548c"));
            pen.circle({140, 70}, 10, hex("8ecdf2"), 1);
        });
        cell(page, "polygons", [](Pen& pen) {
            Pen::Points star;
            for (int i = 0; i < 10; ++i) {
                // Ten corners, 36 degrees apart, take turns between a tip at 36 and a notch at 16
                // from the centre. Starting at -PI / 2 points the first tip straight up, at (46,
                // 12).
                const float angle = -PI / 2 + static_cast<float>(i) * PI / 5, reach = i % 2 == 0 ? 36.0f : 16.0f;
                star.push_back(glm::vec2(46, 48) + glm::vec2(std::cos(angle), std::sin(angle)) * reach);
            }
            pen.polygon(star, GOLD);
            // The star's list doesn't repeat its first point, so the last argument asks for a
            // closed outline.
            pen.polyline(star, hex("7a4a0e"), 2, true);
            pen.polygon({{98, 16}, {150, 30}, {132, 82}, {104, 66}},
                        {hex("c8553d"), hex("f0b429"), hex("7cc46a"), hex("3f7fd0")});
        });
        cell(page, "boxes", [](Pen& pen) {
            BoxStyle box = card(CREAM, GOLD);
            pen.box({{10, 10}, {60, 34}}, box);
            // Far more than half of the height of 24, so that the ends come out fully round. The
            // same style is altered from box to box, and what isn't set again carries over.
            box.radius = 999;
            box.border_width = 1;
            pen.box({{82, 10}, {66, 24}}, box);
            box.radius = {12, 0, 12, 0};
            box.border_width = {6, 2, 2, 2};
            // Hides the shadow that the card's style would otherwise bring along.
            box.shadow.a = 0;
            pen.box({{10, 54}, {60, 34}}, box);
            BoxStyle glow;
            glow.border = hex("d4548c");
            glow.border_width = 2;
            glow.radius = 8;
            glow.shadow = glow.border;
            glow.shadow_size = 12;
            pen.box({{90, 50}, {50, 36}}, glow);
        });
        cell(page, "colours for corners", [](Pen& pen) {
            pen.rect({{10, 10}, {66, 78}}, hex("c8553d"), hex("f0b429"), hex("7cc46a"), hex("3f7fd0"));
            // Fades to the same colour with no alpha, so only the strength changes on the way and
            // not the hue.
            pen.rect({{84, 10}, {66, 16}}, LIGHT, LIGHT, LIGHT.with_alpha(0), LIGHT.with_alpha(0));
            pen.frame({{84, 40}, {66, 48}}, GOLD, 3);
        });
        cell(page, "pictures, turned", [](Pen& pen) {
            // Static, so the texture is made at the first drawing and used again at later ones.
            static const auto texture = Texture::make(radial_gradient(
                64, 64, {{0, hex("fff0d8")}, {0.7f, hex("f0b429")}, {0.95f, hex("7a4a0e")}, {1, {0, 0, 0, 0}}}));
            // Drawn before the turn and a little below the picture, as its shadow.
            pen.disc({46, 54}, 28, {0, 0, 0, 0.3f});
            // (44, 46) is the middle of the picture below: 16 + 28 and 18 + 28. It tilts in place,
            // and the text tilts with it.
            pen.turn_about({44, 46}, -0.14f);
            pen.picture(texture, {{16, 18}, {56, 56}});
            pen.text({24, 52}, "Cast", TextStyle{pixel_font(), 17, INK});
            // Ends the turn; without it the next picture would be tilted too.
            pen.turn_back();
            // The last rectangle picks the part to show: the left half of the 64 by 64 texture,
            // stretched to a square and tinted.
            pen.picture(texture, {{90, 22}, {56, 56}}, hex("8ecdf2"), {{0, 0}, {32, 64}});
        });
        cell(page, "texts at a baseline", [](Pen& pen) {
            // The line and the first text share y = 40, which shows that a text's place is its
            // baseline.
            pen.line({10, 40}, {150, 40}, hex("d4548c"), 1);
            TextStyle text{pixel_font(), 22, GOLD};
            text.outline = 4;
            text.outline_colour = hex("1c1426");
            pen.text({14, 40}, "Quill & ink", text);
            pen.text({14, 66}, "two lines,\nplain and small", TextStyle{nullptr, 11, LIGHT});
        });
    }

private:
    // Adds a canvas with its title below. The drawing is handed to the canvas, not run here, so it
    // mustn't refer to locals of on_build.
    static void cell(Grid& page, const char* title, std::function<void(Pen&)> drawing) {
        Column& column = page.make<Column>(3);
        column.set_stretch(1);
        Control& canvas = column.make<Control>();
        canvas.set_least_size({160, 98});
        canvas.set_box(BoxStyle{.fill = PLUM, .radius = 8});
        canvas.set_drawing(std::move(drawing));
        column.make<Label>(title, TextStyle{nullptr, 11, LIGHT});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> drawing_page() { return std::make_unique<DrawingPage>(); }
