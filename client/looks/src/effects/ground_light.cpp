/*
 * Makes flat discs of light that lie on the ground round a lamp, singly or as a swarm. They share
 * one mesh and one material of two passes: the first marks in the stencil where ground covers a
 * sunken disc, the second adds light there. Strength is therefore common to all of them, while a
 * single light keeps its colour and reach on its node.
 */
#include "client/effects/ground_light.h"

#include "client/models/model_parts.h"
#include "scene/shapes.h"

namespace {

constexpr std::uint32_t LAYER = 1U << 20;  // which cameras leave out by themselves
constexpr unsigned char MARK = 2;
// The disc lies below the feet of lamps, and reaches over sand and water beside it. Where no ground hides a second one
// below it, it hangs over an edge.
constexpr float OVER_GROUND = 0.045f, DEEPEST = 0.34f;
constexpr float SPARE = 1.3f;  // seen from aslant, the second one lies behind the first

const std::shared_ptr<Mesh>& disc() {
    static const auto plane = [] {
        Surface surface = Shapes::plane(glm::vec2(2 * SPARE))->surfaces()[0];
        // The plane is 1.3 times wider than the light, so its picture coordinates are stretched
        // round the middle by as much: 1 becomes 1.15, and the gradient still ends at radius 1.
        for (glm::vec2& uv : surface.uvs) uv = (uv - 0.5f) * SPARE + 0.5f;
        return Mesh::make(std::move(surface));
    }();
    return plane;
}

const std::shared_ptr<PlainMaterial>& paint() {
    static const auto light = [] {
        auto ground = PlainMaterial::unlit(Colour().with_alpha(0), Blending::ALPHA);
        // The marks must be set before the light reads them, hence -16 here and -15 below,
        // although this pass hangs on the other one.
        ground->priority = -16;
        // Passes where something nearer already hides the sunken disc; with alpha 0 it leaves a
        // mark but no colour.
        ground->depth_test = DepthTest::FARTHER;
        ground->stencil = {Stencil::SET, MARK};
        ground->grow = -DEEPEST;
        auto made = PlainMaterial::unlit({}, Blending::ADD);
        made->priority = -15;
        made->stencil = {Stencil::ONLY_WHERE, MARK};
        made->grow = OVER_GROUND;
        made->texture = Texture::make(radial_gradient(64, 64,
                                                      {{0, Colour().with_alpha(0.5f)},
                                                       {0.35f, Colour().with_alpha(0.28f)},
                                                       {0.7f, Colour().with_alpha(0.08f)},
                                                       {1, Colour().with_alpha(0)}}));
        made->next_pass = ground;
        return made;
    }();
    return light;
}

}  // namespace

std::unique_ptr<MeshNode> GroundLight::make(const Colour& colour, float reach) {
    auto light = std::make_unique<MeshNode>(disc(), paint());
    light->set_name("GroundLight");
    light->set_scale({reach, 1, reach});
    light->tint = colour;
    light->layers = LAYER;
    return light;
}

std::unique_ptr<MeshNode> GroundLight::of(const Node& model) {
    const auto* const lamp = model.offers<ModelParts::Shines>();
    return lamp && lamp->light_reach() > 0 ? make(lamp->light_colour(), lamp->light_reach()) : nullptr;
}

std::unique_ptr<MeshSwarm> GroundLight::swarm(std::size_t count) {
    auto lights = std::make_unique<MeshSwarm>(disc(), count, paint());
    lights->set_name("GroundLights");
    lights->layers = LAYER;
    return lights;
}

// Compares the whole mask, so a visual that is in further layers as well does not count.
bool GroundLight::is_one(const Visual& visual) { return visual.layers == LAYER; }

void GroundLight::set_strength(Camera& camera, float strength) {
    // The paint is shared, so this changes the lights for other cameras too; only the layer bit
    // below belongs to this camera.
    paint()->colour.a = strength;
    camera.layers = strength > 0.01f ? camera.layers | LAYER : camera.layers & ~LAYER;
}
