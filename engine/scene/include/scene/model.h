// Models, by their path: a class of our own that was registered under it, or else a glTF file (.glb).
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "scene/clip.h"
#include "scene/material.h"
#include "scene/mesh.h"
#include "scene/node_3d.h"

// What a file holds. Every body that is made of it has nodes of its own and shares the rest.
class Model {
public:
    // Nothing when the file is broken, with the reason in the log. Free of the renderer, so it reads on worker
    // threads too.
    static std::shared_ptr<const Model> read(std::string_view file, std::string_view name_for_messages = {});

    // The file's nodes below a new one, under their names. Skinned meshes stand directly under their `Skeleton`,
    // which plays the file's clips.
    std::unique_ptr<Node3D> make() const;

    const ClipLibrary& clips() const { return _clips; }

    // The first mesh that hangs on the first skeleton, which all bodies share; nothing when there is none.
    struct Skinned {
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<const Rig> rig;
    };
    Skinned skinned() const;

private:
    friend class GltfReader;

    struct Part {
        enum Kind : unsigned char { NODE, MESH, SKELETON, HELD } kind = NODE;
        std::string name;
        int parent = -1;  // an earlier part
        glm::mat4 transform{1};
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<const Rig> rig;
        std::shared_ptr<const Skin> skin;
        Box bounds;  // of a skinned mesh, at rest
        int bone = -1;
    };

    std::vector<Part> _parts;
    ClipLibrary _clips;
};

namespace ModelShelf {

void add(std::string path, std::function<std::unique_ptr<Node3D>()> make);
bool has(std::string_view path);
std::unique_ptr<Node3D> make(std::string_view path);  // nothing when there is none
// The file alone, which is read once and then kept.
std::shared_ptr<const Model> file(std::string_view path);

}  // namespace ModelShelf
