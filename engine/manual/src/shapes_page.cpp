// Every primitive, its fronts in the first row and its inside behind it.
#include "manual/page.h"
#include "scene/shapes.h"

namespace {

// Puts each mesh on the stage twice, with the same turn: in front as it is, and behind with its
// backs alone.
class ShapesPage final : public GalleryPage {
public:
    ShapesPage() : GalleryPage("shapes") {}

protected:
    void on_build() override {
        set_stage({0, 0.8f, 0}, 14, 0.42f);
        // Shapes, colours and names are matched by index, and the loop counts to 9, so a new shape
        // needs an entry in each of them and a higher count.
        const std::shared_ptr<Mesh> shapes[] = {
            Shapes::box({1.2f, 1.2f, 1.2f}),
            Shapes::sphere(0.7f, 1.4f),
            Shapes::sphere(0.6f, 1.6f, 4, 1),
            Shapes::cylinder(0.3f, 0.7f, 1.4f),
            Shapes::tube(0.6f, 0.6f, 1.2f),
            Shapes::torus(0.35f, 0.75f),
            Shapes::disc(0.75f),
            Shapes::quad({1.3f, 1.3f}),
            Shapes::pyramid({1.3f, 1.3f, 1.3f}),
        };
        const char* const colours[] = {"e2b12c", "e0672f", "cf4a6a", "a35bc4", "5f6fd6",
                                       "3f9bd8", "35b59b", "6fbf4b", "c9d153"};
        const char* const names[] = {"box",  "sphere", "4 segments,\n1 ring", "cylinder", "tube", "torus", "disc",
                                     "quad", "pyramid"};
        for (int i = 0; i < 9; ++i) {
            // Index 4 stands in the middle; the row runs from -7 to 7.
            const float x = static_cast<float>(i - 4) * 1.75f;
            const Colour colour = hex(colours[i]);
            const auto front = PlainMaterial::lit(colour, 0.55f);
            // Which faces are drawn is a matter of the material, so the two copies can share a
            // mesh but not this.
            const auto inside = PlainMaterial::lit(colour, 0.9f);
            inside->faces = Faces::BACK;
            // The torus and the disc, 5 and 6, lie flat by nature and are tipped further to show
            // their form.
            for (MeshNode* shape : {&put(shapes[i], front, {x, 1, 1.2f}), &put(shapes[i], inside, {x, 1, -2})})
                shape->set_turn({i == 5 || i == 6 ? 0.7f : 0.15f, 0.5f, 0});
            shade({x, 0, 1.2f}, 2.2f);
            shade({x, 0, -2}, 2.2f);
            explain(names[i], {x, 0, 2.4f});
        }
        explain("the same from within: backs alone are drawn", {0, 2.3f, -2.4f});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> shapes_page() { return std::make_unique<ShapesPage>(); }
