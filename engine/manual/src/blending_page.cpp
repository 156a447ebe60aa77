// What is seen through: every way of blending, priorities, nested shells, and marks that spare a surface.
#include "manual/page.h"
#include "scene/shapes.h"

namespace {

class BlendingPage final : public GalleryPage {
public:
    BlendingPage() : GalleryPage("blending") {}

protected:
    void on_build() override {
        set_stage({0.3f, 1.1f, 0}, 10.5f, 0.25f);
        const auto post = Shapes::box({0.4f, 2.2f, 0.4f});
        const auto pane = Shapes::quad({1.7f, 1.7f});
        const Blending ways[] = {Blending::ALPHA, Blending::ADD, Blending::MULTIPLY};
        const char* const names[] = {"by alpha", "added", "multiplied"};
        for (int i = 0; i < 3; ++i) {
            const float x = static_cast<float>(i) * 2.3f - 4.6f;
            put(post, PlainMaterial::lit(hex("e8dcc0")), {x, 1.1f, -0.4f});
            put(pane, PlainMaterial::unlit(hex("e0602f").with_alpha(0.6f), ways[i]), {x, 1.2f, 0.4f});
            shade({x, 0, -0.4f}, 1.4f);
            explain(names[i], {x, 0, 0.8f});
        }

        // Three shells about one centre, the outermost first in the tree.
        const float sizes[] = {1.0f, 0.72f, 0.4f};
        const char* const colours[] = {"ffd873", "ff9a3c", "fffbe8"};
        for (int i = 0; i < 3; ++i)
            put(Shapes::sphere(sizes[i], sizes[i] * 2),
                PlainMaterial::unlit(hex(colours[i]).with_alpha(i == 2 ? 1.0f : 0.4f), Blending::ALPHA),
                {2.3f, 1.2f, 0});

        // The window marks its place, so the night's veil leaves it bright.
        put(Shapes::box({1.8f, 2, 0.3f}), PlainMaterial::lit(hex("b98d5e")), {4.9f, 1, -0.3f});
        const auto window = PlainMaterial::unlit(hex("ffe28a"), Blending::ALPHA);
        window->priority = -128;
        window->stencil = {Stencil::SET, 1};
        put(Shapes::quad({0.7f, 0.8f}), window, {4.9f, 1.2f, -0.14f});
        const auto veil = PlainMaterial::unlit(hex("8088c8"), Blending::MULTIPLY);
        veil->priority = -100;
        veil->stencil = {Stencil::NOT_WHERE, 1};
        put(Shapes::quad({2.3f, 2.5f}), veil, {4.9f, 1.25f, 0.5f});
        explain("shells about\none centre", {2.3f, 0, 0.8f});
        explain("a mark spares\nthe window", {4.9f, 0, 0.8f});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> blending_page() { return std::make_unique<BlendingPage>(); }
