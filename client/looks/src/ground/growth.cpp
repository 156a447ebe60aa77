#include "client/ground/growth.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "client/ground/area_view.h"
#include "client/ground/ground_heights.h"
#include "client/ground/ground_look.h"
#include "core/random.h"
#include "rules/world/ground_types.h"
#include "scene/mesh_builder.h"

namespace {

constexpr Colour GREENS[] = {{0.45f, 0.76f, 0.3f}, {0.4f, 0.7f, 0.28f}, {0.56f, 0.82f, 0.34f}};
constexpr Colour STRAWS[] = {{0.8f, 0.74f, 0.45f}, {0.7f, 0.7f, 0.4f}, {0.62f, 0.66f, 0.38f}};
constexpr Colour MIXED[] = {{1, 1, 0.96f}, {1, 0.8f, 0.25f}, {0.95f, 0.55f, 0.7f}, {0.6f, 0.55f, 0.95f}};
constexpr Colour SUNNY[] = {{1, 0.75f, 0.15f}, {1, 0.85f, 0.3f}, {1, 1, 0.96f}};
constexpr Colour BELLS[] = {{0.5f, 0.5f, 0.95f}, {0.65f, 0.55f, 0.95f}, {1, 1, 0.96f}};

// By the trigrams that a ground's picture shows.
constexpr struct Flora {
    std::string_view picture;
    std::span<const Colour> blades, petals;
    float thick;  // the share of its cells that bear grass
} FLORA[] = {
    {"earth/earth", GREENS, {}, 0.6f}, {"mountain/earth", GREENS, {}, 0.6f}, {"water/earth", GREENS, MIXED, 1},
    {"wind/earth", GREENS, MIXED, 1},  {"fire/earth", GREENS, SUNNY, 1},     {"thunder/earth", GREENS, BELLS, 1},
    {"earth/wind", STRAWS, {}, 0.3f},  {"earth/thunder", STRAWS, {}, 0.15f},
};

const Flora* flora_of(int kw) {
    const auto* const flora = std::find_if(std::begin(FLORA), std::end(FLORA),
                                           [&](const Flora& each) { return each.picture == GroundTypes::tile_of(kw); });
    return flora == std::end(FLORA) ? nullptr : flora;
}

glm::vec3 around(int i, int of, float y = 0) {
    const float yaw = 2 * PI * static_cast<float>(i) / static_cast<float>(of);
    return {std::cos(yaw), y, std::sin(yaw)};
}

// So many of them stand there that each corner counts.
std::shared_ptr<Mesh> finish(MeshBuilder& on) {
    Surface surface = on.take();
    merge_corners(surface);
    return Mesh::make(std::move(surface));
}

std::shared_ptr<Mesh> tuft() {
    constexpr int BLADES = 5;
    constexpr Colour ROOT{0.74f, 0.78f, 0.74f};
    MeshBuilder on;
    Random chance = Random::from_text("tuft");
    for (int i = 0; i < BLADES; ++i) {
        const glm::vec3 out = around(i, BLADES), aside = glm::vec3(-out.z, 0, out.x) * 0.032f;
        const auto high = static_cast<float>(chance.real(0.16, 0.3)), lean = static_cast<float>(chance.real(0.1, 0.2));
        const glm::vec3 a = out * 0.05f - aside, b = out * 0.05f + aside, tip = out * lean + glm::vec3(0, high, 0);
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, a)}) {
            on.set_colour(ROOT);
            on.add_corner(from);
            on.add_corner(to);
            on.set_colour({});
            on.add_corner(tip);
        }
    }
    return finish(on);
}

std::shared_ptr<Mesh> flower() {
    constexpr int PETALS = 5;
    constexpr float HIGH = 0.17f;
    constexpr Colour STEM{0.4f, 0.7f, 0.3f}, HEART{1, 0.8f, 0.35f};
    MeshBuilder on;
    const glm::vec3 top(0, HIGH, 0), aside(0.008f, 0, 0);
    on.set_colour(STEM);
    on.add_triangle(-aside, aside, top);
    on.add_triangle(aside, -aside, top);
    for (int i = 0; i < PETALS; ++i) {
        const glm::vec3 out = around(i, PETALS, 0.3f), across = glm::vec3(-out.z, 0, out.x) * 0.026f;
        const glm::vec3 a = top + out * 0.036f - across, b = top + out * 0.036f + across;
        on.set_colour({});
        on.add_triangle(top, a, b);
        on.add_triangle(top + out * 0.066f, b, a);
        on.set_colour(HEART);
        on.add_triangle(top + glm::vec3(0, 0.014f, 0), top + around(i, PETALS, 0.5f) * 0.018f,
                        top + around(i + 1, PETALS, 0.5f) * 0.018f);
    }
    return finish(on);
}

void grow(Growth::Plants& plants, const AreaGrid& grid, const Landforms& level, const Cell& cell, bool sparse) {
    constexpr float STEEP = 0.2f;  // above the cell's middle: there a cliff begins
    constexpr double SPARSE = 1.0 / 3;
    const Flora* const flora = flora_of(grid.ground_at(cell));
    if (!flora) return;
    Random chance(std::hash<Cell>()(cell));
    const auto put = [&](std::vector<Growth::Plant>& to, int count, std::span<const Colour> colours) {
        for (int i = 0; i < count; ++i) {
            const auto x = static_cast<float>(cell.x + chance.real(-0.45, 0.45)),
                       z = static_cast<float>(cell.y + chance.real(-0.45, 0.45));
            const Growth::Plant plant{{x, GroundMesh::surface_at(grid, level, x, z), z},
                                      static_cast<float>(chance.real(0, 2 * PI)),
                                      static_cast<float>(chance.real(0.7, 1.3)),
                                      chance.pick(colours)};
            const bool is_kept = chance.chance(SPARSE) || !sparse;
            if (is_kept && plant.at.y - GroundMesh::surface_height(grid, cell) < STEEP) to.push_back(plant);
        }
    };
    if (chance.chance(flora->thick)) put(plants.tufts, chance.chance(0.3) ? 3 : 1, flora->blades);
    if (!flora->petals.empty()) put(plants.flowers, 3, flora->petals);
}

// Where they stand is worked out beside the frames: there are many.
struct Swarm {
    explicit Swarm(const std::vector<Growth::Plant>& plants) {
        constexpr float REACH = 0.5f;  // of the largest
        for (const Growth::Plant& plant : plants) {
            all.emplace_back(placement(plant.at, {0, plant.yaw, 0}, glm::vec3(plant.size)), plant.colour);
            bounds.add(plant.at);
        }
        bounds = bounds.widened(REACH);
    }
    std::vector<std::pair<glm::mat4, Colour>> all;
    Box bounds;
};

}  // namespace

struct Growth::Swarms {
    Swarm tufts, flowers;
};

Growth::Growth(std::shared_ptr<const AreaGrid> grid, Covered covered)
    : Node3D("Growth"), _grid(std::move(grid)), _covered(std::move(covered)) {}

Growth::Plants Growth::plants_on(const AreaGrid& grid, const CellSet& covered, bool sparse) {
    const std::size_t cells = static_cast<std::size_t>(grid.width) * static_cast<std::size_t>(grid.height);
    Landforms level;  // nothing grows on mountains
    level.lifts.assign(cells, 0);
    level.groups.assign(cells, -1);
    Plants plants;
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x)
            if (const Cell cell(x, y); !grid.is_portal(cell) && !covered.contains(cell))
                grow(plants, grid, level, cell, sparse);
    return plants;
}

void Growth::renew() {
    if (std::exchange(_is_due, true)) return;
    later([this] { build(); });
}

void Growth::build() {
    _is_due = false;
    dynamic_cast<AreaView&>(*parent()).off_thread<Swarms>(
        [grid = std::make_shared<const AreaGrid>(_grid->copy()), covered = _covered(), sparse = GroundLook::sparse] {
            const Plants plants = plants_on(*grid, covered, sparse);
            return Swarms{Swarm(plants.tufts), Swarm(plants.flowers)};
        },
        [this, drawing = ++_drawings](const Swarms& swarms) {
            if (drawing == _drawings) _show(swarms);
        });
}

void Growth::_show(const Swarms& swarms) {
    static const auto blades = tuft(), bloom = flower();
    static const auto paint = PlainMaterial::vertex_coloured();
    while (!children().empty()) children().back()->free_now();
    const auto put = [this](const std::shared_ptr<Mesh>& mesh, const Swarm& of) {
        if (of.all.empty()) return;
        MeshSwarm& swarm = make<MeshSwarm>(mesh, of.all.size(), paint);
        swarm.set_bounds(of.bounds);
        for (std::size_t i = 0; i < of.all.size(); ++i) {
            swarm.place(i, of.all[i].first);
            swarm.set_colour(i, of.all[i].second);
        }
    };
    put(blades, swarms.tufts);
    put(bloom, swarms.flowers);
}
