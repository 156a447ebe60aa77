// Views off the screen: a live one on a board and in a corner, and a still with a clear background.
#include "manual/page.h"
#include "render/renderer.h"
#include "scene/shapes.h"

namespace {

// Shows small scenes that are rendered into textures of their own. The live view's texture is used
// twice, on a board in the world and in a flat drawing in the corner of the screen, while the
// still is drawn once and stands as a cut-out. on_build makes the views first, since the materials
// take their textures. The corner is lent to the renderer by pointer, and on_leave takes it back.
class ViewsPage final : public GalleryPage {
public:
    ViewsPage() : GalleryPage("views") {}

protected:
    void on_build() override {
        set_stage({0, 1.3f, 0}, 8.5f, 0.2f);

        _live = &make<View>("live", 480, 320);
        _live->surroundings.colour = hex("ffd9a0");
        _live->surroundings.ambient_strength = 0.5f;
        _live->set_drawing(View::Drawing::WHILE_SEEN);
        _furnish(*_live);

        View& still = make<View>("still", 256, 256);
        still.surroundings.background = Surroundings::Background::CLEAR;
        still.surroundings.ambient_strength = 0.5f;
        still.set_drawing(View::Drawing::ONCE);
        _furnish(still);

        const auto board = PlainMaterial::unlit();
        board->texture = _live->texture();
        // The box is 0.1 thick and centred at -0.06, so its front lies at -0.01, just behind the
        // picture at 0. In one plane the two would flicker.
        put(Shapes::box({3.9f, 2.7f, 0.1f}), PlainMaterial::lit(hex("6b4a2f")), {-1, 1.5f, -0.06f});
        // 3.6 by 2.4 has the same 3 to 2 shape as the view's 480 by 320, so nothing is stretched.
        put(Shapes::quad({3.6f, 2.4f}), board, {-1, 1.5f, 0});

        // The still's background is clear, and only blending by alpha lets the world show through
        // around the stones.
        const auto cut_out = PlainMaterial::unlit({}, Blending::ALPHA);
        cut_out->texture = still.texture();
        cut_out->facing = Facing::CAMERA_UPRIGHT;
        put(Shapes::quad({2.6f, 2.6f}), cut_out, {2.2f, 1.1f, 0.6f});

        explain("a view of another world, live", {-1, 0, 0.4f});
        explain("a still with a clear background", {2.2f, 0, 1});
        if (!renderer) return;
        _corner.size = {1280, 720};
        // The order counts: the dark quad comes before the texture is chosen and lies under the
        // picture. It is 4 wider on each side, which leaves a rim around the 216 by 144 picture.
        _corner.add_quad({1040, 20}, {1264, 172}, hex("1c1426"));
        _corner.use(_live->texture());
        _corner.add_quad({1044, 24}, {1260, 168}, {});
        // The renderer now holds the address of a member, so this must be undone before the page
        // goes.
        renderer->above = {&_corner};
        set_stepping(true);
    }

    void on_leave() override {
        if (renderer) renderer->above.clear();
    }

    void on_step(double seconds) override {
        // The view draws only WHILE_SEEN, so each step reports it as seen.
        _live->seen();
        _top->set_yaw(_top->turn().y + static_cast<float>(seconds));
    }

private:
    void _furnish(View& view) {
        DirectionalLight& sun = view.make<DirectionalLight>();
        sun.set_turn({-0.8f, 0.5f, 0});
        _top = &view.make<Node3D>("top");
        const char* const colours[] = {"c8553d", "3f7fd0", "5fb52e"};
        // The stones get smaller upwards: radii 0.5, 0.4 and 0.3 at heights 0.35, 0.95 and 1.55.
        for (int i = 0; i < 3; ++i) {
            MeshNode& stone = _top->make<MeshNode>(Shapes::sphere(0.5f - 0.1f * static_cast<float>(i), 0.7f, 7, 3),
                                                   PlainMaterial::lit(hex(colours[i]), 0.5f));
            stone.set_position({0, 0.35f + 0.6f * static_cast<float>(i), 0});
        }
        _top->make<MeshNode>(Shapes::torus(0.75f, 0.85f), PlainMaterial::lit(hex("e8b84a"), 0.3f))
            .set_turn({0.5f, 0, 0});
        Camera& camera = view.make<Camera>();
        camera.fov = 0.6f;
        camera.set_position({0, 1.5f, 5.2f});
        camera.look_at({0, 0.75f, 0});
    }

    View* _live = nullptr;
    Node3D* _top = nullptr;  // of the view that was furnished last
    // A member and not a local, because the renderer keeps its address after on_build has
    // returned.
    FlatDrawing _corner;
};

}  // namespace

std::unique_ptr<GalleryPage> views_page() { return std::make_unique<ViewsPage>(); }
