#include "client/control/place_marks.h"

#include <cmath>

#include "client/ground/ground_heights.h"
#include "client/units.h"
#include "core/lists.h"
#include "ground_lines.h"
#include "scene/visual.h"

namespace {

constexpr Colour LINE{1, 1, 1, 0.92f}, WASH{1, 1, 1, 0.18f}, UNDER{0.165f, 0.129f, 0.208f, 0.35f};
constexpr Colour REFUSED{1, 1, 1, 0.9f}, REFUSED_UNDER{0.165f, 0.129f, 0.208f, 0.55f};
constexpr float HALF = Units::CELL_3D / 2;

struct Edge {
    glm::vec3 from, to;
};

// Where a cell that changes meets one that doesn't, or a step in the ground.
std::vector<Edge> edges_of(const AreaGrid& grid, const std::vector<Cell>& cells) {
    constexpr Step SIDES[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
    std::vector<Edge> edges;
    for (const Cell& cell : cells) {
        const float height = GroundMesh::surface_height(grid, cell);
        for (const Step& side : SIDES) {
            const Cell next = cell + side;
            if (holds(cells, next) && std::abs(GroundMesh::surface_height(grid, next) - height) < 1e-4f) continue;
            const glm::vec3 out(side.dx, 0, side.dy), along(-side.dy, 0, side.dx);
            const glm::vec3 middle = Units::cell_to_world(cell, height) + out * HALF;
            edges.push_back({middle - along * HALF, middle + along * HALF});
        }
    }
    return edges;
}

void add_edges(MeshBuilder& mesh, const std::vector<Edge>& edges, const Colour& colour, float half_width, float above) {
    mesh.set_colour(colour);
    for (const Edge& edge : edges) {
        const glm::vec3 past = glm::normalize(edge.to - edge.from) * half_width, up(0, above, 0);
        GroundLines::add(mesh, edge.from - past + up, edge.to + past + up, half_width);  // so that corners close
    }
}

}  // namespace

PlaceMarks::PlaceMarks(std::shared_ptr<const AreaGrid> grid) : LyingThings(std::move(grid), "PlaceMarks") {
    MeshBuilder square;
    GroundLines::add_square(square, HALF - 0.08f, 0.035f);
    _marker = &make<MeshNode>(square.finish(), GroundLines::paint(LINE));
    const auto paint = GroundLines::paint({});
    paint->vertex_colours = true;
    _patch = &make<MeshNode>(nullptr, paint);
    hide_place_marker();
}

void PlaceMarks::show_place_marker(const Cell& cell) {
    hide_place_marker();
    lay_on(cell, *_marker, SCROLL_ABOVE);
    _marker->set_visible(true);
}

void PlaceMarks::show_place_patch(const std::vector<Cell>& cells, const std::vector<Cell>& refused) {
    hide_place_marker();
    if (cells.empty() && refused.empty()) return;
    _patch->set_mesh(patch_mesh(grid(), cells, refused));
    _patch->set_visible(true);
}

void PlaceMarks::hide_place_marker() {
    _marker->set_visible(false);
    _patch->set_visible(false);
}

// One mesh, whose later parts lie a little higher.
std::shared_ptr<Mesh> PlaceMarks::patch_mesh(const AreaGrid& grid, const std::vector<Cell>& cells,
                                             const std::vector<Cell>& refused) {
    const auto place = [&](const Cell& cell, float above) {
        return Units::cell_to_world(cell, GroundMesh::surface_height(grid, cell) + above);
    };
    MeshBuilder mesh;
    mesh.set_colour(WASH);
    for (const Cell& cell : cells) {
        const glm::vec3 middle = place(cell, 0.02f), half(0, 0, HALF);
        GroundLines::add(mesh, middle - half, middle + half, HALF);
    }
    const std::vector<Edge> edges = edges_of(grid, cells);
    add_edges(mesh, edges, UNDER, 0.045f, 0.025f);
    add_edges(mesh, edges, LINE, 0.025f, 0.03f);
    mesh.set_colour(REFUSED_UNDER);
    for (const Cell& cell : refused) GroundLines::add_cross(mesh, place(cell, 0.035f), 0.3f, 0.085f);
    mesh.set_colour(REFUSED);
    for (const Cell& cell : refused) GroundLines::add_cross(mesh, place(cell, 0.04f), 0.3f, 0.05f);
    return mesh.finish();
}
