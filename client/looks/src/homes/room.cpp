/*
 * Shows a room from the inside: walls in the style of its kind, and a picture repeated over the
 * ground around it. The constructor just stores what build needs. Worn colours can change
 * afterwards through recolour, which replaces the walls and leaves the surround alone.
 */
#include "client/homes/room.h"

#include <utility>

#include "client/models/mesh_kit.h"
#include "client/models/model_pictures.h"
#include "client/units.h"
#include "core/numbers.h"
#include "rules/things/kinds.h"
#include "scene/shapes.h"
#include "scene/visual.h"

Room::Room(std::shared_ptr<const AreaGrid> grid, std::string kind, std::optional<WornColours> colours)
    : Node3D("room"), _grid(std::move(grid)), _kind(std::move(kind)), _colours(colours) {}

void Room::build() {
    _build_walls();
    _build_surround();
}

void Room::recolour(std::optional<WornColours> colours) {
    if (colours == _colours) return;
    _colours = colours;
    // Before build there are no walls to replace; the stored colours are used once it runs.
    if (_walls) _build_walls();
}

void Room::_build_walls() {
    if (_walls) _walls->free_now();
    // Read afresh from the kind, so taking the worn colours away brings the kind's own back.
    EnclosureStyle style = Enclosures::style_of(_kind);
    if (_colours) {
        style.canvas = _colours->walls;
        style.canvas2 = MeshKit::darker(_colours->walls, 0.15f);
        style.roof = _colours->roof;
    }
    _walls = make<RoomWalls>(style, *_grid);
}

// One picture lies below the area itself, and goes on around it.
void Room::_build_surround() {
    // Odd, so that the middle picture lies exactly under the area.
    constexpr int AREAS = 9;  // across, and down
    constexpr float BELOW = 0.03f;
    const auto picture = ModelPictures::get(ModelPictures::around_room(_kind));
    if (!picture) return;
    // The texture runs to 9 across the plane and would not repeat without this.
    picture->edge = Texture::Edge::REPEAT;
    const Value& backdrop = Kinds::row(_kind).enclosure["backdrop"];
    const auto width = static_cast<float>(_grid->width), depth = static_cast<float>(_grid->height);
    const float shade = Numbers::hold_between(
        backdrop.has("surroundShade") ? static_cast<float>(real_of(backdrop, "surroundShade")) : 1, 0.0f, 1.0f);
    auto paint = PlainMaterial::unlit({shade, shade, shade});
    paint->texture = picture;
    paint->texture_scale = glm::vec2(AREAS);
    MeshNode& ground = make<MeshNode>(Shapes::plane(glm::vec2(width, depth) * static_cast<float>(AREAS)), paint);
    ground.set_name("Surround");
    const auto level = static_cast<float>(_grid->level_at({_grid->width / 2, _grid->height / 2}));
    // An area 10 wide has its middle at 4.5. The plane then reaches from -40.5 to 49.5, and its
    // fifth picture from -0.5 to 9.5.
    ground.set_position({(width - 1) / 2, level * Units::LEVEL_HEIGHT - BELOW, (depth - 1) / 2});
}
