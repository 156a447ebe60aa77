/*
 * Keeps the surfaces of a mesh together with their joint bounds, and turns a mesh into one string
 * of bytes and back. Mesh::add takes a surface in only if Surface::sound accepts it, and add and
 * clear raise both version counters. write_mesh and read_mesh work through Writer and Reader and
 * must handle the same fields in the same order, because the format carries no field tags.
 * Materials and the plainer shapes are not written.
 */
#include "scene/mesh.h"

#include <algorithm>
#include <cstring>

#include "core/json.h"
#include "core/log.h"
#include "scene/material.h"

Box Surface::bounds() const {
    Box box;
    for (const glm::vec3& at : positions) box.add(at);
    // A centre that is only off by rounding would upset the order of see-through surfaces that share it.
    const glm::vec3 centre = box.centre(), size = box.size();
    // An axis from -1.00001 to 1 has its centre at -0.000005, below the limit of about 0.00002, so
    // it becomes -1.000005 to 1.000005 with its size kept.
    for (int i = 0; i < 3 && !box.empty(); ++i)
        if (std::abs(centre[i]) < size[i] * 1e-5f) box.low[i] = -(box.high[i] = size[i] / 2);
    return box;
}

bool Surface::sound() const {
    const std::size_t count = positions.size();
    // An optional list is either absent or has one entry for each position.
    const auto fits = [count](const auto& list) { return list.empty() || list.size() == count; };
    if (!fits(normals) || !fits(colours) || !fits(uvs) || !fits(uvs2) || corner_count() % 3 != 0) return false;
    // This must hold even for a surface without bones.
    if (bones_each != 4 && bones_each != 8) return false;
    if (bones.size() != weights.size() ||
        (!bones.empty() && bones.size() != count * static_cast<std::size_t>(bones_each)))
        return false;
    // With no indices this is true, so a surface without them passes.
    return std::all_of(indices.begin(), indices.end(), [count](std::uint32_t index) { return index < count; });
}

void Mesh::add(Surface surface) {
    if (!surface.sound()) {
        Log::warning("mesh %s: a surface whose arrays don't fit together is left out", name);
        return;
    }
    // The bounds have to be read before the surface is moved away in the next line.
    _bounds.add(surface.bounds());
    _surfaces.push_back(std::move(surface));
    ++_version;
    ++_bounds_version;
}

void Mesh::clear() {
    _surfaces.clear();
    plainer.clear();
    _bounds = Box();
    ++_version;
    ++_bounds_version;
}

const Mesh& Mesh::without(float unseen) const {
    // The search runs from the back, so of several shapes within the limit the one added last
    // wins. If none is, the mesh itself is returned; either way the reference depends on this mesh
    // staying alive.
    const auto will_do = std::find_if(plainer.rbegin(), plainer.rend(),
                                      [unseen](const Plainer& shape) { return shape.unseen <= unseen; });
    return will_do == plainer.rend() ? *this : *will_do->mesh;
}

void Mesh::set_material(std::size_t surface, std::shared_ptr<Material> material) {
    if (surface < _surfaces.size()) _surfaces[surface].material = std::move(material);
}

// --- Files ---

namespace {

constexpr std::string_view HEAD = "tevmesh1";

struct Writer {
    std::string file{HEAD};

    // Numbers and list items go out as they lie in memory, so the bytes follow this machine's byte
    // order and the layout of each item type.
    void number(std::uint32_t value) { file.append(reinterpret_cast<const char*>(&value), sizeof value); }
    void text(std::string_view value) {
        number(static_cast<std::uint32_t>(value.size()));
        file.append(value);
    }
    template <class T>
    void list(const std::vector<T>& items) {
        number(static_cast<std::uint32_t>(items.size()));
        file.append(reinterpret_cast<const char*>(items.data()), items.size() * sizeof(T));
    }
};

// Once broken is set it stays set, and every later read gives zero or nothing. Callers can
// therefore read several fields in a row and check once at the end.
struct Reader {
    std::string_view rest;
    bool broken = false;

    std::string_view bytes(std::size_t count) {
        if (count > rest.size()) broken = true;
        if (broken) return {};
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(count);
        return taken;
    }
    std::uint32_t number() {
        std::uint32_t value = 0;
        // Copied rather than cast, since the bytes may lie at an address that is not aligned for a
        // number.
        if (const auto from = bytes(sizeof value); !broken) std::memcpy(&value, from.data(), sizeof value);
        return value;
    }
    std::string text() { return std::string(bytes(number())); }
    template <class T>
    void list(std::vector<T>& items) {
        const std::size_t count = number();
        // Dividing avoids the overflow that count * sizeof(T) could run into: with 50 bytes left
        // and items of 12, at most 4 fit, so a count of 5 is refused.
        if (count > rest.size() / sizeof(T)) broken = true;  // before any memory is taken
        if (broken || count == 0) return;
        const auto from = bytes(count * sizeof(T));
        items.resize(count);
        std::memcpy(static_cast<void*>(items.data()), from.data(), from.size());
    }
};

}  // namespace

std::string write_mesh(const Mesh& mesh) {
    Writer to;
    to.text(mesh.name);
    to.text(Json::write(mesh.marks));
    to.number(static_cast<std::uint32_t>(mesh.surfaces().size()));
    for (const Surface& surface : mesh.surfaces()) {
        to.text(surface.name);
        to.number(static_cast<std::uint32_t>(surface.bones_each));
        to.list(surface.positions);
        to.list(surface.normals);
        to.list(surface.colours);
        to.list(surface.uvs);
        to.list(surface.uvs2);
        to.list(surface.indices);
        to.list(surface.bones);
        to.list(surface.weights);
    }
    return std::move(to.file);
}

std::shared_ptr<Mesh> read_mesh(std::string_view content) {
    Reader from{content};
    if (from.bytes(HEAD.size()) != HEAD) return nullptr;
    auto mesh = std::make_shared<Mesh>();
    mesh->name = from.text();
    const auto marks = Json::read(from.text());
    if (!marks) return nullptr;
    mesh->marks = *marks;
    // The count comes from the file and reserves nothing; a count that is too high ends at the
    // first surface that runs out of bytes.
    for (std::uint32_t left = from.number(); left > 0; --left) {
        Surface surface;
        surface.name = from.text();
        surface.bones_each = static_cast<int>(from.number());
        from.list(surface.positions);
        from.list(surface.normals);
        from.list(surface.colours);
        from.list(surface.uvs);
        from.list(surface.uvs2);
        from.list(surface.indices);
        from.list(surface.bones);
        from.list(surface.weights);
        // Checked here as well, because add would merely leave an unsound surface out, while a
        // file holding one is refused as a whole.
        if (from.broken || !surface.sound()) return nullptr;
        mesh->add(std::move(surface));
    }
    // Bytes left over after the last surface also make the file invalid.
    return from.broken || !from.rest.empty() ? nullptr : mesh;
}
