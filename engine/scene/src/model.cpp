/*
 * Turns model files into node trees and hands them out by path. Model::read parses a file once,
 * and Model::make can then build any number of trees from its flat list of parts, each with its
 * own nodes but sharing meshes, rigs and clips. ModelShelf asks the registered makers first and
 * falls back to files, whose parsed models it keeps.
 */
#include "scene/model.h"

#include <map>

#include "core/files.h"
#include "core/log.h"
#include "gltf.h"
#include "scene/skeleton.h"

std::shared_ptr<const Model> Model::read(std::string_view file, std::string_view name_for_messages) {
    GltfReader reader(file);
    auto model = reader.read();
    if (!model) Log::warning("model %s: %s", name_for_messages, reader.fault);
    return model;
}

std::unique_ptr<Node3D> Model::make() const {
    auto whole = std::make_unique<Node3D>();
    // Gets exactly one entry for each part, so a part's parent number is also its index here. A
    // parent must therefore stand before its children in the list.
    std::vector<Node3D*> made;
    for (const Part& part : _parts) {
        Node3D& above = part.parent < 0 ? *whole : *made[static_cast<std::size_t>(part.parent)];
        auto* const skeleton = dynamic_cast<Skeleton*>(&above);
        if (part.kind == Part::HELD && skeleton) {
            // The skeleton supplies this node, so it is not added again; it is still recorded to
            // keep the numbering in step.
            made.push_back(skeleton->hold(part.bone));
            continue;
        }
        std::unique_ptr<Node3D> node;
        if (part.kind == Part::SKELETON) {
            auto bones = std::make_unique<Skeleton>(part.rig);
            bones->clips.add_library("", _clips);
            node = std::move(bones);
        } else if (part.kind == Part::MESH) {
            auto mesh = std::make_unique<MeshNode>(part.mesh);
            // A mesh follows the pose only when its direct parent is the skeleton; its bounds then
            // come from the part.
            if (part.skin && skeleton) {
                mesh->pose = skeleton->pose_of(part.skin);
                mesh->set_bounds(part.bounds);
            }
            node = std::move(mesh);
        } else {
            node = std::make_unique<Node3D>();
        }
        node->set_name(part.name);
        node->set_transform(part.transform);
        made.push_back(&above.add(std::move(node)));
    }
    return whole;
}

Model::Skinned Model::skinned() const {
    for (std::size_t bones = 0; bones < _parts.size(); ++bones) {
        if (_parts[bones].kind != Part::SKELETON) continue;
        for (const Part& part : _parts)
            if (part.kind == Part::MESH && part.parent == static_cast<int>(bones))
                return {part.mesh, _parts[bones].rig};
        // The first skeleton decides: without a mesh directly under it the result is empty, even
        // if a later one has a mesh.
        break;
    }
    return {};
}

// --- By their path ---

namespace {

template <class T>
using ByPath = std::map<std::string, T, std::less<>>;

ByPath<std::function<std::unique_ptr<Node3D>()>>& makers() {
    // Built on first use, so add also works from initialisers of statics in other source files.
    static ByPath<std::function<std::unique_ptr<Node3D>()>> makers;
    return makers;
}

}  // namespace

void ModelShelf::add(std::string path, std::function<std::unique_ptr<Node3D>()> make) {
    makers()[std::move(path)] = std::move(make);
}

bool ModelShelf::has(std::string_view path) { return makers().contains(path) || GameFiles::exists(path); }

std::unique_ptr<Node3D> ModelShelf::make(std::string_view path) {
    if (const auto found = makers().find(path); found != makers().end()) return found->second();
    const auto model = file(path);
    return model ? model->make() : nullptr;
}

std::shared_ptr<const Model> ModelShelf::file(std::string_view path) {
    static ByPath<std::shared_ptr<const Model>> known;
    if (const auto found = known.find(path); found != known.end()) return found->second;
    const auto content = GameFiles::read(path);
    if (!content) return nullptr;  // it may still come
    // A file that was read but could not be parsed is remembered as null, so it is neither parsed
    // nor warned about again.
    return known[std::string(path)] = Model::read(*content, path);
}
