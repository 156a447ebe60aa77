#include "gltf.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/json.h"

namespace {

constexpr int DEEPEST = 256;

std::uint32_t whole_at(std::string_view file, std::size_t at) {
    std::uint32_t value = 0;
    if (at + sizeof value <= file.size()) std::memcpy(&value, file.data() + at, sizeof value);
    return value;
}

template <class T>
T number_at(const char* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

enum Component { INT8 = 5120, UINT8, INT16, UINT16, UINT32 = 5125, FLOAT };

std::size_t size_of(std::int64_t component) {
    switch (component) {
        case INT8:
        case UINT8:
            return 1;
        case INT16:
        case UINT16:
            return 2;
        case UINT32:
        case FLOAT:
            return 4;
        default:
            return 0;
    }
}

float component_at(const char* from, std::int64_t component, bool normalized) {
    const auto whole = [normalized](auto value, float most) {
        const auto number = static_cast<float>(value);
        return normalized ? std::max(number / most, -1.0f) : number;
    };
    switch (component) {
        case INT8:
            return whole(number_at<std::int8_t>(from), 127);
        case UINT8:
            return whole(number_at<std::uint8_t>(from), 255);
        case INT16:
            return whole(number_at<std::int16_t>(from), 32767);
        case UINT16:
            return whole(number_at<std::uint16_t>(from), 65535);
        case UINT32:
            return static_cast<float>(number_at<std::uint32_t>(from));
        default:
            return number_at<float>(from);
    }
}

}  // namespace

// --- The container ---

GltfReader::GltfReader(std::string_view file) {
    constexpr std::uint32_t MAGIC = 0x46546c67, TEXT = 0x4e4f534a, BLOCK = 0x004e4942;
    if (whole_at(file, 0) != MAGIC || whole_at(file, 4) != 2) _fail("it is no binary glTF 2");
    for (std::size_t at = 12; at + 8 <= file.size() && !fault;) {
        const std::size_t length = whole_at(file, at);
        const std::uint32_t type = whole_at(file, at + 4);
        if (length > file.size() - at - 8) {
            _fail("it is cut short");
            break;
        }
        const std::string_view chunk = file.substr(at + 8, length);
        if (type == TEXT) _about = Json::read(chunk).value_or(Value());
        if (type == BLOCK) _block = chunk;
        at += 8 + length;
    }
    if (!_about.is_object()) _fail("its text is broken");
}

const Value& GltfReader::_entry(const char* list, std::int64_t i) {
    static const Value none;
    const auto& items = _about[list].items();
    if (i >= 0 && i < static_cast<std::int64_t>(items.size())) return items[static_cast<std::size_t>(i)];
    _fail("it names what it does not have");
    return none;
}

std::string_view GltfReader::_view(std::int64_t i) {
    const Value& view = _entry("bufferViews", i);
    const std::int64_t offset = view["byteOffset"].as_int(), length = view["byteLength"].as_int();
    const auto size = static_cast<std::int64_t>(_block.size());
    if (view["buffer"].as_int() == 0 && offset >= 0 && length >= 0 && offset <= size && length <= size - offset)
        return _block.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(length));
    _fail("a list reaches beyond its numbers");
    return {};
}

std::vector<float> GltfReader::_numbers(const Value& index, int width) {
    const Value& accessor = _entry("accessors", index.as_int(-1));
    const std::int64_t component = accessor["componentType"].as_int();
    const std::size_t size = size_of(component), tight = size * static_cast<std::size_t>(width);
    const std::string& type = accessor["type"].as_text();
    const int own_width = type == "SCALAR" ? 1 : type == "MAT4" ? 16 : type.starts_with("VEC") ? type.back() - '0' : 0;
    if (fault || size == 0 || own_width != width || accessor.has("sparse")) {
        _fail("a list is of a kind that is not read here");
        return {};
    }
    const std::string_view view = _view(accessor["bufferView"].as_int(-1));
    const std::int64_t offset = accessor["byteOffset"].as_int(), count = accessor["count"].as_int();
    const std::int64_t step =
        _entry("bufferViews", accessor["bufferView"].as_int(-1))["byteStride"].as_int(static_cast<std::int64_t>(tight));
    const auto room = static_cast<std::int64_t>(view.size()) - offset;
    if (fault || offset < 0 || count < 1 || step < static_cast<std::int64_t>(tight) ||
        room < static_cast<std::int64_t>(tight) || count - 1 > (room - static_cast<std::int64_t>(tight)) / step) {
        _fail("a list reaches beyond its numbers");
        return {};
    }
    std::vector<float> numbers;
    numbers.reserve(static_cast<std::size_t>(count) * static_cast<std::size_t>(width));
    const bool normalized = accessor["normalized"].as_bool();
    for (std::int64_t i = 0; i < count; ++i) {
        const char* const from = view.data() + offset + i * step;
        for (int part = 0; part < width; ++part) {
            numbers.push_back(component_at(from + static_cast<std::size_t>(part) * size, component, normalized));
            if (!std::isfinite(numbers.back())) _fail("a number is none");
        }
    }
    return numbers;
}

std::vector<std::uint32_t> GltfReader::_indices(const Value& accessor) {
    // A float holds every index of a mesh that could be drawn.
    std::vector<std::uint32_t> indices;
    for (const float number : _numbers(accessor, 1))
        indices.push_back(static_cast<std::uint32_t>(std::clamp(number, 0.0f, 4e9f)));
    return indices;
}

// --- Nodes and bones ---

void GltfReader::_read_nodes() {
    const auto& items = _about["nodes"].items();
    _nodes.resize(items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
        const Value& about = items[i];
        Node& node = _nodes[i];
        node.name = about["name"].as_text();
        if (about.has("matrix")) {
            const auto m = reals(about["matrix"], {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
            std::memcpy(&node.transform, m.data(), sizeof node.transform);
            const Placement parts = Placement::of(node.transform);
            const glm::mat3 turned(placement({}, parts.turn, glm::vec3(1)));
            node.rest = {parts.position, glm::quat_cast(turned), parts.scale};
        } else {
            const auto at = reals(about["translation"], {0, 0, 0}), turn = reals(about["rotation"], {0, 0, 0, 1}),
                       scale = reals(about["scale"], {1, 1, 1});
            node.rest = {{at[0], at[1], at[2]}, {turn[3], turn[0], turn[1], turn[2]}, {scale[0], scale[1], scale[2]}};
            node.transform = node.rest.matrix();
        }
        for (const Value& child : about["children"].items()) {
            const std::int64_t index = child.as_int(-1);
            if (index < 0 || index >= static_cast<std::int64_t>(_nodes.size()) ||
                _nodes[static_cast<std::size_t>(index)].parent >= 0)
                return _fail("its nodes are no tree");
            _nodes[static_cast<std::size_t>(index)].parent = static_cast<int>(i);
            node.children.push_back(static_cast<int>(index));
        }
    }
    for (const Node& node : _nodes) {
        int depth = 0;
        for (int above = node.parent; above >= 0; above = _nodes[static_cast<std::size_t>(above)].parent)
            if (++depth > DEEPEST) return _fail("its nodes are no tree");
    }
}

void GltfReader::_read_skins() {
    std::vector<char> is_joint(_nodes.size());
    for (const Value& about : _about["skins"].items()) {
        Joints& skin = _skins.emplace_back();
        for (const Value& joint : about["joints"].items()) {
            const std::int64_t node = joint.as_int(-1);
            if (node < 0 || node >= static_cast<std::int64_t>(_nodes.size())) return _fail("a bone is missing");
            is_joint[static_cast<std::size_t>(node)] = 1;
            skin.nodes.push_back(static_cast<int>(node));
        }
        if (skin.nodes.empty()) return _fail("a skin has no bones");
    }
    // The skeleton is the nearest node that has all bones below it and is none itself.
    const auto is_above = [this](int above, int node) {
        while (node >= 0 && node != above) node = _nodes[static_cast<std::size_t>(node)].parent;
        return node == above;
    };
    for (Joints& skin : _skins) {
        int root = _nodes[static_cast<std::size_t>(skin.nodes.front())].parent;
        const auto holds_all = [&](int above) {
            return !is_joint[static_cast<std::size_t>(above)] &&
                   std::all_of(skin.nodes.begin(), skin.nodes.end(), [&](int node) { return is_above(above, node); });
        };
        while (root >= 0 && !holds_all(root)) root = _nodes[static_cast<std::size_t>(root)].parent;
        const auto known = std::find_if(_skeletons.begin(), _skeletons.end(),
                                        [root](const Bones& bones) { return bones.root == root; });
        skin.skeleton = static_cast<int>(known - _skeletons.begin());
        if (known == _skeletons.end()) _skeletons.emplace_back().root = root;
        // What lies between the skeleton and its bones moves them too.
        for (int node : skin.nodes)
            for (; node != root && node >= 0; node = _nodes[static_cast<std::size_t>(node)].parent)
                _nodes[static_cast<std::size_t>(node)].skeleton = skin.skeleton;
    }
    for (std::size_t i = 0; i < _skeletons.size(); ++i) {
        Bones& skeleton = _skeletons[i];
        std::vector<Rig::Bone> bones;
        for (std::size_t node = 0; node < _nodes.size(); ++node)
            if (_nodes[node].parent == skeleton.root)
                _gather_bones(skeleton, static_cast<int>(i), static_cast<int>(node), bones);
        skeleton.rig = std::make_shared<const Rig>(std::move(bones));
    }
    for (std::size_t i = 0; i < _skins.size(); ++i) {
        const Value& about = _about["skins"][i];
        const Joints& joints = _skins[i];
        std::vector<glm::mat4> inverse(joints.nodes.size(), glm::mat4(1));
        if (about.has("inverseBindMatrices")) inverse = grouped<glm::mat4>(_numbers(about["inverseBindMatrices"], 16));
        if (inverse.size() < joints.nodes.size()) return _fail("a skin does not know all its bones");
        Skin skin;
        skin.into_bones.assign(_skeletons[static_cast<std::size_t>(joints.skeleton)].rest.size(), glm::mat4(1));
        for (std::size_t joint = 0; joint < joints.nodes.size(); ++joint) {
            const Node& node = _nodes[static_cast<std::size_t>(joints.nodes[joint])];
            if (node.bone < 0 || node.skeleton != joints.skeleton) return _fail("a bone is missing");
            skin.into_bones[static_cast<std::size_t>(node.bone)] = inverse[joint];
        }
        _skins[i].skin = std::make_shared<const Skin>(std::move(skin));
    }
}

void GltfReader::_gather_bones(Bones& into, int skeleton, int index, std::vector<Rig::Bone>& bones) {
    Node& node = _nodes[static_cast<std::size_t>(index)];
    if (node.skeleton != skeleton || node.bone >= 0) return;
    const int parent = node.parent == into.root ? -1 : _nodes[static_cast<std::size_t>(node.parent)].bone;
    node.bone = static_cast<int>(bones.size());
    bones.push_back({node.name, parent, node.rest});
    into.rest.push_back(parent < 0 ? node.transform : into.rest[static_cast<std::size_t>(parent)] * node.transform);
    for (const int child : node.children) _gather_bones(into, skeleton, child, bones);
}

// --- The tree ---

void GltfReader::_place(int index, int parent, int depth) {
    if (fault || depth > DEEPEST) return _fail("its nodes are no tree");
    const Node& node = _nodes[static_cast<std::size_t>(index)];
    const Value& about = _about["nodes"][static_cast<std::size_t>(index)];
    auto& parts = _model->_parts;
    Model::Part part;
    part.name = node.name;
    part.parent = parent;
    part.transform = node.transform;
    const auto skeleton =
        std::find_if(_skeletons.begin(), _skeletons.end(), [index](const Bones& bones) { return bones.root == index; });
    const bool has_mesh = about.has("mesh") && !about.has("skin");
    if (skeleton != _skeletons.end()) {
        part.kind = Model::Part::SKELETON;
        part.rig = skeleton->rig;
        skeleton->part = static_cast<int>(parts.size());
    } else if (node.bone >= 0) {
        // Bones are no nodes, but what is fastened to one follows it.
        const auto is_fastened = [this](int child) { return _nodes[static_cast<std::size_t>(child)].bone < 0; };
        if (!has_mesh && std::none_of(node.children.begin(), node.children.end(), is_fastened)) {
            for (const int child : node.children) _place(child, parent, depth + 1);
            return;
        }
        part.kind = Model::Part::HELD;
        part.bone = node.bone;
        part.parent = _skeletons[static_cast<std::size_t>(node.skeleton)].part;
    } else if (about.has("skin") && node.children.empty()) {
        return;  // it will hang on its skeleton
    } else if (has_mesh) {
        part.kind = Model::Part::MESH;
        part.mesh = _mesh(about["mesh"].as_int(-1), nullptr);
    }
    const int own = static_cast<int>(parts.size());
    parts.push_back(part);
    if (has_mesh && part.kind != Model::Part::MESH) {
        Model::Part mesh;
        mesh.kind = Model::Part::MESH;
        mesh.name = node.name;
        mesh.parent = own;
        mesh.mesh = _mesh(about["mesh"].as_int(-1), nullptr);
        parts.push_back(std::move(mesh));
    }
    for (const int child : node.children)
        _place(child, _nodes[static_cast<std::size_t>(child)].bone >= 0 && node.bone >= 0 ? parent : own, depth + 1);
}

void GltfReader::_hang_skinned() {
    for (std::size_t i = 0; i < _nodes.size() && !fault; ++i) {
        const Value& about = _about["nodes"][i];
        if (!about.has("mesh") || !about.has("skin")) continue;
        const std::int64_t skin = about["skin"].as_int(-1);
        if (skin < 0 || skin >= static_cast<std::int64_t>(_skins.size())) return _fail("a skin is missing");
        const Joints& joints = _skins[static_cast<std::size_t>(skin)];
        const Bones& skeleton = _skeletons[static_cast<std::size_t>(joints.skeleton)];
        if (skeleton.part < 0) continue;  // of another scene
        Model::Part part;
        part.kind = Model::Part::MESH;
        part.name = _nodes[i].name;
        part.parent = skeleton.part;
        part.skin = joints.skin;
        part.mesh = _mesh(about["mesh"].as_int(-1), &joints);
        if (fault) return;
        // Around each corner where its heaviest bone holds it.
        for (const Surface& surface : part.mesh->surfaces()) {
            if (surface.bones.empty()) continue;
            const auto each = static_cast<std::size_t>(surface.bones_each);
            for (std::size_t corner = 0; corner < surface.positions.size(); ++corner) {
                const auto weights = surface.weights.begin() + static_cast<std::ptrdiff_t>(corner * each);
                const auto heaviest = static_cast<std::size_t>(std::max_element(weights, weights + surface.bones_each) -
                                                               surface.weights.begin());
                const std::size_t bone = surface.bones[heaviest];
                part.bounds.add(glm::vec3(skeleton.rest[bone] * joints.skin->into_bones[bone] *
                                          glm::vec4(surface.positions[corner], 1)));
            }
        }
        _model->_parts.push_back(std::move(part));
    }
}

// --- Clips ---

namespace {

// Curves become short straight ways.
void straighten(Clip::Track& track) {
    constexpr std::size_t PIECES = 6;
    Clip::Track made = track;
    made.times.clear();
    made.values.clear();
    for (std::size_t i = 0; i + 1 < track.times.size(); ++i) {
        const float from = track.times[i], apart = track.times[i + 1] - from;
        const glm::vec4 &a = track.values[i * 3 + 1], &b = track.values[i * 3 + 4];
        const glm::vec4 leaves = track.values[i * 3 + 2] * apart, comes = track.values[i * 3 + 3] * apart;
        for (std::size_t piece = 0; piece < PIECES; ++piece) {
            const float t = static_cast<float>(piece) / PIECES, tt = t * t, ttt = tt * t;
            made.times.push_back(from + apart * t);
            made.values.push_back(a * (2 * ttt - 3 * tt + 1) + leaves * (ttt - 2 * tt + t) + b * (3 * tt - 2 * ttt) +
                                  comes * (ttt - tt));
        }
    }
    made.times.push_back(track.times.back());
    made.values.push_back(track.values[track.times.size() * 3 - 2]);
    track = std::move(made);
}

}  // namespace

void GltfReader::_read_clips() {
    for (const Value& about : _about["animations"].items()) {
        auto clip = std::make_shared<Clip>();
        clip->name = about["name"].as_text();
        for (const Value& channel : about["channels"].items()) {
            const Value& target = channel["target"];
            const std::string& path = target["path"].as_text();
            const std::int64_t node = target["node"].as_int(-1), sampler = channel["sampler"].as_int(-1);
            const auto& samplers = about["samplers"].items();
            if (sampler < 0 || sampler >= static_cast<std::int64_t>(samplers.size()))
                return _fail("a clip names what it does not have");
            if (node < 0 || node >= static_cast<std::int64_t>(_nodes.size()) || path == "weights") continue;
            const Value& how = samplers[static_cast<std::size_t>(sampler)];
            Clip::Track track;
            track.bone = _nodes[static_cast<std::size_t>(node)].name;
            track.what = path == "translation" ? Clip::Track::POSITION
                         : path == "scale"     ? Clip::Track::SCALE
                                               : Clip::Track::TURN;
            track.steps = how["interpolation"].as_text() == "STEP";
            track.times = _numbers(how["input"], 1);
            if (track.what == Clip::Track::TURN) {
                track.values = grouped<glm::vec4>(_numbers(how["output"], 4));
            } else {
                for (const glm::vec3& value : grouped<glm::vec3>(_numbers(how["output"], 3)))
                    track.values.emplace_back(value, 0);
            }
            const bool curved = how["interpolation"].as_text() == "CUBICSPLINE";
            if (fault || track.values.size() != track.times.size() * (curved ? 3 : 1) ||
                !std::is_sorted(track.times.begin(), track.times.end()))
                return _fail("a clip does not fit together");
            if (curved) straighten(track);
            clip->length = std::max(clip->length, track.times.back());
            if (std::all_of(track.values.begin(), track.values.end(),
                            [&track](const glm::vec4& value) { return value == track.values.front(); })) {
                track.times.resize(1);
                track.values.resize(1);
            }
            clip->tracks.push_back(std::move(track));
        }
        _model->_clips.push_back(std::move(clip));
    }
}

std::shared_ptr<const Model> GltfReader::read() {
    _model = std::make_shared<Model>();
    if (!fault) _read_nodes();
    if (!fault) _read_skins();
    for (Bones& skeleton : _skeletons) {
        if (skeleton.root >= 0) continue;
        Model::Part part;
        part.kind = Model::Part::SKELETON;
        part.name = "Skeleton";
        part.rig = skeleton.rig;
        skeleton.part = static_cast<int>(_model->_parts.size());
        _model->_parts.push_back(std::move(part));
    }
    const Value& scenes = _about["scenes"];
    if (!fault && scenes.items().empty()) {
        for (std::size_t i = 0; i < _nodes.size(); ++i)
            if (_nodes[i].parent < 0) _place(static_cast<int>(i), -1, 0);
    } else if (!fault) {
        for (const Value& node : _entry("scenes", _about["scene"].as_int())["nodes"].items()) {
            const std::int64_t index = node.as_int(-1);
            if (index < 0 || index >= static_cast<std::int64_t>(_nodes.size())) {
                _fail("a node is missing");
                break;
            }
            _place(static_cast<int>(index), -1, 0);
        }
    }
    if (!fault) _hang_skinned();
    if (!fault) _read_clips();
    return fault ? nullptr : _model;
}
