#include "thing_model.h"

#include <map>
#include <numbers>
#include <tuple>

#include "client/ground/ground_look.h"

namespace {

std::shared_ptr<PlainMaterial> shining() {
    auto material = PlainMaterial::unlit();
    material->vertex_colours = true;
    material->next_pass = GroundLook::glow_mask_material();  // at night, too
    return material;
}

using Key = std::tuple<const ThingShapes::Shape*, int, std::string>;

std::map<Key, std::shared_ptr<Mesh>>& meshes() {
    static std::map<Key, std::shared_ptr<Mesh>> drawn;
    return drawn;
}

}  // namespace

const ThingShapes::Shape* ThingModel::shape_of(std::string_view name) {
    constexpr std::string_view FOLDER = "objects/";
    if (!name.starts_with(FOLDER)) return nullptr;
    name.remove_prefix(FOLDER.size());
    for (const auto& group : {ThingShapes::plants(), ThingShapes::stones(), ThingShapes::furniture()})
        for (const ThingShapes::Shape& shape : group)
            if (shape.name == name) return &shape;
    return nullptr;
}

const std::shared_ptr<Mesh>& ThingModel::mesh_of(const ThingShapes::Shape& shape, int variant, const Colour& colour) {
    std::shared_ptr<Mesh>& mesh = meshes()[{&shape, variant, colour.to_hex()}];
    if (!mesh) mesh = draw(shape, variant, colour);
    return mesh;
}

std::shared_ptr<Mesh> ThingModel::draw(const ThingShapes::Shape& shape, int variant, const Colour& colour) {
    ThingShapes::Drawing drawing{.colour = colour, .variant = variant};
    shape.draw(drawing);
    auto mesh = std::make_shared<Mesh>();
    const auto add = [&](Kit& part, const std::shared_ptr<PlainMaterial>& paint) {
        if (part.empty()) return;
        Surface surface = part.take();
        surface.material = paint;
        surface.uvs.clear();
        mesh->add(std::move(surface));
    };
    static const auto SUNLIT = PlainMaterial::vertex_coloured(0.95f), POLISHED = PlainMaterial::vertex_coloured(0.4f),
                      SHINING = shining();
    add(drawing.body.ground_shade(), SUNLIT);
    add(drawing.polished.ground_shade(), POLISHED);
    add(drawing.light, SHINING);
    return mesh;
}

void ThingModel::keep(const ThingShapes::Shape& shape, int variant, const Colour& colour, std::shared_ptr<Mesh> drawn) {
    meshes().try_emplace({&shape, variant, colour.to_hex()}, std::move(drawn));
}

ThingModel::ThingModel(const ThingShapes::Shape& shape, const Colour& colour)
    : Node3D(std::string(shape.name)), _shape(shape), _colour(colour), _mesh(make<MeshNode>("Shape")) {
    _show(0);
}

void ThingModel::_show(int variant) { _mesh.set_mesh(mesh_of(_shape, variant, _colour)); }

// What grows wild looks each its own way, but always the same.
void ThingModel::vary(std::string_view like) {
    if (_shape.variants == 1) return;
    Random chance = Random::from_text(like);
    _show(static_cast<int>(chance.whole(0, _shape.variants - 1)));
    _mesh.set_yaw(static_cast<float>(chance.real(0, 2 * std::numbers::pi)));
    _mesh.set_scale(static_cast<float>(chance.real(0.9, 1.12)));
}
