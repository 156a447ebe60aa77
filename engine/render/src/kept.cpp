/*
 * Keeps copies of textures, meshes and shaders on the graphics device, made when they are first
 * asked for and renewed when the version has changed. Each copy is held by the object it belongs
 * to, and knows its device only weakly, so it frees itself only while that device is alive.
 * Programs take two steps: begin_program starts the building, and is_ready finishes it and hands
 * out the texture units.
 */
#include "kept.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "program_watch.h"

KeptTexture::~KeptTexture() {
    const auto device = _device.lock();
    for (const Upload* upload : {&numbers, &picture})
        if (device && upload->id) device->free_texture(upload->id);
}

void KeptMesh::clear() {
    // Without the device there is nothing left to free, and only the list is emptied.
    if (const auto device = _device.lock())
        for (const KeptGeometry& surface : surfaces) device->free_geometry(surface.id);
    surfaces.clear();
}

KeptProgram::~KeptProgram() {
    if (const auto device = _device.lock(); device && id) device->free_program(id);
}

namespace {

// As they are, where nothing is seen through them: a sky is large.
const std::uint8_t* multiplied(const std::vector<std::uint8_t>& bytes, std::vector<std::uint8_t>& into) {
    std::size_t i = 0;
    while (i < bytes.size() && bytes[i + 3] == 255) i += 4;
    // Nothing to multiply, so the caller's own bytes are given back without a copy. Else the
    // result lies in `into` and lasts until that is filled again.
    if (i == bytes.size()) return bytes.data();
    into = bytes;
    for (; i < into.size(); i += 4) {
        const unsigned alpha = into[i + 3];
        if (alpha == 255) continue;
        // Adding 127 rounds to the nearest: 200 at alpha 128 is 25727 / 255, which gives 100.
        for (std::size_t c = i; c < i + 3; ++c) into[c] = static_cast<std::uint8_t>((into[c] * alpha + 127) / 255);
    }
    return into.data();
}

}  // namespace

Device::Id Keeper::texture(const Texture& texture) { return _texture(texture, &KeptTexture::numbers); }

Device::Id Keeper::picture(const Texture& texture) {
    // A picture that is already multiplied by its alpha is the same either way, so one upload
    // serves both.
    return _texture(texture, texture.premultiplied ? &KeptTexture::numbers : &KeptTexture::picture);
}

Device::Id Keeper::_texture(const Texture& texture, KeptTexture::Upload KeptTexture::* which) {
    KeptTexture& kept = kept_in<KeptTexture>(texture.device, device);
    KeptTexture::Upload& wanted = kept.*which;
    if (!wanted.id) wanted.id = device->make_texture();
    // Its content is drawn on the device, so there are no bytes to send.
    if (texture.drawn) return wanted.id;
    if (const PixelRect changed = texture.take_changed(); !changed.empty()) {
        const Picture part = texture.picture().part(changed);
        for (const KeptTexture::Upload* upload : {&kept.numbers, &kept.picture}) {
            // An upload of another version is passed over, as it is filled whole when it is next
            // asked for.
            if (!upload->id || upload->version != texture.version()) continue;
            // What counts is the sampling this upload was filled with, not what the texture asks
            // for now.
            device->change_texture(upload->id, changed,
                                   upload == &kept.picture ? multiplied(part.bytes(), _pixels) : part.bytes().data(),
                                   upload->sampling == Texture::Sampling::MIPMAPPED);
        }
    }
    if (wanted.version == texture.version() && wanted.sampling == texture.sampling && wanted.edge == texture.edge)
        return wanted.id;
    // An empty texture is clear black.
    static constexpr std::uint8_t CLEAR[4] = {0, 0, 0, 0};
    const std::vector<std::uint8_t>& bytes = texture.picture().bytes();
    const bool empty = texture.empty();
    // An empty texture still gets one pixel, so that a shader has something to read.
    device->fill_texture(wanted.id, empty ? 1 : texture.width(), empty ? 1 : texture.height(),
                         empty                      ? CLEAR
                         : &wanted == &kept.picture ? multiplied(bytes, _pixels)
                                                    : bytes.data(),
                         texture.sampling, texture.edge);
    wanted.version = texture.version();
    wanted.sampling = texture.sampling;
    wanted.edge = texture.edge;
    return wanted.id;
}

Device::Id Keeper::drawn_texture(const Texture& texture) { return _texture(texture, &KeptTexture::numbers); }

const KeptMesh& Keeper::mesh(const Mesh& mesh) {
    KeptMesh& kept = kept_in<KeptMesh>(mesh.device, device);
    // The version is noted only after the surfaces are uploaded, so an upload that is broken off
    // is tried again.
    if (kept.version == mesh.version()) return kept;
    kept.clear();
    const glm::vec3 size = mesh.bounds().size();
    const float width = std::max({size.x, size.y, size.z, 0.07f});
    for (const Surface& surface : mesh.surfaces()) {
        kept.surfaces.push_back(_upload(surface));
        // A power of two of the mesh's longest side, from 0 to 15: a side of 1 gives 4, and 10
        // gives 7. The least side of 0.07 gives 0, and keeps ilogb away from a size of zero.
        kept.surfaces.back().width = std::clamp(std::ilogb(width) + 4, 0, 15);
    }
    kept.version = mesh.version();
    return kept;
}

KeptGeometry Keeper::_upload(const Surface& surface) {
    std::vector<Device::Attribute> attributes;
    struct Source {
        const void* from;
        std::size_t size;  // for each corner
        std::size_t step;
    };
    std::vector<Source> sources;
    int stride = 0;
    // Places an attribute behind those before it, the stride so far being its offset: positions,
    // normals and uvs lie at 0, 12 and 24, with a stride of 32. An empty list is left out and
    // takes no room.
    const auto add = [&](int place, int size, Device::Attribute::Type type, const void* from, std::size_t step) {
        if (!from) return;
        const std::size_t bytes = static_cast<std::size_t>(size) * (type == Device::Attribute::SHORTS ? 2 : 4);
        attributes.push_back({place, size, type, stride});
        sources.push_back({from, bytes, step});
        stride += static_cast<int>(bytes);
    };
    const auto data = [](const auto& list, std::size_t skip = 0) {
        return list.empty() ? nullptr : static_cast<const void*>(list.data() + skip);
    };
    using enum Device::Attribute::Type;
    add(ShaderSource::POSITION, 3, FLOATS, data(surface.positions), sizeof(glm::vec3));
    add(ShaderSource::NORMAL, 3, FLOATS, data(surface.normals), sizeof(glm::vec3));
    add(ShaderSource::COLOUR, 4, FLOATS, data(surface.colours), sizeof(Colour));
    add(ShaderSource::UV, 2, FLOATS, data(surface.uvs), sizeof(glm::vec2));
    add(ShaderSource::UV2, 2, FLOATS, data(surface.uvs2), sizeof(glm::vec2));
    const auto each = static_cast<std::size_t>(surface.bones_each);
    // The step covers all bones of a corner, but only four are taken: with 8 bones it is 16 bytes,
    // of which 8 are copied here. The other four follow below, from a start four places further
    // on.
    add(ShaderSource::BONES, 4, SHORTS, data(surface.bones), each * 2);
    add(ShaderSource::WEIGHTS, 4, FLOATS, data(surface.weights), each * 4);
    if (surface.bones_each == 8) {
        add(ShaderSource::BONES_2, 4, SHORTS, data(surface.bones, 4), each * 2);
        add(ShaderSource::WEIGHTS_2, 4, FLOATS, data(surface.weights, 4), each * 4);
    }

    // Every list that is not empty must have an entry for each position, as that many are read
    // from it.
    const std::size_t bytes = surface.positions.size() * static_cast<std::size_t>(stride);
    // Kept from mesh to mesh and never made smaller, so `bytes` and not its size says how much is
    // to be sent.
    if (bytes > _corners.size()) _corners.resize(bytes);
    std::size_t offset = 0;
    for (const Source& source : sources) {
        for (std::size_t i = 0; i < surface.positions.size(); ++i)
            std::memcpy(&_corners[i * static_cast<std::size_t>(stride) + offset],
                        static_cast<const std::uint8_t*>(source.from) + i * source.step, source.size);
        offset += source.size;
    }
    const std::vector<std::uint32_t>* indices = &surface.indices;
    // Without indices the corners are taken in their order: 0, 1, 2 and so on.
    if (indices->empty()) {
        _indices.resize(surface.positions.size());
        for (std::size_t i = 0; i < _indices.size(); ++i) _indices[i] = static_cast<std::uint32_t>(i);
        indices = &_indices;
    }
    KeptGeometry made{device->make_geometry(attributes, stride), static_cast<std::uint32_t>(indices->size()),
                      surface.bones.empty() ? 0 : surface.bones_each, 0};
    device->fill_geometry(made.id, _corners.data(), bytes, indices->data(), indices->size(), false);
    return made;
}

KeptProgram& Keeper::program(const Shader& shader) {
    const auto* const there = static_cast<KeptProgram*>(shader.device.held.get());
    // A program that was made on another device is of no use on this one, and is replaced.
    if (!there || !there->is_on(device)) shader.device.held = begin_program(shader.name, ShaderSource::of(shader));
    return static_cast<KeptProgram&>(*shader.device.held);
}

std::shared_ptr<KeptProgram> Keeper::begin_program(const std::string& name, ShaderSource::Text text) {
    auto made = std::make_shared<KeptProgram>(device);
    made->name = name;
    made->id = device->begin_program(text.vertex, text.fragment);
    // Moved only after the device has read it. It is kept because sieved() makes its variant from
    // it.
    made->text = std::move(text);
    return made;
}

KeptProgram& Keeper::sieved(KeptProgram& program) {
    if (!program.sieved) program.sieved = begin_program(program.name + " (sieved)", ShaderSource::sieved(program.text));
    return *program.sieved;
}

bool Keeper::is_ready(KeptProgram& program) {
    // May wait for the driver. Callers who would rather not can ask is_built first.
    if (!program.finished) _finish(program);
    return program.id != 0;
}

bool Keeper::is_built(const KeptProgram& program) const {
    // A finished program, or a device that cannot tell, counts as built.
    const auto* const watch = program.finished ? nullptr : dynamic_cast<const ProgramWatch*>(device.get());
    return !watch || watch->is_built(program.id);
}

void Keeper::_finish(KeptProgram& program) {
    // Set before the outcome is known, so a shader that fails is reported once and not tried
    // again. Its id of 0 then tells is_ready.
    program.finished = true;
    if (!device->finish_program(program.id, program.name)) {
        device->free_program(program.id);
        program.id = 0;
        return;
    }
    // Uniforms are set on the program in use, so this must come before the units are given out.
    device->use_program(program.id);
    int unit = ShaderSource::FIRST_FREE_UNIT;
    for (Device::Uniform& uniform : device->uniforms(program.id)) {
        if (uniform.name == "DRAW") {
            program.draw = uniform;
            continue;
        }
        if (uniform.type == Device::Uniform::SAMPLER) {
            const bool own = uniform.name == "ROWS" || uniform.name == "COPIES";
            // ROWS and COPIES have fixed units, and the other samplers get the free ones in the
            // order they are listed.
            const float at = static_cast<float>(!own                     ? unit++
                                                : uniform.name == "ROWS" ? ShaderSource::ROWS
                                                                         : ShaderSource::COPIES);
            device->set_uniform(uniform, &at, 1);
            if (own) continue;
            // The unit has already been counted on: a sampler that got 5 leaves 6 here.
            if (uniform.name == "PICTURE") program.picture_unit = unit - 1;
            if (uniform.name == "GLOW") program.glow_unit = unit - 1;
        }
        program.uniforms.push_back(std::move(uniform));
    }
}
