/*
 * Makes the textures, shaders and materials with which the ground, its falls and its rock skirt
 * are drawn. CellPictures carries the grid to the shaders: show() turns packed cells into three
 * pictures, and the ground material is given those textures. Where the drawer uses the processor,
 * a simpler shader is chosen, and level parts of a floor can be split off under a plainer one
 * still. That choice is the shared flag simple, which warm_up sets, so materials made before it
 * don't follow it. Shaders and fixed textures are made on first use and then shared.
 */
#include "client/ground/ground_look.h"

#include <algorithm>
#include <cmath>

#include "client/ground/floor_arrays.h"
#include "client/ground/ground_atlas.h"
#include "client/ground/ground_heights.h"
#include "client/ground/packed_cells.h"
#include "core/files.h"
#include "core/numbers.h"
#include "scene/scene.h"

namespace {

constexpr int SOFT_SIZE = 32;

// White, with an alpha that depends on how far a pixel is from the middle.
template <class Alpha>
std::shared_ptr<Texture> soft_picture(const Alpha& alpha) {
    Picture picture(SOFT_SIZE, SOFT_SIZE);
    for (int y = 0; y < SOFT_SIZE; ++y)
        for (int x = 0; x < SOFT_SIZE; ++x) {
            // Measured from the pixel's centre, so the picture is symmetrical: columns 0 and 31
            // both lie 15.5 from the middle.
            const double away = std::hypot(x + 0.5 - SOFT_SIZE / 2.0, y + 0.5 - SOFT_SIZE / 2.0);
            // The clamp lets a formula run below 0 or above 1, as soft_disc does in the corners.
            picture.set_colour(x, y, Colour{1, 1, 1, static_cast<float>(std::clamp(alpha(away), 0.0, 1.0))});
        }
    return Texture::make(std::move(picture));
}

// Four kinds of soft unevenness, one for each channel.
const std::shared_ptr<Texture>& noise() {
    static const auto noise = [] {
        constexpr int SIZE = 128;
        Picture all(SIZE, SIZE);
        for (std::size_t channel = 0; channel < 4; ++channel) {
            const Picture one = seamless_noise(SIZE, 8, 3, channel + 1);
            // A pixel takes four bytes, so i - channel is the first byte of the same pixel in the
            // single noise. For channel 2, byte 6 is filled from byte 4.
            for (std::size_t i = channel; i < all.bytes().size(); i += 4) all.bytes()[i] = one.bytes()[i - channel];
        }
        return Texture::make(std::move(all), Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
    }();
    return noise;
}

// The marks go in front of the source, so that their defines already hold when the shader's own
// conditions are read. Without marks the loaded shader is used as it is.
std::shared_ptr<Shader> ground_shader(const std::string& marks) {
    const auto plain = Shader::load("shaders/ground.glsl", Shader::Kind::LIT);
    return marks.empty() ? plain : Shader::make(plain->name, plain->kind, marks + plain->source);
}

// Can be null, so both users test it before they set it.
const std::shared_ptr<Texture>& cliff_face() {
    static const auto face =
        Texture::load("ground/special/cliff-face.png", Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
    return face;
}

const std::shared_ptr<Shader>& full_shader() {
    static const auto shader = ground_shader("");
    return shader;
}
const std::shared_ptr<Shader>& simple_shader() {
    static const auto shader = ground_shader("#define SIMPLE\n#define MATT\n");
    return shader;
}
const std::shared_ptr<Shader>& plain_shader() {
    static const auto shader = ground_shader("#define SIMPLE\n#define MATT\n#define PLAIN\n");
    return shader;
}

// Sets the values that the ground and the falls have in common. The callers add their own
// afterwards.
std::shared_ptr<ShaderMaterial> fed_material(std::shared_ptr<Shader> shader, bool animate,
                                             std::shared_ptr<Texture> cells) {
    const auto material = std::make_shared<ShaderMaterial>(std::move(shader));
    material->values.set("cells", std::move(cells));
    material->values.set("atlas", GroundAtlas::atlas());
    material->values.set("cell_size", Units::CELL_3D);
    material->values.set("atlas_n", GroundAtlas::N);
    material->values.set("lava_hot", GroundLook::LAVA_HOT);
    material->values.set("lava_cool", GroundLook::LAVA_COOL);
    GroundLook::set_animated(material.get(), animate);
    return material;
}

}  // namespace

// Takes four bytes for each cell, so 3 by 2 cells need 24. With another size nothing is changed,
// and the three pictures go on matching each other.
void GroundLook::CellPictures::show(int width, int height, std::vector<std::uint8_t> packed) {
    if (packed.size() != static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4) return;
    // Sides and liquids are worked out from the packed bytes, so both must come before the cells,
    // which move those bytes away.
    sides->set_picture(*Picture::from_bytes(width, height, GroundMesh::pack_sides(packed, width, height)));
    liquids->set_picture(*Picture::from_bytes(width, height, GroundMesh::pack_liquids(packed, width, height)));
    cells->set_picture(*Picture::from_bytes(width, height, std::move(packed)));
}

// Reads simple at the time of the call. A material made earlier keeps the shader it got then.
std::shared_ptr<Material> GroundLook::ground_material_for(int width, int height, bool animate,
                                                          const CellPictures& pictures) {
    if (!USE_TEXTURED_GROUND) return PlainMaterial::vertex_coloured();
    const std::shared_ptr<Texture>& face = cliff_face();
    const auto material = fed_material(simple ? simple_shader() : full_shader(), animate, pictures.cells);
    material->values.set("sides", pictures.sides);
    material->values.set("liquids", pictures.liquids);
    material->values.set("noise", noise());
    material->values.set("grid_size", glm::vec2(width, height));
    material->values.set("level_height", Units::LEVEL_HEIGHT);
    material->values.set("lava_colour", LAVA_COLOUR);
    // The switch is set together with the picture, so the shader isn't told to use a face that
    // didn't load.
    if (face) {
        material->values.set("face_tex", face);
        material->values.set("face_tex_on", 1);
    }
    return material;
}

// Gives null unless the simple shader is in use and the ground has a shader material. drawn_floor
// takes that null as a sign to leave the floor whole.
std::shared_ptr<Material> GroundLook::plain_material_for(const std::shared_ptr<Material>& ground) {
    const auto* const shaded = dynamic_cast<const ShaderMaterial*>(ground.get());
    if (!simple || !shaded) return nullptr;
    // Starts from a copy, so the plain material has the ground's values and differs in its shader.
    const auto plain = std::make_shared<ShaderMaterial>(*shaded);
    plain->shader = plain_shader();
    return plain;
}

// Splits the first surface into shaped and level cells by the cell and side pictures, so show()
// must have filled these for the same grid first. Without a plain material or a surface, the floor
// comes back as it was.
std::shared_ptr<Mesh> GroundLook::drawn_floor(std::shared_ptr<Mesh> floor, const CellPictures& pictures,
                                              const std::shared_ptr<Material>& plain) {
    if (!plain || !floor || floor->surfaces().empty()) return floor;
    auto [shaped, level] =
        GroundMesh::split_plain(floor->surfaces()[0], pictures.cells->picture(), pictures.sides->picture());
    level.material = plain;
    const auto drawn = std::make_shared<Mesh>();
    // A part without points is left out, so a wholly level floor gets one surface instead of two.
    for (Surface* const part : {&shaped, &level})
        if (!part->positions.empty()) drawn->add(std::move(*part));
    return drawn;
}

std::shared_ptr<Material> GroundLook::fall_material_for(bool animate, std::shared_ptr<Texture> cells) {
    // The shader is loaded once, while each call makes a new material with its own cells.
    static const auto shader = Shader::load("shaders/ground_fall.glsl", Shader::Kind::LIT);
    const auto material = fed_material(shader, animate, std::move(cells));
    material->values.set("rock", SKIRT_COLOUR);
    material->values.set("noise", noise());
    return material;
}

std::shared_ptr<Material> GroundLook::skirt_material() {
    static const auto shader = Shader::load("shaders/ground_rock.glsl", Shader::Kind::LIT);
    const auto material = std::make_shared<ShaderMaterial>(shader);
    material->values.set("rock", SKIRT_COLOUR);
    material->values.set("noise", noise());
    if (const auto& face = cliff_face()) material->values.set("face_tex", face);
    return material;
}

const std::shared_ptr<Material>& GroundLook::glow_mask_material() {
    static const std::shared_ptr<Material> material = [] {
        const auto mask = std::make_shared<ShaderMaterial>(Shader::load("shaders/glow_mask.glsl", Shader::Kind::UNLIT),
                                                           Blending::ALPHA);
        mask->priority = -128;
        mask->stencil = {Stencil::SET};
        mask->hazed = false;
        return mask;
    }();
    return material;
}

// Takes other kinds of material and null too: the cast then gives null and nothing happens.
void GroundLook::set_animated(Material* material, bool on) {
    if (auto* const shaded = dynamic_cast<ShaderMaterial*>(material)) shaded->values.set("animate", on ? 1 : 0);
}

const std::shared_ptr<Texture>& GroundLook::soft_puff() {
    // Full up to about 2.5 pixels from the middle (0.15 * 16.5), then fading smoothly to nothing
    // at 16.5, just past the edge of the picture.
    static const auto puff = soft_picture([](double away) { return 1 - Numbers::smooth_step(0.15, 1, away / 16.5); });
    return puff;
}

const std::shared_ptr<Texture>& GroundLook::soft_disc() {
    // Falls with the square of the distance, so it stays fuller than a straight slope: 8 pixels
    // out it is still 1 - 64 / 256 = 0.75. It reaches 0 at 16.
    static const auto disc = soft_picture([](double away) { return 1 - away * away / 256; });
    return disc;
}

void GroundLook::warm_up(SceneDrawer& drawer) {
    // Must come first, because the ground materials below are chosen by it.
    simple = drawer.uses_processor();
    const CellPictures none;
    const auto ground = ground_material_for(1, 1, true, none);
    for (const auto& material : {ground, plain_material_for(ground), fall_material_for(true, none.cells),
                                 skirt_material(), glow_mask_material()})
        if (material) drawer.warm_up(*material);
}
