// Textures: how they are sampled, pictures made at run time, and what can be done to a picture.
#include "manual/page.h"
#include "scene/shapes.h"

namespace {

// Hangs up to ten small boards in two rows of five, each with a texture and a caption, built once
// in on_build. Textures come from a picture drawn by letters, from gradients and noise computed on
// the spot, and from a file. Everything passes through show, which turns row and column into a
// place and gives the board its own material.
class TexturesPage final : public GalleryPage {
public:
    TexturesPage() : GalleryPage("textures") {}

protected:
    void on_build() override {
        set_stage({0, 1.6f, 0}, 8.6f, 0.08f);
        using enum Texture::Sampling;
        using enum Texture::Edge;

        const Picture flask =
            draw({"...ww...", "...ww...", "...gg...", "..g..g..", ".gpppwg.", ".gppppg.", ".gppppg.", "..gggg.."});
        show(0, 0, "nearest", Texture::make(flask, NEAREST));
        show(0, 1, "linear", Texture::make(flask, LINEAR));
        // With a scale of 3 the coordinates run past the picture's edge, which is where REPEAT and
        // CLAMP differ: three by three copies here, drawn-out border pixels on the next board.
        show(0, 2, "repeated", Texture::make(flask, NEAREST, REPEAT), 3);
        show(0, 3, "clamped", Texture::make(flask, NEAREST, CLAMP), 3);

        const std::vector<ColourStop> dusk = {{0, hex("2b2540")}, {0.6f, hex("d0503a")}, {1, hex("ffd873")}};
        show(1, 0, "a gradient", Texture::make(linear_gradient(64, 64, dusk, true)));
        // The outer stop has alpha 0, so the board fades out towards its rim; show blends by alpha
        // for this.
        show(1, 1, "from the\nmiddle",
             Texture::make(radial_gradient(64, 64, {{0, hex("ffd873")}, {1, hex("d0503a").with_alpha(0)}})));
        show(1, 2, "noise with-\nout a seam", Texture::make(seamless_noise(64, 4, 4, 2), LINEAR, REPEAT), 2);

        const auto ground = Texture::load("ground/earth/lake.jpg");
        // The three boards after this need the file. Without it the page keeps the seven made
        // before.
        if (!ground) return;
        show(1, 3, "a file", ground);
        show(0, 4, "made smaller", Texture::make(ground->picture().resized(20, 20), NEAREST));
        // The adjustment works in place, so it gets a Picture of its own and the board with the
        // plain file stays as it was.
        Picture bright = ground->picture();
        bright.adjust(1.25f, 1.3f, 1.6f);
        show(1, 4, "brighter, more\ncolourful", Texture::make(bright));
    }

private:
    // A letter for each pixel.
    static Picture draw(const std::vector<std::string_view>& rows) {
        // The first row sets the width, so there must be at least one row, and none may be shorter
        // than the first.
        Picture made(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()));
        for (int y = 0; y < made.height(); ++y)
            for (int x = 0; x < made.width(); ++x) {
                const char letter = rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)];
                if (letter != '.')
                    made.set_colour(x, y, hex(letter == 'w' ? "fdf6e6" : letter == 'p' ? "a35bc4" : "7ab8e8"));
            }
        return made;
    }

    void show(int row, int column, const char* words, const std::shared_ptr<Texture>& texture, float times = 1) {
        // Column 2 is the middle: columns 0 to 4 stand at x from -4.1 to 4.1, and the rows at
        // heights 2.9 and 0.7.
        const glm::vec3 at(static_cast<float>(column - 2) * 2.05f, 2.9f - 2.2f * static_cast<float>(row), 0);
        const auto paint = PlainMaterial::unlit({}, Blending::ALPHA);
        paint->texture = texture;
        paint->texture_scale = glm::vec2(times);
        put(Shapes::quad({1.6f, 1.6f}), paint, at);
        explain(words, at - glm::vec3(0, 0.86f, 0));
    }
};

}  // namespace

std::unique_ptr<GalleryPage> textures_page() { return std::make_unique<TexturesPage>(); }
