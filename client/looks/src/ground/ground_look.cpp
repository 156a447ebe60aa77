#include "client/ground/ground_look.h"

#include <algorithm>
#include <cmath>

#include "client/ground/floor_parts.h"
#include "client/ground/ground_atlas.h"
#include "client/ground/packed_cells.h"
#include "core/numbers.h"
#include "core/text.h"
#include "scene/scene.h"

namespace {

constexpr int SOFT_SIZE = 32;

// White, with an alpha that depends on how far a pixel is from the middle.
template <class Alpha>
std::shared_ptr<Texture> soft_picture(const Alpha& alpha) {
    Picture picture(SOFT_SIZE, SOFT_SIZE);
    for (int y = 0; y < SOFT_SIZE; ++y)
        for (int x = 0; x < SOFT_SIZE; ++x) {
            const double away = std::hypot(x + 0.5 - SOFT_SIZE / 2.0, y + 0.5 - SOFT_SIZE / 2.0);
            picture.set_colour(x, y, Colour{1, 1, 1, static_cast<float>(std::clamp(alpha(away), 0.0, 1.0))});
        }
    return Texture::make(std::move(picture));
}

const std::shared_ptr<Texture>& cliff_face() {
    static const auto face =
        Texture::load("ground/special/cliff-face.jpg", Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
    return face;
}

// What lies in each part of a floor. Its shader knows nothing else.
constexpr std::array<std::string_view, GroundMesh::PARTS> LYING = {"LAND", "LAND", "LAND SLOPES", "WATER",
                                                                   "LAND SLOPES WATER LAVA"};

std::shared_ptr<Shader> floor_shader(std::size_t part, bool simple) {
    const auto whole = Shader::load("shaders/ground.glsl", Shader::Kind::LIT);
    std::string marks = simple ? "#define SIMPLE\n" : "";
    if (part == GroundMesh::PLAIN) marks += "#define PLAIN\n";
    if (simple || part < GroundMesh::WATER) marks += "#define MATT\n";
    for (const char* const word : {"LAND", "SLOPES", "WATER", "LAVA"})
        marks +=
            Text::format("const bool %s = %s;\n", word, LYING[part].find(word) != std::string::npos ? "true" : "false");
    return Shader::make(whole->name, whole->kind, marks + whole->source);
}

using FloorShaders = std::array<std::shared_ptr<Shader>, GroundMesh::PARTS>;

const FloorShaders& floor_shaders(bool simple) {
    const auto all = [](bool are_simple) {
        FloorShaders shaders;
        for (std::size_t part = 0; part < shaders.size(); ++part) shaders[part] = floor_shader(part, are_simple);
        return shaders;
    };
    static const FloorShaders full = all(false), cheap = all(true);
    return simple ? cheap : full;
}

std::shared_ptr<ShaderMaterial> fed_material(std::shared_ptr<Shader> shader, std::shared_ptr<Texture> cells) {
    const auto material = std::make_shared<ShaderMaterial>(std::move(shader));
    material->values.set("cells", std::move(cells));
    material->values.set("atlas", GroundAtlas::atlas());
    material->values.set("cell_size", Units::CELL_3D);
    material->values.set("atlas_n", GroundAtlas::N);
    material->values.set("lava_hot", GroundLook::LAVA_HOT);
    material->values.set("lava_cool", GroundLook::LAVA_COOL);
    return material;
}

}  // namespace

void GroundLook::CellPictures::show(int width, int height, GroundMesh::PackedArea packed) {
    if (packed.cells.size() != static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4) return;
    sides->set_picture(*Picture::from_bytes(width, height, std::move(packed.sides)));
    liquids->set_picture(*Picture::from_bytes(width, height, std::move(packed.liquids)));
    cells->set_picture(*Picture::from_bytes(width, height, std::move(packed.cells)));
}

GroundLook::FloorPaint::FloorPaint(int width, int height, CellPictures pictures) : _pictures(std::move(pictures)) {
    if (!USE_TEXTURED_GROUND) {
        _materials = {PlainMaterial::vertex_coloured()};
        return;
    }
    const FloorShaders& shaders = floor_shaders(simple);
    const auto material = fed_material(shaders[0], _pictures.cells);
    material->values.set("sides", _pictures.sides);
    material->values.set("liquids", _pictures.liquids);
    material->values.set("noise", GroundLook::noise());
    material->values.set("grid_size", glm::vec2(width, height));
    material->values.set("level_height", Units::LEVEL_HEIGHT);
    material->values.set("lava_colour", LAVA_COLOUR);
    if (const std::shared_ptr<Texture>& face = cliff_face()) {
        material->values.set("face_tex", face);
        material->values.set("face_tex_on", 1);
    }
    for (const auto& shader : shaders) {
        _materials.push_back(std::make_shared<ShaderMaterial>(*material));
        static_cast<ShaderMaterial&>(*_materials.back()).shader = shader;
    }
}

void GroundLook::FloorPaint::put_on(MeshNode& node, const std::shared_ptr<Mesh>& floor) const {
    node.set_mesh(floor);
    node.set_material(nullptr);
    for (std::size_t i = 0; i < floor->surfaces().size(); ++i) {
        const auto* const part =
            std::find(std::begin(GroundMesh::PART_NAMES), std::end(GroundMesh::PART_NAMES), floor->surfaces()[i].name);
        const auto at = static_cast<std::size_t>(part - std::begin(GroundMesh::PART_NAMES));
        node.set_surface_material(i, _materials[std::min(at, _materials.size() - 1)]);
    }
}

void GroundLook::FloorPaint::warm_up(SceneDrawer& drawer) const {
    for (const auto& material : _materials) drawer.warm_up(*material);
}

std::shared_ptr<Material> GroundLook::fall_material_for(std::shared_ptr<Texture> cells) {
    static const auto shader = Shader::load("shaders/ground_fall.glsl", Shader::Kind::LIT);
    const auto material = fed_material(shader, std::move(cells));
    material->values.set("rock", SKIRT_COLOUR);
    material->values.set("noise", GroundLook::noise());
    return material;
}

std::shared_ptr<Material> GroundLook::skirt_material() {
    static const auto shader = Shader::load("shaders/ground_rock.glsl", Shader::Kind::LIT);
    const auto material = std::make_shared<ShaderMaterial>(shader);
    material->values.set("rock", SKIRT_COLOUR);
    material->values.set("noise", GroundLook::noise());
    if (const auto& face = cliff_face()) material->values.set("face_tex", face);
    return material;
}

const std::shared_ptr<Material>& GroundLook::glow_mask_material() {
    static const std::shared_ptr<Material> material = [] {
        const auto mask = std::make_shared<ShaderMaterial>(Shader::load("shaders/glow_mask.glsl", Shader::Kind::UNLIT),
                                                           Blending::ALPHA);
        mask->priority = -128;
        mask->stencil = {Stencil::SET};
        mask->faces = Faces::BOTH;
        mask->hazed = false;
        return mask;
    }();
    return material;
}

const std::shared_ptr<Texture>& GroundLook::noise() {
    static const auto noise = [] {
        constexpr int SIZE = 128;
        Picture all(SIZE, SIZE);
        for (std::size_t channel = 0; channel < 4; ++channel) {
            const Picture one = seamless_noise(SIZE, 8, 3, channel + 1);
            for (std::size_t i = channel; i < all.bytes().size(); i += 4) all.bytes()[i] = one.bytes()[i - channel];
        }
        return Texture::make(std::move(all), Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
    }();
    return noise;
}

const std::shared_ptr<Texture>& GroundLook::soft_puff() {
    static const auto puff = soft_picture([](double away) { return 1 - Numbers::smooth_step(0.15, 1, away / 16.5); });
    return puff;
}

const std::shared_ptr<Texture>& GroundLook::soft_disc() {
    static const auto disc = soft_picture([](double away) { return 1 - away * away / 256; });
    return disc;
}

void GroundLook::warm_up(SceneDrawer& drawer) {
    simple = drawer.uses_processor();
    sparse = false;
    const CellPictures none;
    FloorPaint(1, 1, none).warm_up(drawer);
    for (const auto& material : {fall_material_for(none.cells), skirt_material(), glow_mask_material()})
        drawer.warm_up(*material);
}
