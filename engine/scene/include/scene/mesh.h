// Meshes: surfaces built at run time, shared by all that draw them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/colour.h"
#include "core/value.h"
#include "scene/on_device.h"
#include "scene/space.h"

class Material;

// Triangles as plain arrays. Each array but the positions may be empty. A triangle's front is the side from which
// its corners run clockwise.
struct Surface {
    std::vector<glm::vec3> positions;
    std::vector<glm::vec3> normals;
    std::vector<Colour> colours;  // sRGB; white where there are none
    std::vector<glm::vec2> uvs;
    std::vector<glm::vec2> uvs2;
    std::vector<std::uint32_t> indices;  // none: every three corners are a triangle
    std::vector<std::uint16_t> bones;    // `bones_each` for each corner
    std::vector<float> weights;
    int bones_each = 4;  // or 8

    std::string name;
    std::shared_ptr<Material> material;

    std::size_t corner_count() const { return indices.empty() ? positions.size() : indices.size(); }
    std::uint32_t corner(std::size_t i) const { return indices.empty() ? static_cast<std::uint32_t>(i) : indices[i]; }
    Box bounds() const;
    bool sound() const;  // every length fits, and every index lies within
};

// Compared by identity. One without surfaces is valid and draws nothing.
class Mesh {
public:
    Mesh() = default;
    explicit Mesh(Surface surface) { add(std::move(surface)); }
    static std::shared_ptr<Mesh> make(Surface surface) { return std::make_shared<Mesh>(std::move(surface)); }

    std::string name;
    Value marks;

    void add(Surface surface);  // one that is not sound is refused, with a warning
    void clear();
    const std::vector<Surface>& surfaces() const { return _surfaces; }
    void set_material(std::size_t surface, std::shared_ptr<Material> material);

    // Levels of detail: plainer shapes of it, the finest first, surface by surface the same with fewer corners. Each
    // will do where nobody sees what is smaller than that.
    struct Plainer {
        float unseen;
        std::shared_ptr<const Mesh> mesh;
    };
    std::vector<Plainer> plainer;
    const Mesh& without(float unseen) const;  // the plainest that will do

    const Box& bounds() const { return _bounds; }
    void set_bounds(const Box& given) { _bounds = given, ++_bounds_version; }
    std::uint32_t bounds_version() const { return _bounds_version; }

    std::uint32_t version() const { return _version; }
    mutable OnDevice::Slot device;

private:
    std::vector<Surface> _surfaces;
    Box _bounds;
    std::uint32_t _version = 1;
    std::uint32_t _bounds_version = 1;
};

// A mesh with small named notes, as a file's content. Materials and textures are left out. What comes back has
// every length and index checked; nothing when anything is wrong.
std::string write_mesh(const Mesh& mesh);
std::shared_ptr<Mesh> read_mesh(std::string_view content);
