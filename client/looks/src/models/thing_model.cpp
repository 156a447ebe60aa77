/*
 * Turns the shapes of the plants, stones and furniture tables into meshes and shows them as nodes.
 * shape_of finds a table entry by name, mesh_of looks for its mesh in a cache and calls draw if
 * there is none, and a ThingModel node shows the result. draw runs the shape's function, makes one
 * surface for each kit that was used and adds plainer meshes for a distance. keep can fill the
 * cache with a mesh drawn beforehand.
 */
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

constexpr float FROM_AFAR[] = {0.09f, 0.14f, 0.22f};  // so near each other, corners are one there
constexpr std::size_t WORTHWHILE = 600;               // so many corners less

using Key = std::tuple<const ThingShapes::Shape*, int, std::string>;

std::map<Key, std::shared_ptr<Mesh>>& meshes() {
    static std::map<Key, std::shared_ptr<Mesh>> drawn;
    return drawn;
}

}  // namespace

// Gives null for names outside "objects/" as well as for unknown ones; callers have to check
// before they make a ThingModel.
const ThingShapes::Shape* ThingModel::shape_of(std::string_view name) {
    constexpr std::string_view FOLDER = "objects/";
    if (!name.starts_with(FOLDER)) return nullptr;
    name.remove_prefix(FOLDER.size());
    for (const auto& group : {ThingShapes::plants(), ThingShapes::stones(), ThingShapes::furniture()})
        for (const ThingShapes::Shape& shape : group)
            if (shape.name == name) return &shape;
    return nullptr;
}

// The reference points into the cache. It stays good when more meshes are added, because a
// std::map does not move its entries.
const std::shared_ptr<Mesh>& ThingModel::mesh_of(const ThingShapes::Shape& shape, int variant, const Colour& colour) {
    std::shared_ptr<Mesh>& mesh = meshes()[{&shape, variant, colour.to_hex()}];
    if (!mesh) mesh = draw(shape, variant, colour);
    return mesh;
}

std::shared_ptr<Mesh> ThingModel::draw(const ThingShapes::Shape& shape, int variant, const Colour& colour) {
    ThingShapes::Drawing drawing{.colour = colour, .variant = variant};
    shape.draw(drawing);
    static const auto SUNLIT = PlainMaterial::vertex_coloured(0.95f), POLISHED = PlainMaterial::vertex_coloured(0.4f),
                      SHINING = shining();
    const std::pair<const Kit&, const std::shared_ptr<PlainMaterial>&> parts[] = {
        {drawing.body.ground_shade().leave_out_hidden(), SUNLIT},
        {drawing.polished.ground_shade(), POLISHED},
        {drawing.light, SHINING}};
    // Builds a mesh from the three kits with whichever surface the given function makes of them,
    // so the full and the plainer meshes get the same paints. Unused kits are skipped and add no
    // surface.
    const auto with = [&parts](const auto& surface_of) {
        auto mesh = std::make_shared<Mesh>();
        for (const auto& [part, paint] : parts) {
            if (part.empty()) continue;
            Surface surface = surface_of(part);
            surface.material = paint;
            surface.uvs.clear();
            mesh->add(std::move(surface));
        }
        return mesh;
    };
    const auto corners = [](const Mesh& mesh) {
        std::size_t all = 0;
        for (const Surface& surface : mesh.surfaces()) all += surface.corner_count();
        return all;
    };
    const auto mesh = with([](const Kit& part) { return part.surface(); });
    for (const float step : FROM_AFAR) {
        const auto plainer = with([step](const Kit& part) { return part.joined(step); });
        // Each step is measured against the full mesh: of 2000 corners fewer than 1400 must
        // remain. A mesh of 600 corners or fewer never gets a plainer one.
        if (corners(*plainer) + WORTHWHILE < corners(*mesh)) mesh->plainer.push_back({step, plainer});
    }
    return mesh;
}

void ThingModel::keep(const ThingShapes::Shape& shape, int variant, const Colour& colour, std::shared_ptr<Mesh> drawn) {
    // try_emplace leaves an existing entry alone, so a mesh kept after the first mesh_of for the
    // same key has no effect.
    meshes().try_emplace({&shape, variant, colour.to_hex()}, std::move(drawn));
}

ThingModel::ThingModel(const ThingShapes::Shape& shape, const Colour& colour)
    : Node3D(std::string(shape.name)), _shape(shape), _colour(colour), _mesh(make<MeshNode>("Shape")) {
    // Starts with variant 0, which also remains for shapes that vary() leaves alone.
    _show(0);
}

void ThingModel::_show(int variant) { _mesh.set_mesh(mesh_of(_shape, variant, _colour)); }

// What grows wild looks each its own way, but always the same.
void ThingModel::vary(std::string_view like) {
    if (_shape.variants == 1) return;
    // The text is the seed, so the same text gives the same variant, turn and size each time. The
    // three draws depend on their order: swapping them would change the look of everything already
    // placed.
    Random chance = Random::from_text(like);
    _show(static_cast<int>(chance.whole(0, _shape.variants - 1)));
    _mesh.set_yaw(static_cast<float>(chance.real(0, 2 * std::numbers::pi)));
    _mesh.set_scale(static_cast<float>(chance.real(0.9, 1.12)));
}
