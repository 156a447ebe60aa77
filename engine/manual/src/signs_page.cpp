// Texts and pictures in the world: names above heads, badges, words that rise, and a board that is read from its front.
#include "manual/flat_page.h"
#include "scene/shapes.h"
#include "text/world_text.h"

namespace {

// A page in space, which borrows just the colours and the pixel font from FlatPage.
class SignsPage final : public GalleryPage {
public:
    SignsPage() : GalleryPage("signs") {}

protected:
    void on_build() override {
        set_stage({0, 1.4f, 0}, 9, 0.2f);

        // Names grow smaller with the distance; what hangs beside them takes their look.
        const struct {
            glm::vec3 at;
            const char* name;
            const char* colour;
        } bodies[] = {{{-3.6f, 0, 0.5f}, "Esmeralda", "d0503a"},
                      {{-2.3f, 0, -3}, "Óba Żółć", "4f9d5b"},
                      {{-0.6f, 0, -9}, "さくら", "7a52c7"}};
        for (const auto& body : bodies) {
            // The body is 1.6 tall, so a centre at 0.8 stands it on the floor, and the name at
            // 1.95 floats 0.35 above its head.
            put(Shapes::sphere(0.35f, 1.6f, 20, 12), PlainMaterial::lit(hex(body.colour)),
                body.at + glm::vec3(0, 0.8f, 0));
            TextStyle style{nullptr, 48, {}};
            style.outline = 10;
            WorldText& name = make<WorldText>(body.name, style, SignLook{.pixel = 0.005f, .over_all = true});
            name.set_position(body.at + glm::vec3(0, 1.95f, 0));
            style.size = 30;
            style.outline = 6;
            style.colour.a = 0.8f;
            // A child of the name, so its place counts from there: 1.95 + 0.205 = 2.155 above the
            // ground. It takes over the name's look and with it the same scale.
            name.make<WorldText>("villager", style, name.look()).set_position({0, 0.205f, 0});
        }

        // A constant size on screen: the two stand one behind the other.
        for (const float away : {0.0f, -6.0f}) {
            Picture disc(84, 84);
            for (int y = 0; y < 84; ++y)
                for (int x = 0; x < 84; ++x) {
                    // The pixels run from 0 to 83, so their middle is 41.5. Up to 36.5 from it is
                    // plum, the next 5 are the gold ring, and the corners, about 58.7 away, are
                    // left as they were.
                    const float far = glm::distance(glm::vec2(x, y), glm::vec2(41.5f));
                    if (far <= 41.5f) disc.set_colour(x, y, far <= 36.5f ? FlatPage::PLUM : FlatPage::GOLD);
                }
            // The disc reaches 42 down from its middle, so an offset of 46 leaves 4 pixels between
            // it and the place it marks.
            SignLook look{.pixel = 0.0016f, .offset = {0, 46}, .constant_size = true, .over_all = true, .priority = 3};
            make<WorldPicture>(Texture::make(disc, Texture::Sampling::MIPMAPPED), look)
                .set_position({0.9f, 0.2f, away});
            TextStyle number{FlatPage::pixel_font(), 48, FlatPage::GOLD};
            // One above the disc's priority: both are drawn over everything at the same place, so
            // this puts the number on top of its disc.
            look.priority = 4;
            make<WorldText>(away < 0 ? "2" : "1", number, look).set_position({0.9f, 0.2f, away});
            put(Shapes::cylinder(0.05f, 0.05f, 0.4f), PlainMaterial::lit(FlatPage::GOLD), {0.9f, 0.2f, away});
        }

        // A board, with the words on it.
        put(Shapes::box({2.3f, 1, 0.08f}), PlainMaterial::lit(hex("b98a55")), {3, 1.2f, 0}).set_turn({0, -0.5f, 0});
        put(Shapes::box({0.12f, 1, 0.1f}), PlainMaterial::lit(hex("6d4c2c")), {3, 0.35f, 0}).set_turn({0, -0.5f, 0});
        // An empty node with the place and turn of the wooden board, so the words can be placed in
        // the board's own directions. Move one and the other must follow.
        Node3D& board = make<Node3D>();
        board.set_position({3, 1.2f, 0});
        board.set_turn({0, -0.5f, 0});
        // The words keep the board's turn instead of facing the camera. The board is 0.08 thick,
        // so its front lies at 0.04, and the words at 0.05 stay just clear of it.
        const SignLook flat{.pixel = 0.0105f, .facing = Facing::AS_PLACED};
        board.make<WorldText>("The Ring", TextStyle{FlatPage::pixel_font(), 40, FlatPage::INK}, flat)
            .set_position({0, 0.15f, 0.05f});
        board.make<WorldText>("One against one", TextStyle{nullptr, 20, hex("4e3420")}, flat)
            .set_position({0, -0.22f, 0.05f});

        TextStyle strong{FlatPage::pixel_font(), 64, FlatPage::CREAM};
        strong.outline = 18;
        strong.outline_colour = FlatPage::INK;
        WorldText& hit = make<WorldText>(
            "-12", strong, SignLook{.pixel = 0.0017f, .constant_size = true, .over_all = true, .priority = 20});
        hit.set_position({-3.6f, 2.5f, 0.5f});
        // Rising takes 1.2. Fading waits 1.1 and takes 0.3, so it overlaps the end of the rise and
        // is done at 1.4; with the pause of 0.5 a round lasts 1.9.
        tween()
            ->to(Drive::position(hit, Drive::Axis::Y), 2.95f, 1.2, Curve::QUAD_OUT)
            .from_to(Drive::alpha(hit), 1, 0, 0.3, Curve::LINEAR, 1.1)
            .then()
            .wait(0.5)
            .loop();
    }
};

}  // namespace

std::unique_ptr<GalleryPage> signs_page() { return std::make_unique<SignsPage>(); }
