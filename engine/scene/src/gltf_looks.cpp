// Of a glTF file: its textures, materials and meshes.
#include <algorithm>

#include "gltf.h"
#include "scene/linear.h"
#include "scene/mesh_builder.h"

std::shared_ptr<Texture> GltfReader::_texture(const Value& slot) {
    if (!slot.is_object()) return nullptr;
    const std::int64_t index = slot["index"].as_int(-1);
    if (const auto known = _textures.find(index); known != _textures.end()) return known->second;
    const Value& about = _entry("textures", index);
    const Value& image = _entry("images", about["source"].as_int(-1));
    constexpr std::string_view PNG = "\x89PNG\r\n\x1a\n";  // the reader of JPEGs trusts the tables in them
    const std::string_view file = _view(image["bufferView"].as_int(-1));
    auto picture = file.starts_with(PNG) ? Picture::read(file) : std::nullopt;
    if (!picture) _fail("a picture is broken, or no PNG");
    if (fault) return nullptr;
    constexpr std::int64_t NEAREST = 9728, CLAMP = 33071;
    const Value& sampler = about.has("sampler") ? _entry("samplers", about["sampler"].as_int(-1)) : about;
    return _textures[index] = Texture::make(
               std::move(*picture),
               sampler["magFilter"].as_int() == NEAREST ? Texture::Sampling::NEAREST : Texture::Sampling::MIPMAPPED,
               sampler["wrapS"].as_int() == CLAMP ? Texture::Edge::CLAMP : Texture::Edge::REPEAT);
}

std::shared_ptr<Material> GltfReader::_material(std::int64_t i) {
    if (const auto known = _materials.find(i); known != _materials.end()) return known->second;
    const Value& about = _entry("materials", i);
    const Value& metal = about["pbrMetallicRoughness"];
    const Value& more = about["extensions"];
    auto made = std::make_shared<PlainMaterial>();
    made->name = about["name"].as_text();
    made->is_lit = !more.has("KHR_materials_unlit");
    const auto colour = reals(metal["baseColorFactor"], {1, 1, 1, 1});
    made->colour = to_stored({colour[0], colour[1], colour[2], colour[3]});
    made->texture = _texture(metal["baseColorTexture"]);
    made->metallic = static_cast<float>(metal["metallicFactor"].as_real(1));
    made->roughness = static_cast<float>(metal["roughnessFactor"].as_real(1));
    if (const auto map = _texture(metal["metallicRoughnessTexture"])) {
        const Colour mean = map->picture().resized(1, 1).colour(0, 0);  // one value is all that a material has
        made->metallic *= mean.b;
        made->roughness *= mean.g;
    }
    const auto glow = reals(about["emissiveFactor"], {0, 0, 0});
    made->emission = to_stored({glow[0], glow[1], glow[2], 1});
    made->emission_strength =
        static_cast<float>(more["KHR_materials_emissive_strength"]["emissiveStrength"].as_real(1));
    made->emission_texture = _texture(about["emissiveTexture"]);
    if (about["doubleSided"].as_bool()) made->faces = Faces::BOTH;
    if (about["alphaMode"].as_text() == "BLEND") made->blending = Blending::ALPHA;
    if (about["alphaMode"].as_text() == "MASK") made->cut_below = static_cast<float>(about["alphaCutoff"].as_real(0.5));
    return _materials[i] = made;
}

std::shared_ptr<Mesh> GltfReader::_mesh(std::int64_t i, const Joints* joints) {
    if (const auto known = _meshes.find(i); known != _meshes.end() && !joints) return known->second;
    const Value& about = _entry("meshes", i);
    auto mesh = std::make_shared<Mesh>();
    mesh->name = about["name"].as_text();
    for (const Value& primitive : about["primitives"].items()) {
        constexpr int TRIANGLES = 4;
        if (primitive["mode"].as_int(TRIANGLES) != TRIANGLES) continue;
        Surface surface = _surface(primitive, joints);
        if (!fault && !surface.sound()) _fail("a mesh does not fit together");
        if (fault) return mesh;
        mesh->add(std::move(surface));
    }
    if (!joints) _meshes[i] = mesh;
    return mesh;
}

Surface GltfReader::_surface(const Value& primitive, const Joints* joints) {
    const Value& lists = primitive["attributes"];
    Surface made;
    made.positions = grouped<glm::vec3>(_numbers(lists["POSITION"], 3));
    if (lists.has("NORMAL")) made.normals = grouped<glm::vec3>(_numbers(lists["NORMAL"], 3));
    if (lists.has("TEXCOORD_0")) made.uvs = grouped<glm::vec2>(_numbers(lists["TEXCOORD_0"], 2));
    if (lists.has("TEXCOORD_1")) made.uvs2 = grouped<glm::vec2>(_numbers(lists["TEXCOORD_1"], 2));
    if (primitive.has("indices")) made.indices = _indices(primitive["indices"]);
    if (primitive.has("material")) made.material = _material(primitive["material"].as_int(-1));
    if (lists.has("COLOR_0") && !fault) {
        const int width = _entry("accessors", lists["COLOR_0"].as_int(-1))["type"].as_text() == "VEC3" ? 3 : 4;
        const std::vector<float> light = _numbers(lists["COLOR_0"], width);
        for (std::size_t at = 0; at + static_cast<std::size_t>(width) <= light.size();
             at += static_cast<std::size_t>(width))
            made.colours.push_back(
                to_stored({light[at], light[at + 1], light[at + 2], width == 4 ? light[at + 3] : 1}));
        if (!made.material) made.material = PlainMaterial::lit();
        static_cast<PlainMaterial&>(*made.material).vertex_colours = true;
    }
    if (joints && lists.has("JOINTS_0")) {
        const bool eight = lists.has("JOINTS_1");
        made.bones_each = eight ? 8 : 4;
        const std::vector<float> bones[] = {_numbers(lists["JOINTS_0"], 4),
                                            eight ? _numbers(lists["JOINTS_1"], 4) : std::vector<float>()};
        const std::vector<float> weights[] = {_numbers(lists["WEIGHTS_0"], 4),
                                              eight ? _numbers(lists["WEIGHTS_1"], 4) : std::vector<float>()};
        for (std::size_t corner = 0; corner < made.positions.size() && !fault; ++corner) {
            float all = 0;
            for (int set = 0; set < (eight ? 2 : 1); ++set) {
                for (std::size_t i = corner * 4; i < corner * 4 + 4; ++i) {
                    if (i >= bones[set].size() || i >= weights[set].size() || bones[set][i] < 0 ||
                        static_cast<std::size_t>(bones[set][i]) >= joints->nodes.size()) {
                        _fail("a mesh hangs on a bone that is missing");
                        return made;
                    }
                    const int node = joints->nodes[static_cast<std::size_t>(bones[set][i])];
                    made.bones.push_back(static_cast<std::uint16_t>(_nodes[static_cast<std::size_t>(node)].bone));
                    made.weights.push_back(std::max(weights[set][i], 0.0f));
                    all += made.weights.back();
                }
            }
            const auto own = made.weights.end() - made.bones_each;
            if (all > 0)
                std::for_each(own, made.weights.end(), [all](float& weight) { weight /= all; });
            else
                *own = 1;
        }
    }
    if (fault || !made.sound()) return made;
    turn_over(made);
    if (made.normals.empty()) flat_normals(made);
    return made;
}
