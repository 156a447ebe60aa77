// Shaders of our own: water, a shell of light with its beat, a ring, and a pattern over any mesh.
#include "manual/page.h"
#include "scene/shapes.h"

namespace {

// Compiled once and shared. The three waves have heights 0.5, 0.35 and 0.15, so their sum stays
// within -1 and 1 and moves a corner by 0.05 at most. The normal comes from the difference to two
// points 0.05 away. The foam at the rim divides by 1.5, so it fits a pond of that radius.
const std::shared_ptr<Shader>& water() {
    static const auto shader = Shader::make("pond", Shader::Kind::LIT, R"(
        uniform vec4 deep;
        uniform vec4 foam;
        float waves(vec2 at) {
            return sin(at.x * 2.1 + TIME * 1.3) * 0.5 + sin(at.y * 2.7 - TIME * 1.1 + at.x) * 0.35 +
                   sin((at.x + at.y) * 5.3 + TIME * 2.3) * 0.15;
        }
        void vertex(inout Vertex v) { v.position.y += waves(v.position.xz) * 0.05; }
        void surface(inout Surface s) {
            vec2 at = s.world.xz;
            float here = waves(at);
            s.normal = normalize(vec3(here - waves(at + vec2(0.05, 0.0)), 0.25, here - waves(at + vec2(0.0, 0.05))));
            float rim = smoothstep(0.86, 1.0, length(s.local.xz) / 1.5 + here * 0.04);
            s.colour = mix(deep.rgb, foam.rgb, max(rim, smoothstep(0.55, 0.95, here) * 0.35));
            s.roughness = 0.15;
        }
    )");
    return shader;
}

// The pulse rises until the beat is 0.1, falls until 0.65 and then rests at 0. It is 0 at both
// ends of the beat, so a loop shows no jump. Corners are scaled from the mesh's origin, which
// should be its centre. Alpha follows the square of how far the surface faces the viewer, so the
// shell fades towards its rim.
const std::shared_ptr<Shader>& shell() {
    static const auto shader = Shader::make("shell of light", Shader::Kind::UNLIT, R"(
        uniform vec4 colour;
        uniform float beat;
        float pulse() { return smoothstep(0.0, 0.1, beat) * (1.0 - smoothstep(0.1, 0.65, beat)); }
        void vertex(inout Vertex v) { v.position *= 1.0 + 0.3 * pulse(); }
        void surface(inout Surface s) {
            float facing = max(dot(s.normal, s.view), 0.0);
            s.colour = colour.rgb * (1.0 + pulse());
            s.alpha = colour.a * facing * facing * (1.0 + pulse());
        }
    )");
    return shader;
}

// Cuts the mesh's own space into cells a third of a unit wide, with a round spot in the middle of
// each. Since it works from positions, a mesh needs no texture coordinates for it.
const std::shared_ptr<Shader>& tint() {
    static const auto shader = Shader::make("tint", Shader::Kind::LIT, R"(
        uniform vec4 colour;
        uniform vec4 tone;
        void surface(inout Surface s) {
            vec3 cell = fract(s.local * 3.0) - 0.5;
            float spot = smoothstep(0.36, 0.32, length(cell));
            s.colour = mix(colour.rgb, tone.rgb, spot);
        }
    )");
    return shader;
}

class ShadersPage final : public GalleryPage {
public:
    ShadersPage() : GalleryPage("shaders") {}

protected:
    void on_build() override {
        set_stage({0, 0.8f, 0}, 10, 0.42f);

        const auto pond = std::make_shared<ShaderMaterial>(water());
        pond->values.set("deep", hex("1f7fc4"));
        pond->values.set("foam", hex("e8f6ff"));
        // Divided finely because the waves move corners alone: a sheet of few corners would stay
        // flat. It is a copy, so it can be reshaped below.
        Surface sheet = Shapes::plane({3, 3}, 48, 48)->surfaces()[0];
        for (glm::vec3& at : sheet.positions) {  // the square becomes round
            // Pulls each square around the centre into a circle. The corner {1.5, 1.5} has side
            // 1.5 and length 2.12, so it shrinks by 0.71 to {1.06, 1.06}, at radius 1.5. The
            // centre has length 0 and is left alone, as it would divide by zero.
            const float side = std::max(std::abs(at.x), std::abs(at.z)), length = glm::length(at);
            if (length > 0) at *= side / length;
        }
        put(Mesh::make(sheet), pond, {-3, 0.08f, 0});

        put(Shapes::sphere(0.24f, 0.48f), PlainMaterial::unlit(hex("fff8d2")), {0, 1.2f, 0});
        for (const float radius : {0.5f, 1.0f}) {
            // Each shell needs its own material, because the values are kept there: the inner one
            // gets alpha 0.6, the outer 0.35.
            const auto light = std::make_shared<ShaderMaterial>(shell(), Blending::ADD);
            light->values.set("colour", hex("ffdc73").with_alpha(radius > 0.7f ? 0.35f : 0.6f));
            put(Shapes::sphere(radius, radius * 2, 40, 20), light, {0, 1.2f, 0});
            // Both tweens start together and last 1.4, so the two shells beat as one.
            tween()->from_to(Drive::value<float>(light, "beat"), 0, 1, 1.4).loop();
        }

        const auto spots = std::make_shared<ShaderMaterial>(tint());
        spots->values.set("colour", hex("e2b12c"));
        spots->values.set("tone", hex("433410"));
        MeshNode& body = put(Shapes::cylinder(0.35f, 0.6f, 1.4f), PlainMaterial::lit(), {3, 0.7f, 0});
        MeshNode& head = body.make<MeshNode>(Shapes::sphere(0.45f, 0.9f), PlainMaterial::lit());
        // Relative to the body, whose centre is at 0.7, so the head's centre comes to 1.75 above
        // the floor.
        head.set_position({0, 1.05f, 0});
        // One material lies over both parts, while each keeps its own lit one beneath.
        for (MeshNode* part : {&body, &head}) part->set_overlay(spots);
        shade({3, 0, 0}, 2.2f);
        explain("water: corners and\nlight that move", {-3, 0, 1.9f});
        explain("a shell of light, whose\nbeat a tween drives", {0, 0, 1.9f});
        explain("a pattern laid\nover any mesh", {3, 0, 1.9f});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> shaders_page() { return std::make_unique<ShadersPage>(); }
