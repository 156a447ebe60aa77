/*
 * Gives a kind of thing a plain solid to be seen by when no model can be made for it. Shape,
 * colour and height come from the tables of Kinds, the width from its footprint. build joins them
 * into a node whose mesh is cached by shape and size, with the colour put on as a tint. The same
 * lookups are open to other code that only wants a kind's colour or size.
 */
#include "client/models/stand_in.h"

#include <algorithm>
#include <map>

#include "client/models/kit.h"
#include "client/models/models.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "scene/visual.h"

namespace {

constexpr float PERSON_HEIGHT = 1.8f;
constexpr float MIN_HEIGHT = 0.2f, MAX_HEIGHT = 2.7f;
constexpr float FILL = 0.9f;  // of each cell of a wider footprint
constexpr Colour NO_COLOUR{0.62f, 0.62f, 0.6f};

struct Solid {
    std::string_view name;
    glm::vec3 size;
};
constexpr Solid SOLIDS[] = {
    {"box", {0.6f, 0.6f, 0.6f}},     {"ball", {0.5f, 0.5f, 0.5f}},  {"pillar", {0.5f, 1.8f, 0.5f}},
    {"pyramid", {0.8f, 0.9f, 0.8f}}, {"slab", {0.9f, 0.05f, 0.9f}},
};

// An unknown name gets the first entry, so the box has to stay at the front of SOLIDS.
const Solid& shape_named(std::string_view name) {
    const auto* const found =
        std::find_if(std::begin(SOLIDS), std::end(SOLIDS), [&](const Solid& shape) { return shape.name == name; });
    return found == std::end(SOLIDS) ? SOLIDS[0] : *found;
}

std::shared_ptr<Mesh> mesh_of(const std::string& shape, const glm::vec3& size) {
    // Kinds of equal shape and size share one mesh, whatever their colour: the mesh is built with
    // an empty colour and build tints the node. Entries stay until the program ends.
    static std::map<std::tuple<std::string, float, float, float>, std::shared_ptr<Mesh>> built;
    std::shared_ptr<Mesh>& mesh = built[{shape, size.x, size.y, size.z}];
    if (mesh) return mesh;
    Kit on;
    if (shape == "ball") {
        on.ball({0, size.y / 2, 0}, glm::vec3(size.y / 2), {}, 0, 8, 12);
    } else if (shape == "pyramid") {
        const glm::vec2 half(size.x / 2, size.z / 2);
        const glm::vec3 top(0, size.y, 0);
        const glm::vec3 base[] = {
            {-half.x, 0, -half.y}, {half.x, 0, -half.y}, {half.x, 0, half.y}, {-half.x, 0, half.y}};
        // Each side is a sheet whose last two corners are both the tip, which makes it a triangle.
        // The % 4 leads the last side back to the first corner.
        for (std::size_t i = 0; i < 4; ++i) on.sheet(base[i], base[(i + 1) % 4], top, top, {});
    } else {
        on.box({0, size.y / 2, 0}, size, {});
    }
    return mesh = on.ground_shade().finish();
}

const std::shared_ptr<PlainMaterial>& material() {
    static const auto made = PlainMaterial::vertex_coloured(0.9f);
    return made;
}

}  // namespace

bool StandIn::has_model(std::string_view kind) { return Models::has(Kinds::row(kind).model); }

std::unique_ptr<Node3D> StandIn::model_or_stand_in(std::string_view kind) {
    // Models::make may return null, and only then is the solid built.
    auto model = Models::make(Kinds::row(kind).model, colour_of(kind));
    return model ? std::move(model) : build(kind);
}

std::unique_ptr<Node3D> StandIn::build(std::string_view kind) {
    auto root = std::make_unique<Node3D>("StandIn");
    MeshNode& shape = root->make<MeshNode>(mesh_of(shape_of(kind), size_of(kind)), material());
    shape.set_name("Shape");
    shape.tint = colour_of(kind);
    return root;
}

std::string StandIn::shape_of(std::string_view kind) { return std::string(shape_named(Kinds::stand_in_of(kind)).name); }

Colour StandIn::colour_of(std::string_view kind) {
    // A colour that cannot be read as hex becomes a neutral grey instead of an error.
    return Colour::from_hex(Kinds::stand_in_colour_of(kind)).value_or(NO_COLOUR);
}

glm::vec3 StandIn::size_of(std::string_view kind) {
    const Solid& shape = shape_named(Kinds::stand_in_of(kind));
    glm::vec3 size = shape.size;
    const Footprint footprint = PlacementRules::footprint_of(kind);
    const float width = static_cast<float>(footprint.width) * FILL, depth = static_cast<float>(footprint.depth) * FILL;
    // Only footprints of more than one cell replace the solid's own width: two cells give 1.8,
    // while a box on one cell keeps its 0.6.
    if (footprint.width > 1) size.x = width;
    if (footprint.depth > 1) size.z = depth;
    const auto height = static_cast<float>(Kinds::row(kind).height.value_or(0));
    // Heights count in persons of 1.8: a height of 0.5 gives 0.9, and 2 would give 3.6 but is held
    // at 2.7. A height of 0 or none leaves the solid's own, and a slab always stays flat.
    if (height > 0 && shape.name != "slab") size.y = std::clamp(height * PERSON_HEIGHT, MIN_HEIGHT, MAX_HEIGHT);
    // A ball stays round, and within its cells.
    if (shape.name == "ball") size = glm::vec3(std::min({size.y, std::max(size.x, width), std::max(size.z, depth)}));
    return size;
}
