// Tweens: a bead for each curve, all started together, with the way that it has gone.
#include "manual/page.h"
#include "scene/shapes.h"

namespace {

// One lane for each curve, side by side along x. The marks are placed once with eased, and the
// bead runs over them by a tween with the same curve, so the two agree.
class CurvesPage final : public GalleryPage {
public:
    CurvesPage() : GalleryPage("curves") {}

protected:
    void on_build() override {
        set_stage({0, 0, 0.3f}, 13, 1.1f);
        // Takes EXPO_OUT as the last of the curves. The names must follow the enum's order, one
        // for each, since both are picked by the same number.
        constexpr int COUNT = static_cast<int>(Curve::EXPO_OUT) + 1;
        const char* const names[] = {"linear",    "quad in",    "quad out",  "quad both", "cubic in",
                                     "cubic out", "cubic both", "sine in",   "sine out",  "sine both",
                                     "back in",   "back out",   "back both", "expo out"};
        const auto bead = Shapes::sphere(0.22f, 0.44f), trace = Shapes::box({0.08f, 0.05f, 0.08f});
        for (int i = 0; i < COUNT; ++i) {
            // Centres the lanes about 0: with 14 curves, x runs from -6.5 * 0.85 = -5.525 to
            // 5.525.
            const float x = (static_cast<float>(i) - static_cast<float>(COUNT - 1) / 2) * 0.85f;
            const Colour colour = hex("e0672f").mixed(hex("3f9bd8"), static_cast<float>(i) / COUNT);
            const auto curve = static_cast<Curve>(i);
            // Every second name stands 0.35 nearer the front, so that neighbours don't run into
            // each other.
            explain(names[i], {x, 0, 3.7f + 0.35f * static_cast<float>(i % 2)});
            // One mark for every tenth of the time.
            for (int tenth = 0; tenth <= 10; ++tenth)
                put(trace, PlainMaterial::lit(colour),
                    {x, 0.02f, 3 - 6 * eased(curve, static_cast<float>(tenth) / 10)});
            MeshNode& moving = put(bead, PlainMaterial::lit(colour, 0.4f), {x, 0.3f, 3});
            // Goes from 3 to -3, the same ends as the marks, so marks far apart show where the
            // bead is fast. A round takes 2 + 0.5 + 0.5 + 0.5 = 3.5 seconds for every curve, which
            // keeps the beads in step.
            moving.tween()
                ->to(Drive::position(moving, Drive::Axis::Z), -3, 2, curve)
                .then()
                .wait(0.5)
                .then()
                .to(Drive::position(moving, Drive::Axis::Z), 3, 0.5, Curve::SINE_IN_OUT)
                .then()
                .wait(0.5)
                .loop();
        }
    }
};

}  // namespace

std::unique_ptr<GalleryPage> curves_page() { return std::make_unique<CurvesPage>(); }
