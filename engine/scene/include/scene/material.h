// Materials: how a surface is painted. Plain data, read anew every frame.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/colour.h"
#include "core/value.h"
#include "scene/shader.h"
#include "scene/shader_values.h"
#include "scene/texture.h"
#include "scene/tween.h"

enum class Blending : unsigned char { SOLID, ALPHA, ADD, MULTIPLY };
enum class Faces : unsigned char { FRONT, BACK, BOTH };                   // which are drawn
enum class DepthTest : unsigned char { OFF, NEARER, FARTHER };            // against what stands there already
enum class Facing : unsigned char { AS_PLACED, CAMERA, CAMERA_UPRIGHT };  // keeps the node's own scale

struct Stencil {
    enum Use : unsigned char { NONE, SET, ONLY_WHERE, NOT_WHERE };
    Use use = NONE;
    unsigned char mark = 1;
};

class Material {
public:
    virtual ~Material() = default;
    virtual std::shared_ptr<Material> copy() const = 0;

    std::string name;
    Blending blending = Blending::SOLID;  // all but SOLID are drawn after, sorted
    int priority = 0;                     // −128 to 127, the lowest first; then from far to near
    Faces faces = Faces::FRONT;
    DepthTest depth_test = DepthTest::NEARER;
    std::optional<bool> writes_depth;  // unless it is told, what is solid and tested does
    Stencil stencil;
    Facing facing = Facing::AS_PLACED;
    bool constant_size = false;  // on the screen, as if one unit away
    bool hazed = true;
    float grow = 0;                       // outwards along the normals, in the mesh's own units
    std::shared_ptr<Material> next_pass;  // draws the surface once more

    mutable OnDevice::Slot device;  // for the renderer

protected:
    Material() = default;
    Material(const Material&) = default;
};

// The ready-made material: colour × texture, and × vertex colour on request.
class PlainMaterial final : public Material {
public:
    PlainMaterial() = default;
    explicit PlainMaterial(const Colour& colour) : colour(colour) {}
    static std::shared_ptr<PlainMaterial> lit(const Colour& colour = {}, float roughness = 1);
    static std::shared_ptr<PlainMaterial> unlit(const Colour& colour = {}, Blending blending = Blending::SOLID);
    static std::shared_ptr<PlainMaterial> vertex_coloured(float roughness = 1);
    std::shared_ptr<Material> copy() const override { return std::make_shared<PlainMaterial>(*this); }

    bool is_lit = true;
    Colour colour;
    bool vertex_colours = false;  // off, so that an outline or a flash has one colour on any mesh
    std::shared_ptr<Texture> texture;
    glm::vec2 texture_scale{1};
    glm::vec2 texture_offset{0};
    float roughness = 1;
    float metallic = 0;
    Colour emission{0, 0, 0, 1};
    float emission_strength = 1;
    std::shared_ptr<Texture> emission_texture;
    float cut_below = 0;  // pixels with less alpha are left out
};

// A material with a shader of our own.
class ShaderMaterial final : public Material {
public:
    explicit ShaderMaterial(std::shared_ptr<Shader> shader, Blending how = Blending::SOLID)
        : shader(std::move(shader)) {
        blending = how;
    }
    std::shared_ptr<Material> copy() const override { return std::make_shared<ShaderMaterial>(*this); }

    std::shared_ptr<Shader> shader;
    ShaderValues values;  // what is not set here comes from the world's shared values, else it is 0
};

namespace Drive {

Driven<Colour> colour(const std::shared_ptr<PlainMaterial>& material);
Driven<float> alpha(const std::shared_ptr<PlainMaterial>& material);
template <class T>
Driven<T> value(const std::shared_ptr<ShaderMaterial>& material, std::string name, T otherwise = {}) {
    return {[material, name, otherwise] { return material->values.get<T>(name, otherwise); },
            [material, name](const T& to) { material->values.set(name, ShaderValue(to)); }};
}

}  // namespace Drive
