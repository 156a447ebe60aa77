/*
 * Makes nodes for named things and shares their meshes. shape_of() finds the shape, the
 * constructor shows variant 0, and vary() may choose another; both get their mesh from a cache
 * that draws on first demand. draw() leaves the cache alone, so a mesh can be drawn beforehand and
 * handed in through keep().
 */
#include "thing_model.h"

#include <map>
#include <numbers>
#include <tuple>

namespace {

std::shared_ptr<Material> paint(bool shines) {
    static const auto sunlit = PlainMaterial::vertex_coloured(0.95f);
    static const auto shining = [] {
        auto material = PlainMaterial::unlit();
        material->vertex_colours = true;
        return material;
    }();
    return shines ? shining : sunlit;
}

using Key = std::tuple<std::string_view, int, std::string>;

// Things of one kind share their mesh.
std::map<Key, std::shared_ptr<Mesh>>& meshes() {
    static std::map<Key, std::shared_ptr<Mesh>> drawn;
    return drawn;
}

const std::shared_ptr<Mesh>& mesh_of(const ThingShapes::Shape& shape, int variant, const Colour& colour) {
    // The key holds a view of the shape's name, so that text must outlive the cache. Colours with
    // the same hex text share one mesh. References into a map survive later insertions, so the
    // returned one stays good.
    std::shared_ptr<Mesh>& mesh = meshes()[{shape.name, variant, colour.to_hex()}];
    if (!mesh) mesh = ThingModel::draw(shape, variant, colour);
    return mesh;
}

}  // namespace

const ThingShapes::Shape* ThingModel::shape_of(std::string_view name) {
    constexpr std::string_view FOLDER = "things/";
    if (!name.starts_with(FOLDER)) return nullptr;
    // "things/boulder" is looked up as "boulder". The groups are searched in the order given, and
    // the first match wins.
    name.remove_prefix(FOLDER.size());
    for (const auto& group :
         {ThingShapes::plants(), ThingShapes::stones(), ThingShapes::furniture(), ThingShapes::buildings()})
        for (const ThingShapes::Shape& shape : group)
            if (shape.name == name) return &shape;
    return nullptr;
}

std::shared_ptr<Mesh> ThingModel::draw(const ThingShapes::Shape& shape, int variant, const Colour& colour) {
    ThingShapes::Drawing drawing{.colour = colour, .variant = variant};
    shape.draw(drawing);
    auto mesh = std::make_shared<Mesh>();
    const auto add = [&](Surface surface, bool shines) {
        surface.material = paint(shines);
        surface.uvs.clear();
        mesh->add(std::move(surface));
    };
    add(drawing.body.ground_shade().take(), false);
    // A shape that drew nothing shining gets no second surface.
    if (!drawing.light.empty()) add(drawing.light.take(), true);
    return mesh;
}

void ThingModel::keep(const ThingShapes::Shape& shape, int variant, const Colour& colour, std::shared_ptr<Mesh> drawn) {
    // A mesh already filed under this key stays, and the one handed in is dropped, so things on
    // show go on sharing theirs.
    meshes().try_emplace({shape.name, variant, colour.to_hex()}, std::move(drawn));
}

ThingModel::ThingModel(const ThingShapes::Shape& shape, const Colour& colour)
    : Node3D(std::string(shape.name)), _shape(shape), _colour(colour), _mesh(make<MeshNode>("Shape")) {
    _show(0);
}

void ThingModel::_show(int variant) { _mesh.set_mesh(mesh_of(_shape, variant, _colour)); }

// What grows wild looks each its own way, but always the same.
void ThingModel::vary(std::string_view like) {
    // A shape with a single variant also keeps its turn and size.
    if (_shape.variants == 1) return;
    // The text is the seed, so the draws must keep their order: variant, turn, size. Swapping them
    // would change the look of things already known by their text.
    Random chance = Random::from_text(like);
    _show(static_cast<int>(chance.whole(0, _shape.variants - 1)));
    _mesh.set_yaw(static_cast<float>(chance.real(0, 2 * std::numbers::pi)));
    _mesh.set_scale(static_cast<float>(chance.real(0.9, 1.12)));
}
