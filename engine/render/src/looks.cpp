/*
 * Turns a material into a Look, the program, state, textures and per-surface values it is drawn
 * with, and later sets a program up from that Look. of() keeps the Look in the material's own slot
 * and lets one of the _read() overloads fill it; put_on() then binds textures, or for a
 * ShaderMaterial hands over to _set_values(), which sends uniforms through _set() and Packer.
 * Programs for plain materials are shared through _plain, and ids through _known, so materials
 * that differ only in colour or roughness come to the same id.
 */
#include "looks.h"

#include <algorithm>

#include "scene/linear.h"

Looks::Looks(Keeper& keeper) : _keeper(keeper) {}

const Look& Looks::of(const Material& material) {
    Look& look = kept_in<Look>(material.device, _keeper.device);
    // A material is read at most once in a frame: what changes after that reading shows in a later
    // frame.
    if (look.frame == _frame) return look;
    look.frame = _frame;

    const bool solid = material.blending == Blending::SOLID;
    look.state = {material.blending,
                  material.faces,
                  material.depth_test,
                  material.writes_depth.value_or(solid && material.depth_test != DepthTest::OFF),
                  false,
                  false,
                  material.stencil};
    look.flags = (material.hazed ? ShaderSource::HAZED : 0) |
                 (material.blending == Blending::ADD ? ShaderSource::ADDS : 0) |
                 (material.blending == Blending::MULTIPLY ? ShaderSource::MULTIPLIES : 0) |
                 (material.facing == Facing::CAMERA ? ShaderSource::FACES_CAMERA : 0) |
                 (material.facing == Facing::CAMERA_UPRIGHT ? ShaderSource::FACES_UPRIGHT : 0) |
                 (material.constant_size ? ShaderSource::CONSTANT_SIZE : 0);
    // Set here for both kinds of material; the reading of a plain one writes the whole vector
    // again and so repeats it.
    look.emission.w = material.grow;
    if (const auto* plain = dynamic_cast<const PlainMaterial*>(&material))
        _read(*plain, look);
    else if (const auto* own = dynamic_cast<const ShaderMaterial*>(&material))
        _read(*own, look);
    return look;
}

void Looks::_read(const PlainMaterial& material, Look& look) {
    const bool cuts = material.cut_below > 0 && material.blending == Blending::SOLID;
    // The shared white texture counts as none, so such a material gets the program without a
    // picture and binds nothing.
    const auto is_painted = [](const std::shared_ptr<Texture>& texture) {
        return texture && texture != Texture::white();
    };
    const bool pictured = is_painted(material.texture), glowing = is_painted(material.emission_texture);
    const int parts = (material.is_lit ? ShaderSource::LIT : 0) | (cuts ? ShaderSource::CUT : 0) |
                      (pictured ? ShaderSource::PICTURED : 0) | (glowing ? ShaderSource::GLOWING : 0);
    // One program for each combination of parts, begun at its first use and then shared by the
    // plain materials that need the same parts.
    auto& program = _plain[parts];
    if (!program) program = _keeper.begin_program("plain", ShaderSource::plain(parts));
    look.program = program.get();
    if (material.vertex_colours) look.flags |= ShaderSource::VERTEX_COLOURS;
    look.picture = pictured ? _keeper.picture(*material.texture) : 0;
    look.glow = glowing ? _keeper.texture(*material.emission_texture) : 0;
    look.colour = to_linear(material.colour);
    look.surface = {material.roughness, material.metallic, material.cut_below, 0};
    look.emission = glm::vec4(glm::vec3(to_linear(material.emission)) * material.emission_strength, material.grow);
    look.uv_place = {material.texture_scale, material.texture_offset};

    const Device::State& state = look.state;
    // Holds what must be equal for one call. The state is packed into 32 bits, so flags must stay
    // below 256, the stencil mark too, and the enumerations below 4, or they would run into their
    // neighbours. Colour, surface, emission and uv_place are left out since they go with each
    // surface.
    const Key key{
        look.program->id, look.picture, look.glow,
        static_cast<std::uint32_t>(look.flags) | static_cast<std::uint32_t>(state.blending) << 8 |
            static_cast<std::uint32_t>(state.faces) << 10 | static_cast<std::uint32_t>(state.depth_test) << 12 |
            static_cast<std::uint32_t>(state.stencil.use) << 14 | static_cast<std::uint32_t>(state.stencil.mark) << 16 |
            static_cast<std::uint32_t>(state.depth_write) << 24};
    // The next id is used up only when the key is new. Ids are not handed out again after _known
    // was cleared, so an old id cannot come to mean something else.
    const auto [place, is_new] = _known.try_emplace(key, _next_id);
    if (is_new) ++_next_id;
    look.id = place->second;
}

void Looks::_read(const ShaderMaterial& material, Look& look) {
    look.own = &material;
    look.program = material.shader ? &_keeper.program(*material.shader) : nullptr;
    look.flags |= ShaderSource::VERTEX_COLOURS;
    // Given once and kept with the Look, because _set_values() knows by this id whose values a
    // program holds.
    if (!look.id) look.id = _next_id++;
}

void Looks::put_on(const Look& look, KeptProgram& program, const ShaderValues* shared) {
    _keeper.device->use_program(program.id);
    if (look.own) return _set_values(look, program, shared);
    if (look.picture) _keeper.device->bind_texture(program.picture_unit, look.picture);
    if (look.glow) _keeper.device->bind_texture(program.glow_unit, look.glow);
}

void Looks::_set_values(const Look& look, KeptProgram& program, const ShaderValues* shared) {
    const ShaderMaterial& material = *look.own;
    const std::uint32_t shared_version = shared ? shared->version() : 0;
    // Uniforms stay with a program, so they are sent again only if another look used it since or
    // either set of values changed. Ids start at 1, so a fresh program with holds at 0 matches no
    // look.
    const bool holds = program.holds == look.id && program.holds_version == material.values.version() &&
                       program.holds_shared == shared_version;
    program.holds = look.id;
    program.holds_version = material.values.version();
    program.holds_shared = shared_version;
    int unit = ShaderSource::FIRST_FREE_UNIT;
    for (const Device::Uniform& uniform : program.uniforms) {
        const bool sampler = uniform.type == Device::Uniform::SAMPLER;
        // Texture units belong to the device and other draws rebind them, so samplers are bound
        // each time even when the numbers still hold.
        if (holds && !sampler) continue;
        // The material's own value goes before a shared one of the same name.
        const ShaderValue* value = material.values.find(uniform.name);
        if (!value && shared) value = shared->find(uniform.name);
        if (!sampler) {
            _set(uniform, value);
            continue;
        }
        const auto* const texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
        // A missing texture is replaced by white so that the units stay in step: with two samplers
        // and no texture for the first, white takes the first free unit and the second still gets
        // the one after it.
        _keeper.device->bind_texture(unit++, _keeper.texture(texture && *texture ? **texture : *Texture::white()));
    }
}

namespace {

int width_of(Device::Uniform::Type type) {
    switch (type) {
        case Device::Uniform::VEC2:
            return 2;
        case Device::Uniform::VEC3:
            return 3;
        case Device::Uniform::VEC4:
        case Device::Uniform::WHOLE4:
            return 4;
        case Device::Uniform::MAT4:
            return 16;
        default:
            return 1;
    }
}

// Visits a value and lays it out in steps of `width` floats. A vec3 put into a VEC4 uniform copies
// 3 floats and moves on by 4, leaving the last at 0; elements past the end are dropped.
struct Packer {
    std::vector<float>& to;
    std::size_t width;
    std::size_t at = 0;

    void put(const float* from, std::size_t size) {
        if (at < to.size()) std::copy_n(from, std::min(size, width), &to[at]);
        at += width;
    }
    void operator()(float v) { put(&v, 1); }
    void operator()(const glm::vec2& v) { put(&v.x, 2); }
    void operator()(const glm::vec3& v) { put(&v.x, 3); }
    void operator()(const glm::vec4& v) { put(&v.x, 4); }
    void operator()(const Colour& v) { (*this)(to_linear(v)); }
    void operator()(const glm::mat4& v) { put(&v[0].x, 16); }
    // A texture given to a uniform of numbers writes nothing, so the zeros stay.
    void operator()(const std::shared_ptr<Texture>&) {}
    template <class T>
    void operator()(const std::vector<T>& list) {
        for (const T& v : list) (*this)(v);
    }
};

}  // namespace

// A value of another width is cut, or filled up with 0.
void Looks::_set(const Device::Uniform& uniform, const ShaderValue* value) {
    const auto width = static_cast<std::size_t>(width_of(uniform.type)),
               count = static_cast<std::size_t>(uniform.count);
    // Zeroed each time, as the scratch still has the last uniform's numbers. A list of two vec3
    // for a VEC3 uniform of count 4 fills 6 of 12 floats.
    _numbers.assign(width * count, 0);
    if (value) std::visit(Packer{_numbers, width}, *value);
    _keeper.device->set_uniform(uniform, _numbers.data(), uniform.count);
}
