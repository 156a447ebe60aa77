// Reads the single-file form of glTF 2.0: one text that describes all, and one block of numbers. Models come over the
// network, too: it takes what the game uses, and refuses what is broken.
#pragma once

#include <algorithm>
#include <cstring>
#include <map>

#include "core/value.h"
#include "scene/model.h"
#include "scene/texture.h"

class GltfReader {
public:
    explicit GltfReader(std::string_view file);

    // Nothing when the file is broken; `fault` then tells why.
    std::shared_ptr<const Model> read();
    const char* fault = nullptr;

private:
    struct Node {
        std::string name;
        int parent = -1;
        std::vector<int> children;
        BonePlace rest;
        glm::mat4 transform{1};
        int skeleton = -1;  // whose bone it is
        int bone = -1;
    };
    struct Joints {  // of one skin
        std::vector<int> nodes;
        int skeleton = -1;
        std::shared_ptr<const Skin> skin;
    };
    struct Bones {
        int root = -1;  // the node that stands for the whole; -1: the scene itself
        int part = -1;
        std::shared_ptr<const Rig> rig;
        std::vector<glm::mat4> rest;
    };

    void _fail(const char* why) { fault = fault ? fault : why; }
    const Value& _entry(const char* list, std::int64_t i);
    std::string_view _view(std::int64_t i);
    std::vector<float> _numbers(const Value& accessor, int width);
    std::vector<std::uint32_t> _indices(const Value& accessor);

    void _read_nodes();
    void _read_skins();
    void _gather_bones(Bones& into, int skeleton, int node, std::vector<Rig::Bone>& bones);
    std::shared_ptr<Texture> _texture(const Value& slot);
    std::shared_ptr<Material> _material(std::int64_t i);
    std::shared_ptr<Mesh> _mesh(std::int64_t i, const Joints* joints);
    Surface _surface(const Value& primitive, const Joints* joints);
    void _place(int node, int parent, int depth);
    void _hang_skinned();
    void _read_clips();

    Value _about;
    std::string_view _block;
    std::vector<Node> _nodes;
    std::vector<Joints> _skins;
    std::vector<Bones> _skeletons;
    std::map<std::int64_t, std::shared_ptr<Texture>> _textures;
    std::map<std::int64_t, std::shared_ptr<Material>> _materials;
    std::map<std::int64_t, std::shared_ptr<Mesh>> _meshes;
    std::shared_ptr<Model> _model;
};

// What the file's text holds of a list, and the rest as it was.
inline std::vector<float> reals(const Value& list, std::vector<float> otherwise) {
    for (std::size_t i = 0; i < std::min(list.items().size(), otherwise.size()); ++i)
        otherwise[i] = static_cast<float>(list[i].as_real(otherwise[i]));
    return otherwise;
}

// Flat numbers as vectors or matrices.
template <class T>
std::vector<T> grouped(const std::vector<float>& numbers) {
    std::vector<T> groups(numbers.size() * sizeof(float) / sizeof(T));
    if (!groups.empty()) std::memcpy(static_cast<void*>(groups.data()), numbers.data(), groups.size() * sizeof(T));
    return groups;
}
