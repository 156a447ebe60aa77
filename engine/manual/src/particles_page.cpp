// Particles: flames, smoke, mist and sparks, each from the same few settings.
#include "manual/page.h"
#include "scene/particles.h"
#include "scene/shapes.h"

namespace {

// White that fades to nothing at the rim, so the colours of the particles alone decide the tone.
// Smoke and mist share the one texture.
std::shared_ptr<Texture> soft_disc() {
    static const auto disc = Texture::make(radial_gradient(32, 32, {{0, {1, 1, 1, 1}}, {1, {1, 1, 1, 0}}}));
    return disc;
}

// Four stands side by side, each a few plain shapes with one emitter. The private functions set up
// the emitters; on_build() hands them to the scene and places them.
class ParticlesPage final : public GalleryPage {
public:
    ParticlesPage() : GalleryPage("particles") {}

protected:
    void on_build() override {
        set_stage({0, 0.95f, 0}, 6.6f, 0.26f);
        const auto wood = PlainMaterial::lit(hex("5a3d28"));
        // Four logs lean by 1.25 radians, about 72 degrees, and are turned by 0, 0.8, 1.6 and 2.4
        // to make a pile.
        for (int i = 0; i < 4; ++i)
            put(Shapes::cylinder(0.07f, 0.09f, 0.9f, 8), wood, {-3, 0.16f, 0})
                .set_turn({1.25f, static_cast<float>(i) * 0.8f, 0});
        add(flames()).set_position({-3, 0.2f, 0});
        explain("flames: small meshes", {-3, 0, 0.9f});

        // A cylinder of four sides serves as a square chimney. Half its height of 0.7 lifts it
        // onto the floor, and the smoke starts at 0.75, just above its top.
        put(Shapes::cylinder(0.3f, 0.36f, 0.7f, 4), PlainMaterial::lit(hex("8a5a4a")), {-1, 0.35f, 0})
            .set_turn({0, 0.6f, 0});
        add(smoke()).set_position({-1, 0.75f, 0});
        explain("smoke: soft pictures", {-1, 0, 0.9f});

        const auto water = PlainMaterial::unlit(hex("7ab8e8").with_alpha(0.7f), Blending::ALPHA);
        put(Shapes::quad({0.9f, 2.4f}), water, {1, 1.2f, 0});
        // Slightly in front of the sheet of water, which stands at z = 0, so the mist does not
        // start inside it.
        add(mist()).set_position({1, 0.45f, 0.15f});
        explain("mist, from a line", {1, 0, 0.9f});

        put(Shapes::cylinder(0.25f, 0.6f, 0.5f, 12), PlainMaterial::lit(hex("4d4653")), {3, 0.25f, 0});
        explain("sparks: one burst,\nagain and again", {3, 0, 0.9f});
        Particles& sparks = add(eruption());
        sparks.set_position({3, 0.55f, 0});
        // The signal belongs to the same object that the reference names, so the handler cannot
        // outlive it. It relies on eruption() turning endless off: a stream without an end has no
        // last spark.
        sparks.ended.connect(sparks, [&sparks] { sparks.start(); });
    }

private:
    // Small balls, stretched upright and glowing, that shrink as they cool.
    static std::unique_ptr<Particles> flames() {
        auto look = PlainMaterial::unlit({}, Blending::ALPHA);
        look->emission = hex("ff731a");
        look->emission_strength = 0.4f;
        auto made = std::make_unique<Particles>(Shapes::sphere(0.5f, 1.7f, 6, 3), look);
        made->count = 48;
        made->life = 0.7f;
        made->box = {0.3f, 0.08f, 0.3f};
        made->spread = glm::radians(18.0f);
        made->speed = {1.2f, 1.8f};
        made->size = {0.16f, 0.32f};
        // Pairs of a share of the life and a factor on the size: a flame of 0.32 ends at 0.32 *
        // 0.2 = 0.064.
        made->set_growth({{0, 1}, {1, 0.2f}});
        // Alpha reaches 0 at the end of the life, so a flame fades out instead of vanishing at
        // once.
        made->set_colours(
            {{0, hex("ffe680")}, {0.5f, hex("ff7a1a").with_alpha(0.9f)}, {1, hex("b0210f").with_alpha(0)}});
        return made;
    }

    static std::unique_ptr<Particles> smoke() {
        auto made = std::make_unique<Particles>(soft_disc());
        made->count = 12;
        made->life = 3;
        made->head_start = 3;  // the plume stands from the first picture on
        made->spread = glm::radians(12.0f);
        made->speed = {0.5f, 0.8f};
        made->size = {0.5f, 0.7f};
        // Smoke spreads as it rises: a puff of 0.7 begins at 0.315 and ends at 1.12, while its
        // alpha sinks to 0.
        made->set_growth({{0, 0.45f}, {1, 1.6f}});
        made->set_colours({{0, hex("6a6470").with_alpha(0.8f)}, {1, hex("a8a2b0").with_alpha(0)}});
        return made;
    }

    static std::unique_ptr<Particles> mist() {
        auto made = std::make_unique<Particles>(soft_disc());
        made->count = 16;
        made->life = 2.6f;
        // As long as the life, as with the smoke, so the mist is already there when the page
        // opens. Change the two together.
        made->head_start = 2.6f;
        // Extent along x alone makes the source a line, lying along the foot of the water.
        made->box = {0.4f, 0, 0};
        // Mostly towards +z, away from the sheet, sinking 0.3 for each 1 forward.
        made->direction = {0, -0.3f, 1};
        made->spread = glm::radians(40.0f);
        made->speed = {0.2f, 0.45f};
        made->size = {0.5f, 0.8f};
        made->set_growth({{0, 0.5f}, {1, 1.8f}});
        made->set_colours({{0, hex("e0f0ff").with_alpha(0.5f)}, {1, hex("ccdfff").with_alpha(0)}});
        return made;
    }

    // One burst that falls back. Here it is sent off again as soon as the last spark is gone.
    static std::unique_ptr<Particles> eruption() {
        auto made = std::make_unique<Particles>(Shapes::sphere(0.5f, 1, 6, 3), PlainMaterial::unlit(hex("ffae40")));
        made->count = 24;
        made->life = 0.9f;
        made->endless = false;
        made->burst = 0.9f;
        made->spread = glm::radians(35.0f);
        made->speed = {2.2f, 4};
        // Strong enough to bring slow sparks down within their life of 0.9: one shot straight up
        // at 2.2 turns after 0.37 and ends 0.45 below its start. The emitter stands at 0.55, so
        // that is just above the floor.
        made->gravity = {0, -6, 0};
        made->size = {0.06f, 0.14f};
        return made;
    }
};

}  // namespace

std::unique_ptr<GalleryPage> particles_page() { return std::make_unique<ParticlesPage>(); }
