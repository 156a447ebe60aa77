/*
 * Builds the four walls of a room round an AreaGrid and hides those that would block the camera's
 * view of the inside. The constructor takes the sides in turn and gathers boards, window, posts
 * and doors under one node for each. The list of posts is shared between sides, so their order
 * decides which one owns a corner post. Later, whenever camera_due fires, look_from measures the
 * eye against each stored wall and shows or hides its node.
 */
#include <algorithm>
#include <cmath>
#include <string>

#include "boards.h"
#include "client/homes/room.h"
#include "client/models/mesh_kit.h"
#include "client/units.h"
#include "house_colours.h"
#include "scene/scene.h"

namespace {

constexpr float ROOM_STRIPE = 1;
constexpr float POLE_EVERY = 3, POLE_OVER = 0.06f;  // of the room's height
constexpr float DOOR_WIDTH = 1, DOOR_HEIGHT = 2.1f;
constexpr float WINDOW_WIDTH = 2, WINDOW_HEIGHT = 1.25f, SILL = 1.05f, FRAME = 0.08f, WINDOW_POST = 0.16f;
constexpr float BESIDE_WINDOW = WINDOW_WIDTH / 2 + FRAME + WINDOW_POST;
constexpr float LEAST_PANE = 0.3f;  // lower walls have no window
constexpr float NEAR = 0.3f;
constexpr Colour NIGHT_TOP{0.1f, 0.12f, 0.3f}, NIGHT_LOW{0.26f, 0.33f, 0.55f}, STAR{0.98f, 0.94f, 0.78f};

struct Side {
    std::string name;
    glm::vec3 from, to, inward;
    Cell middle;  // the wall stands as high as the floor there
};

std::vector<Side> sides_of(const AreaGrid& grid) {
    const int width = grid.width, height = grid.height;
    // The middle of cell 0 lies at 0, so the walls stand half a cell further out: eight cells
    // reach from -0.5 to 7.5 cell sizes.
    const float west = -0.5f * Units::CELL_3D, north = west, east = (static_cast<float>(width) - 0.5f) * Units::CELL_3D,
                south = (static_cast<float>(height) - 0.5f) * Units::CELL_3D;
    // The sides go round the room, each starting where another ends. Each corner is thus the start
    // of exactly one wall and gets a post even where the spacing misses the far end. The way along
    // a side crossed with up gives its inward direction.
    return {{"wall-north", {west, 0, north}, {east, 0, north}, {0, 0, 1}, {width / 2, 0}},
            {"wall-south", {east, 0, south}, {west, 0, south}, {0, 0, -1}, {width / 2, height - 1}},
            {"wall-west", {west, 0, south}, {west, 0, north}, {1, 0, 0}, {0, height / 2}},
            {"wall-east", {east, 0, north}, {east, 0, south}, {-1, 0, 0}, {width - 1, height / 2}}};
}

float floor_at(const AreaGrid& grid, const Cell& cell) {
    return static_cast<float>(grid.level_at({cell.x, cell.y})) * Units::LEVEL_HEIGHT;
}

// --- Doors ---

bool is_beside(const AreaGrid& grid, const Side& side, const Cell& cell) {
    if (side.inward.z != 0) return cell.y == (side.inward.z > 0 ? 0 : grid.height - 1);
    return cell.x == (side.inward.x > 0 ? 0 : grid.width - 1);
}

// In a corner the door stands in the north or south wall.
std::vector<Cell> door_cells(const AreaGrid& grid, const Side& side) {
    std::vector<Cell> cells;
    for (const auto& [cell, portal] : grid.portals) {
        const bool is_corner = side.inward.x != 0 && (cell.y == 0 || cell.y == grid.height - 1);
        if (!is_corner && is_beside(grid, side, cell)) cells.push_back(cell);
    }
    return cells;
}

// Counts corner cells too, unlike door_cells: a portal at (0, 0) has its door in the north wall,
// yet also keeps the west wall from getting a window.
bool has_door(const AreaGrid& grid, const Side& side) {
    for (const auto& [cell, portal] : grid.portals)
        if (is_beside(grid, side, cell)) return true;
    return false;
}

void add_door(Boards& on, const WallSpot& foot, float room_height) {
    constexpr float HALF = DOOR_WIDTH / 2, JAMB = 0.12f;
    // A low room gets a lower door, so that the trim above still fits: a height of 2.3 gives a
    // door of 1.9 and trim up to 2.02.
    const float height = std::min(DOOR_HEIGHT, room_height - 0.4f);
    on.panel(foot, {-HALF, HALF, 0, height}, 0.03f, HouseColours::DOOR);
    for (const float x : {-0.34f * HALF, 0.34f * HALF})
        on.panel(foot, {x - 0.015f, x + 0.015f, 0.06f, height - 0.06f}, 0.035f,
                 MeshKit::darker(HouseColours::DOOR, 0.3f));
    for (const float x : {-HALF - JAMB / 2, HALF + JAMB / 2})
        on.panel(foot, {x - JAMB / 2, x + JAMB / 2, 0, height + JAMB}, 0.04f, HouseColours::TRIM);
    on.panel(foot, {-HALF - JAMB, HALF + JAMB, height, height + JAMB}, 0.04f, HouseColours::TRIM);
    on.panel(foot, WallRect::around(0.6f * HALF, 0.47f * height, 0.1f, 0.1f), 0.05f, HouseColours::KNOB);
}

// --- Windows ---

float window_top(float room_height) { return std::min(SILL + WINDOW_HEIGHT, room_height - 0.45f); }
bool has_room_for_window(float run, float room_height) {
    return run >= 2 * BESIDE_WINDOW && window_top(room_height) - SILL >= LEAST_PANE;
}

void add_window(Boards& on, const WallSpot& foot, float room_height, const Colour& frame, const Colour& header) {
    constexpr float HALF = WINDOW_WIDTH / 2;
    const float top = window_top(room_height), height = top - SILL;
    on.panel(foot, {-HALF - FRAME, HALF + FRAME, SILL - FRAME, top + FRAME}, 0.025f, frame);
    on.panel_flat(foot, {-HALF, HALF, SILL, top}, 0.035f, NIGHT_LOW, NIGHT_TOP);
    constexpr glm::vec2 STARS[] = {{-0.62f, 0.86f}, {-0.18f, 0.68f}, {0.34f, 0.9f}, {0.7f, 0.62f}, {0.08f, 0.95f}};
    for (const glm::vec2& star : STARS)
        on.panel_flat(foot, WallRect::around(star.x * HALF, SILL + star.y * height, 0.044f, 0.044f), 0.04f, STAR, STAR);
    on.panel(foot, WallRect::around(0, SILL + height / 2, 0.06f, height), 0.045f, frame);
    on.panel(foot, WallRect::around(0, SILL + height / 2, WINDOW_WIDTH, 0.06f), 0.045f, frame);
    // The box is sized along the axes, so the absolute values turn a negative direction, as on the
    // south wall, into a positive length. This works because walls run along x or z.
    const auto board = [&](float y, float off, float length, float thick, float deep, const Colour& colour) {
        on.box(foot.point(0, y, off),
               glm::abs(foot.along) * length + glm::abs(foot.out) * deep + glm::vec3(0, thick, 0), colour);
    };
    board(SILL - FRAME - 0.03f, 0.09f, 2 * (HALF + FRAME + 0.08f), 0.06f, 0.16f, MeshKit::lighter(frame, 0.08f));
    board(top + FRAME + 0.09f, 0.06f, 2 * BESIDE_WINDOW, 0.18f, 0.12f, header);
}

std::vector<float> posts_every(float distance, float run) {
    std::vector<float> places;
    // The small allowance keeps the post at the far end despite rounding: a distance of 3 gives 0,
    // 3, 6 and 9 for a run of 9, but stops at 6 for a run of 8. The distance must be above zero,
    // or the loop never ends.
    for (float at = 0; at <= run + 0.001f; at += distance) places.push_back(at);
    return places;
}

}  // namespace

// Both ends, then either side of the window: a run of 6 gives 0, 6, 1.76 and 4.24. On a run below
// 2.48 the inner two would fall outside the wall.
std::vector<float> RoomWalls::side_wall_posts(float run) {
    return {0, run, run / 2 - BESIDE_WINDOW, run / 2 + BESIDE_WINDOW};
}

RoomWalls::RoomWalls(const EnclosureStyle& style, const AreaGrid& grid) : Node3D("Room") {
    const float height = style.room_height, rise = style.lean_up * height, lean = style.lean_in * height;
    const bool is_home = style.planks && !style.workshop;
    EnclosureStyle roof = style;
    if (is_home && style.roof) {
        roof.planks = false;
        roof.canvas = *style.roof;
        roof.canvas2 = MeshKit::darker(*style.roof, 0.12f);
    }
    std::vector<glm::vec3> posts;  // of all walls so far
    for (const Side& side : sides_of(grid)) {
        const glm::vec3 floor(0, floor_at(grid, side.middle), 0), up(0, height, 0), inward = side.inward;
        const glm::vec3 from = side.from + floor, to = side.to + floor;
        const float run = glm::distance(from, to);
        const glm::vec3 way = (to - from) / run;

        Boards on;
        on.wall(style, from, to, up, ROOM_STRIPE, inward);
        const glm::vec3 edge = inward * lean + glm::vec3(0, rise, 0);
        // The normalised vector is square to the leaning edge: their dot product is lean * rise -
        // rise * lean = 0.
        on.wall(roof, from + up, to + up, edge, ROOM_STRIPE, glm::normalize(glm::vec3(0, lean, 0) - inward * rise),
                lean);
        if (style.planks) {
            const glm::vec3 top = up + inward * 0.03f;
            on.beam(style.pole, from + top, to + top, inward, 0.22f);
        } else {
            const glm::vec3 hem = up + edge + inward * 0.02f;
            // Both ends are drawn in by the lean, since the edges of the neighbouring walls come
            // in by as much at the corners.
            on.bunting(style.trim, from + hem + way * lean, to + hem - way * lean, inward);
        }

        const bool has_window = is_home && inward.x != 0 && !has_door(grid, side) && has_room_for_window(run, height);
        if (has_window) add_window(on, {from + way * run / 2.0f, way, inward}, height, style.trim, style.pole);
        std::vector<Timber::Pole> poles;
        std::vector<glm::vec3> caps;
        const float tall = height * (1 + POLE_OVER);
        for (const float place : has_window ? side_wall_posts(run)
                                            : posts_every(POLE_EVERY * Units::CELL_3D * (style.planks ? 2 : 1), run)) {
            const glm::vec3 foot = from + way * place + inward * 0.02f;
            // Only the ground plan counts. Two walls that meet set their feet 0.02 inward, each
            // its own way, so these are about 0.03 apart. With planks the first wall keeps the
            // shared post, which is then hidden along with that wall.
            const bool stands = std::any_of(posts.begin(), posts.end(), [&](const glm::vec3& other) {
                return std::hypot(other.x - foot.x, other.z - foot.z) < 0.1f;
            });
            if (style.planks && stands) continue;
            posts.push_back(foot);
            poles.push_back({foot + glm::vec3(0, tall / 2, 0), style.planks ? 2.6f : 1.4f, tall});
            if (!style.planks) caps.push_back(foot + glm::vec3(0, tall + 0.06f, 0));
        }
        if (is_home)
            for (const Cell& cell : door_cells(grid, side)) {
                const glm::vec3 at = Units::cell_to_world(cell, floor_at(grid, cell));
                const glm::vec3 foot = inward.z != 0 ? glm::vec3(at.x, at.y, from.z) : glm::vec3(from.x, at.y, at.z);
                add_door(on, {foot, way, inward}, height);
            }

        Node3D& wall = make<Node3D>(side.name);
        wall.add(Timber::canvas(on.finish()));
        if (!poles.empty()) wall.add(Timber::poles(poles, style.pole));
        if (!caps.empty()) wall.add(Timber::caps(caps, 0.7f, style.trim));
        _walls.push_back({&wall, {from, inward, from.y + height + rise, lean + 0.4f}});
    }
}

bool RoomWalls::shows(const glm::vec3& eye, const Wall& wall) {
    return glm::dot(eye - wall.at, wall.inward) > (eye.y > wall.top ? wall.reach : NEAR);
}

void RoomWalls::look_from(const glm::vec3& eye) {
    for (const Standing& one : _walls) one.node->set_visible(shows(eye, one.wall));
}

void RoomWalls::on_enter() {
    scene()->camera_due.connect(*this, [this](double) {
        // Without a camera the walls stay as they were. The eye is brought into the room's own
        // space, in which the walls are stored.
        const Camera* const camera = view() ? view()->camera() : nullptr;
        if (camera) look_from(to_own(camera->world_position()));
    });
}
