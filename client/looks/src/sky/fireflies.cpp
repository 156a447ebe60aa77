/*
 * Scatters glowing quads over the open ground of an area. spots() chooses the places, material()
 * makes the additive glow, and swarm() joins both into one mesh swarm with flight values for each
 * quad. The area key seeds all chance, so an area gets the same fireflies each time.
 */
#include "client/sky/fireflies.h"

#include <algorithm>

#include "client/ground/ground_heights.h"
#include "core/random.h"
#include "scene/shapes.h"

Fireflies::Look Fireflies::Look::read(const Value& row) {
    Look look;
    // At least 1, since this number divides the count of open cells.
    look.cells_each = std::max(int_of<int>(row, "cellsEach", look.cells_each), 1);
    look.most = int_of<int>(row, "max", look.most);
    look.size = static_cast<float>(real_of(row, "sizeWorld", look.size));
    if (const Value::Array& parts = row["colour"].items(); parts.size() >= 3)
        look.colour = {static_cast<float>(parts[0].as_real()), static_cast<float>(parts[1].as_real()),
                       static_cast<float>(parts[2].as_real()), 1};
    return look;
}

// Cells without ground, with liquid or with a mountain are left out. With 200 open cells, 40 cells
// each and a limit of 3, the division gives 5 and the limit cuts it to 3. A cell may be picked
// twice.
std::vector<glm::vec3> Fireflies::spots(const AreaGrid& grid, std::string_view area_key, int cells_each, int most) {
    std::vector<Cell> open;
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x)
            if (const Cell cell(x, y); grid.ground_at(cell) != 0 && !grid.is_liquid(cell) && !grid.is_mountain(cell))
                open.push_back(cell);
    std::vector<glm::vec3> places;
    if (open.empty()) return places;
    Random chance = Random::from_text(area_key);
    const int count = std::min(most, static_cast<int>(open.size()) / std::max(cells_each, 1));
    for (int i = 0; i < count; ++i) {
        const Cell& cell = chance.pick(open);
        // Adding, removing or reordering draws here moves the fireflies of every area.
        const double aside = chance.real(-0.45, 0.45), up = chance.real(0.45, 2.1), along = chance.real(-0.45, 0.45);
        places.emplace_back(cell.x + aside, GroundMesh::standing_height(grid, cell) + up, cell.y + along);
    }
    return places;
}

// Each call makes a new material on one shared shader, so colours can differ. The strength starts
// at 0 and is left to the caller to raise.
std::shared_ptr<ShaderMaterial> Fireflies::material(const Colour& colour) {
    static const auto shader = Shader::load("shaders/fireflies.glsl", Shader::Kind::UNLIT);
    const auto glow = std::make_shared<ShaderMaterial>(shader, Blending::ADD);
    glow->facing = Facing::CAMERA;
    glow->hazed = false;
    glow->values.set("dot_tex", dot());
    glow->values.set("colour", colour);
    glow->values.set("strength", 0);
    return glow;
}

std::unique_ptr<MeshSwarm> Fireflies::swarm(const std::vector<glm::vec3>& spots, std::string_view area_key, float size,
                                            std::shared_ptr<Material> material) {
    auto all = std::make_unique<MeshSwarm>(Shapes::quad({size, size}), spots.size(), std::move(material));
    all->set_name("Fireflies");
    // The longer key gives the flights a random sequence of their own, apart from the one that
    // chose the places.
    Random chance = Random::from_text(std::string(area_key) + "/flight");
    for (std::size_t i = 0; i < spots.size(); ++i) {
        all->place(i, spots[i]);
        // The phase is spread over a whole turn, so the fireflies don't move in step.
        const double phase = 2 * PI * chance.real(), reach = chance.real(0.25, 0.6), speed = chance.real(0.35, 1.0);
        all->set_custom(i, glm::vec4(phase, reach, speed, chance.real(0.8, 1.9)));
    }
    all->widen_bounds(2);
    return all;
}

const std::shared_ptr<Texture>& Fireflies::dot() {
    // Loaded once; if that fails, plain white stands in from then on.
    static const auto dot = [] {
        auto picture = Texture::load("sky/firefly_dot.png");
        return picture ? picture : Texture::white();
    }();
    return dot;
}
