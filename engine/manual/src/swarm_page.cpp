// One mesh at six thousand places, drawn in one call and moved by its shader alone.
#include <cmath>

#include "core/random.h"
#include "manual/page.h"
#include "scene/mesh_builder.h"
#include "scene/shapes.h"

namespace {

// A blade of grass: three triangles that grow narrow.
std::shared_ptr<Mesh> blade() {
    // The nine corners below make three triangles, two for the lower part up to 0.3 and one for
    // the tip. Each corner's colour is mixed by its height: 0 keeps the grey root, 0.3 gives about
    // 0.55 of the way, and the tip at 0.55 gets all of the other colour.
    MeshBuilder build;
    const glm::vec3 left(-0.035f, 0, 0), right(0.035f, 0, 0), tip(0, 0.55f, 0.08f);
    const glm::vec3 high_left(-0.025f, 0.3f, 0.02f), high_right(0.025f, 0.3f, 0.02f);
    build.set_normal({0, 1, 0});
    const Colour root{0.45f, 0.45f, 0.45f, 1};
    const auto corner = [&](const glm::vec3& at) {
        build.set_colour(root.mixed({}, at.y / 0.55f));
        build.add_corner(at);
    };
    for (const glm::vec3* at :
         {&left, &high_left, &right, &right, &high_left, &high_right, &high_left, &tip, &high_right})
        corner(*at);
    return build.finish();
}

class SwarmPage final : public GalleryPage {
public:
    SwarmPage() : GalleryPage("swarm") {}

protected:
    void on_build() override {
        set_stage({0, 0.2f, 0}, 9, 0.38f);
        child<MeshNode>("floor")->set_material(PlainMaterial::lit(hex("3a5a34")));
        // MODEL[3] is the place of the blade itself, so neighbours sway nearly together and the
        // gust runs over the field. The push grows with the square of the height above the root:
        // the foot stays put, and at 0.55 the factor is 0.55 * 0.55 * 0.6, about 0.18.
        const auto wind = std::make_shared<ShaderMaterial>(Shader::make("grass", Shader::Kind::LIT, R"(
            void world(inout Vertex v) {
                vec3 root = MODEL[3].xyz;
                float gust = sin(TIME * 1.7 + root.x * 0.9 + root.z * 0.6) + 0.4 * sin(TIME * 4.1 + v.custom.x);
                float high = v.position.y - root.y;
                v.position.xz += vec2(0.9, 0.35) * gust * high * high * 0.6;
            }
            void surface(inout Surface s) { s.normal = vec3(0.0, 1.0, 0.0); }
        )"));
        // A blade is flat and turned at random, so many show their back.
        wind->faces = Faces::BOTH;
        constexpr std::size_t COUNT = 6000;
        MeshSwarm& grass = make<MeshSwarm>(blade(), COUNT, wind);
        Random random(3);
        for (std::size_t i = 0; i < COUNT; ++i) {
            // The root spreads the blades evenly over a disc of radius 5. Without it they would
            // crowd in the middle; with it a draw of 0.25 lands at 2.5, and a quarter of the
            // blades fill the inner quarter of the area.
            const float turn = static_cast<float>(random.real(0, 6.28)),
                        far = std::sqrt(static_cast<float>(random.real())) * 5;
            // Blades shrink outwards: the second factor is 1.15 in the middle and 0.65 at the rim.
            const float size = static_cast<float>(random.real(0.6, 1.4)) * (1.15f - far * 0.1f);
            grass.place(i, placement({std::sin(turn) * far, 0, std::cos(turn) * far},
                                     {0, static_cast<float>(random.real(0, 6.28)), 0}, glm::vec3(size)));
            const Colour colour = hex("5f9e3f").mixed(hex("c3c65a"), static_cast<float>(random.real()));
            grass.set_colour(i, colour);
            // The shader reads this as v.custom.x, the phase of the quicker wave, so that
            // neighbours don't tremble in step.
            grass.set_custom(i, {random.real(0, 6.28), 0, 0, 0});
        }
        put(Shapes::sphere(0.9f, 1.3f, 9, 5), PlainMaterial::lit(hex("8d8797")), {0.8f, 0.3f, -0.6f});
    }
};

}  // namespace

std::unique_ptr<GalleryPage> swarm_page() { return std::make_unique<SwarmPage>(); }
