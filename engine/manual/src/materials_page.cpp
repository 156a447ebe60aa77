// What the ready-made material can do.
#include "manual/page.h"
#include "scene/shapes.h"

namespace {

// Two rows of six balls compare roughness and metal; a third row in front shows one feature per
// ball.
class MaterialsPage final : public GalleryPage {
public:
    MaterialsPage() : GalleryPage("materials") {}

protected:
    void on_build() override {
        set_stage({0, 0.5f, -0.4f}, 8.8f, 0.5f);
        const auto ball = Shapes::sphere(0.62f, 1.24f, 40, 20);
        // From smooth to rough, matt above and metal below.
        for (int i = 0; i < 6; ++i) {
            // Six places 1.5 apart, from -3.75 to 3.75, centred on 0. The front row writes the
            // same places out by hand, so the two must change together.
            const float x = static_cast<float>(i) * 1.5f - 3.75f;
            for (const float metallic : {0.0f, 1.0f}) {
                // Roughness climbs from 0.1 in steps of 0.18 and ends at 0.1 + 0.9 = 1.
                const auto material =
                    PlainMaterial::lit(hex(metallic > 0 ? "e8b84a" : "d0503a"), 0.1f + 0.18f * static_cast<float>(i));
                material->metallic = metallic;
                put(ball, material, {x, 0.65f, metallic > 0 ? -0.6f : -2.2f});
            }
        }

        const auto stone = PlainMaterial::lit({}, 0.9f);
        stone->texture =
            Texture::make(seamless_noise(128, 8, 4, 7), Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
        // The picture is laid three times around and twice down, which needs both the repeating
        // edge and noise without seams; otherwise the joins would show.
        stone->texture_scale = {3, 2};
        put(ball, stone, {-3.75f, 0.65f, 1.2f});

        const auto glowing = PlainMaterial::lit(hex("20202a"));
        glowing->emission = hex("40c8ff");
        glowing->emission_strength = 1.2f;
        put(ball, glowing, {-2.25f, 0.65f, 1.2f});

        const auto outline = PlainMaterial::unlit(hex("ffffff"));
        // Drawn as a second pass, swollen by 0.07 and with its backs alone. The ball in front
        // hides the middle, and what remains is a white rim.
        outline->faces = Faces::BACK;
        outline->grow = 0.07f;
        const auto chosen = PlainMaterial::lit(hex("4f9d5b"));
        chosen->next_pass = outline;
        put(ball, chosen, {-0.75f, 0.65f, 1.2f});

        MeshNode& struck = put(ball, PlainMaterial::lit(hex("7a52c7")), {0.75f, 0.65f, 1.2f});
        struck.flash = hex("fff2d8").with_alpha(0.65f);

        // A copy, because the ball's mesh is shared with the other nodes and must keep its corners
        // uncoloured.
        Surface striped = ball->surfaces()[0];
        // Adding 2 keeps the number positive, so rounding towards zero makes no double band around
        // the middle. At y = 0 it gives 12, even and red; at y = 0.2 it gives 13, odd and cream.
        for (const glm::vec3& at : striped.positions)
            striped.colours.push_back(hex(static_cast<int>((at.y + 2) * 6) % 2 ? "f3e9d2" : "c8553d"));
        put(Mesh::make(striped), PlainMaterial::vertex_coloured(0.6f), {2.25f, 0.65f, 1.2f});

        put(ball, PlainMaterial::lit(hex("4fb0c6")), {3.75f, 0.65f, 1.2f}).tint = Colour{1, 1, 1, 0.45f};

        // In the order of the front row from left to right, since the loop below places the words
        // by index.
        const char* const words[] = {"textured", "glowing", "with an outline", "a flash", "coloured corners", "faded"};
        for (int i = 0; i < 6; ++i) {
            const float x = static_cast<float>(i) * 1.5f - 3.75f;
            explain(words[i], {x, 0, 2.1f});
            for (const float z : {-2.2f, -0.6f, 1.2f}) shade({x, 0, z}, 1.7f);
        }
        explain("from smooth to rough, matt and metal", {0, 1.8f, -2.4f});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> materials_page() { return std::make_unique<MaterialsPage>(); }
