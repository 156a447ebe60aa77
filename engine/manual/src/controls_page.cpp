// Every control, in every state.
#include "manual/flat_page.h"
#include "scene/shapes.h"
#include "ui/field.h"
#include "ui/scroller.h"

namespace {

// Six titled cards in a grid, each filled by its own method below. When nobody plays with the
// page, buttons and fields also put off some actions with later, so that a picture shows controls
// held, pointed at and selected. Only the 3D view needs steps: view stores the ring in _stone, and
// on_step turns it.
class ControlsPage final : public FlatPage {
public:
    ControlsPage() : FlatPage("controls") {}

protected:
    void on_build() override {
        // A screen taller than wide gets a single column of cards in place of three.
        const bool upright = screen_size().y > screen_size().x;
        Grid& page = middle().make<Grid>(upright ? 1 : 3, glm::vec2(12, 12));
        buttons(section(page, "Buttons"));
        fields(section(page, "Fields"));
        scroller(section(page, "A scroller"));
        pictures(section(page, "Pictures"));
        shaders(section(page, "Shaders and gradients"));
        view(section(page, "A live 3D view, with soft edges"));
    }

private:
    // Makes the card with its title and gives back the column inside, to which the caller adds its
    // controls below the title.
    static Column& section(Grid& page, const char* title) {
        Panel& panel = page.make<Panel>(card(PLUM, GOLD));
        panel.set_stretch(1);
        Column& column = panel.make<Column>(6);
        column.make<Label>(title, TextStyle{pixel_font(), 15, hex("f5d98a")});
        return column;
    }

    // What a finger or the pointer would do, so that a still shows it too.
    static void hold(Button& button, InputEvent::Type how) {
        // The event goes in through the screen, as real input would, so the button finds its own
        // state and nothing is set by hand.
        InputEvent event{how};
        event.button = how == InputEvent::Type::POINTER_DOWN ? PointerButton::LEFT : PointerButton::NONE;
        Screen& screen = *button.screen();
        // The button's rectangle is in the screen's units and the event's place is not, hence the
        // scale: at a scale of 2, a centre of (100, 50) is sent as (200, 100).
        event.at = button.screen_rect().centre() * screen.scale();
        screen.put_in(event);
    }

    void buttons(Column& column) {
        Row& first = column.make<Row>(8);
        first.add(button("At rest"));
        Button& held = first.add(button("Held down"));
        Row& second = column.make<Row>(8);
        Button& off = second.add(button("Off"));
        off.set_disabled(true);
        Button& over = second.add(button("Pointed at"));
        over.set_tip("A tip comes when the pointer rests");
        if (!is_still()) return;
        // The events need the buttons' screen and rectangles, so they are put off rather than sent
        // in the middle of the build. One button is held by a finger and the other met by the
        // pointer, so that both states can show at once.
        later([&held, &over] {
            hold(held, InputEvent::Type::TOUCH_DOWN);
            hold(over, InputEvent::Type::POINTER_MOVE);
        });
    }

    static Field& field(Column& column, const char* placeholder) {
        Field& made = column.make<Field>(placeholder, TextStyle{nullptr, 14, INK});
        BoxStyle box;
        box.fill = CREAM;
        box.border = hex("d9c391");
        box.border_width = 2;
        box.radius = 8;
        box.margins = {12, 5};
        made.set_box(box);
        // The focused look differs in the border's colour alone. Width and margins stay the same,
        // so the text doesn't shift when the focus comes.
        box.border = GOLD;
        made.set_focused_box(box);
        made.set_placeholder_colour(INK_SOFT);
        return made;
    }

    void fields(Column& column) {
        field(column, "your name");
        Field& secret = field(column, "password");
        secret.set_text("quill");
        secret.set_secret(true);
        Field& edited = field(column, "");
        edited.set_text("Half of this is selected");
        if (is_still())
            later([&edited] {
                edited.edit();
                // Selects "Half of this", the first 12 characters, once editing has begun.
                edited.select(0, 12);
            });
    }

    static void scroller(Column& column) {
        Scroller& scroller = column.make<Scroller>();
        // The least height is well below that of six rows, so there is something to scroll.
        scroller.set_least_size({0, 84});
        scroller.set_stretch(1);
        BoxStyle track, grip;
        track.fill = GOLD.with_alpha(0.2f);
        grip.fill = GOLD;
        track.radius = grip.radius = 3;
        scroller.set_bar(6, track, grip);
        Column& list = scroller.make<Column>(4);
        // The margin of 6 is as wide as the bar set above, which leaves the bar a strip of its own
        // beside the rows.
        list.set_margins({0, 0, 6, 0});
        for (const char* const name :
             {"Fireball", "Healing", "Lightning Tower", "Water Jet", "Speed", "Invisibility"}) {
            Button& row = list.add(button(name));
            row.set_text_align(TextAlign::LEFT);
        }
        scroller.set_offset(30);
    }

    static void pictures(Column& column) {
        const std::shared_ptr<Texture> texture =
            Texture::make(linear_gradient(32, 16, {{0, hex("c8553d")}, {0.5f, hex("f0b429")}, {1, hex("3f7fd0")}}),
                          Texture::Sampling::NEAREST, Texture::Edge::REPEAT);
        // Four columns put everything in one row: cells fill in the order of making, first the two
        // frames, then their two names. That is why the list is walked twice.
        Grid& grid = column.make<Grid>(4, glm::vec2(8, 2));
        const std::pair<const char*, Image::Fit> all[] = {{"whole", Image::Fit::WHOLE}, {"cover", Image::Fit::COVER}};
        for (const auto& [name, fit] : all) {
            Panel& frame = grid.make<Panel>(BoxStyle{.fill = hex("1c1426")});
            frame.set_stretch(1);
            frame.make<Image>(texture, fit).set_least_size({44, 44});
        }
        for (const auto& [name, fit] : all) grid.make<Label>(name, TextStyle{nullptr, 10, LIGHT});
    }

    static void shaders(Column& column) {
        // Slanting stripes: AT.x + AT.y is the same all along a slant, and the pattern repeats
        // every 12 of it. At TIME 0 a sum of 3 gives 0.25 and keeps the first colour, while 9
        // gives 0.75 and takes the second. TIME shifts the pattern by one whole repeat for each 1
        // that it grows.
        const auto stripes = std::make_shared<ShaderMaterial>(Shader::make("stripes", Shader::Kind::FLAT, R"(
uniform vec4 second;
void paint(inout vec4 colour) {
    colour = mix(vec4(0.94, 0.71, 0.16, 1.0), second, step(0.5, fract((AT.x + AT.y) / 12.0 + TIME)));
}
)"));
        // The name has to match the uniform declared in the shader's text.
        stripes->values.set("second", ShaderValue(glm::vec4(0.48f, 0.29f, 0.05f, 1)));
        column.make<ShaderBox>(stripes).set_least_size({0, 26});
        column
            .make<Gradient>(std::vector<ColourStop>{{0, hex("8ecdf2")}, {0.6f, hex("fdf6e6")}, {1, hex("f0b429")}},
                            false)
            .set_least_size({0, 26});
    }

    void view(Column& column) {
        LiveView& live = column.make<LiveView>();
        live.set_least_size({0, 84});
        live.set_stretch(1);
        // Takes the view's own picture and lowers only its alpha: over 0.3 of the width at the
        // left and right, and over 0.4 of the height where UV.y nears 1. At UV.x = 0.15 the left
        // fade is halfway, so alpha is 0.5 there. The factors multiply, so corners fade faster
        // than edges.
        live.set_shader(std::make_shared<ShaderMaterial>(Shader::make("soft edges", Shader::Kind::FLAT, R"(
void paint(inout vec4 colour) {
    colour = shown(UV);
    colour.a *= smoothstep(0.0, 0.3, UV.x) * smoothstep(0.0, 0.3, 1.0 - UV.x) * smoothstep(0.0, 0.4, 1.0 - UV.y);
}
)")));
        View& world = live.view();
        world.surroundings.background = Surroundings::Background::COLOUR;
        world.surroundings.colour = hex("8ecdf2");
        world.surroundings.ambient_strength = 0.4f;
        world.make<DirectionalLight>().set_turn({-0.8f, 0.5f, 0});
        _stone = &world.make<MeshNode>(Shapes::torus(0.5f, 0.9f), PlainMaterial::lit(GOLD, 0.3f));
        Camera& camera = world.make<Camera>();
        camera.fov = 0.6f;
        camera.set_position({0, 1.2f, 3.4f});
        camera.look_at({0, 0, 0});
        // Comes after _stone is set, because on_step uses it without a check.
        set_stepping(true);
    }

    // Adds the time that has passed to the yaw, so the speed doesn't hang on the frame rate: 60
    // short steps or 30 longer ones both add 1 in a second.
    void on_step(double seconds) override { _stone->set_yaw(_stone->turn().y + static_cast<float>(seconds)); }

    // The live view's world owns it.
    Node3D* _stone = nullptr;
};

}  // namespace

std::unique_ptr<GalleryPage> controls_page() { return std::make_unique<ControlsPage>(); }
