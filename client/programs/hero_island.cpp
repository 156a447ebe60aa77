// Makes the small island that lies on the hero's bench: assets/models/oba_bench_land.mesh

#include "client/ground/lattice.h"
#include "client/stage/shot_rigs.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "scene/mesh.h"

namespace {

constexpr float POINT = 0.01f, STEEP = 0.05f, SKIRT = -0.048f;  // two points to a cell
constexpr Colour EARTH{0.36f, 0.25f, 0.15f};

class Island {
public:
    explicit Island(const AreaGrid& grid) : _grid(grid), _columns(2 * grid.width + 1), _rows(2 * grid.height + 1) {
        const Landforms landforms = GroundMesh::landform_parts(grid);
        for (int j = 0; j < _rows; ++j)
            for (int i = 0; i < _columns; ++i) {
                _land.positions.emplace_back(POINT * static_cast<float>(i - grid.width),
                                             STEEP * GroundMesh::floor_height(grid, landforms, 2 * i, 2 * j),
                                             POINT * static_cast<float>(j - grid.height));
                _land.colours.push_back(GroundMesh::vertex_colour(grid, 2 * i, 2 * j));
            }
        for (int j = 0; j < _rows; ++j)
            for (int i = 0; i < _columns; ++i)
                _land.normals.push_back(
                    glm::normalize(glm::cross(_at(i, j + 1) - _at(i, j - 1), _at(i + 1, j) - _at(i - 1, j))));
    }

    Surface build() {
        _each_cell([this](const Cell& cell) { _add_top(cell); });
        _each_cell([this](const Cell& cell) { _add_skirt(cell); });
        return std::move(_land);
    }

private:
    std::uint32_t _place(int i, int j) const {
        return static_cast<std::uint32_t>(std::clamp(j, 0, _rows - 1) * _columns + std::clamp(i, 0, _columns - 1));
    }
    const glm::vec3& _at(int i, int j) const { return _land.positions[_place(i, j)]; }

    template <class Do>
    void _each_cell(const Do& what) {
        for (int y = 0; y < _grid.height; ++y)
            for (int x = 0; x < _grid.width; ++x)
                if (_grid.has_ground({x, y})) what(Cell(x, y));
    }

    void _add_top(const Cell& cell) {
        const int i = 2 * cell.x, j = 2 * cell.y;
        bool is_flat = true;
        for (int k = 0; k < 9; ++k) is_flat &= std::abs(_at(i + k % 3, j + k / 3).y - _at(i, j).y) <= 1e-5f * STEEP;
        const int step = is_flat ? 2 : 1;
        for (int b = j; b < j + 2; b += step)
            for (int a = i; a < i + 2; a += step) {
                const std::uint32_t nw = _place(a, b), ne = _place(a + step, b), sw = _place(a, b + step),
                                    se = _place(a + step, b + step);
                _land.indices.insert(_land.indices.end(), {nw, ne, se, nw, se, sw});
            }
    }

    void _add_skirt(const Cell& cell) {
        const int i = 2 * cell.x, j = 2 * cell.y;
        const struct {
            Step way;
            glm::ivec2 from, along;
        } sides[] = {{{0, -1}, {i, j}, {1, 0}},
                     {{1, 0}, {i + 2, j}, {0, 1}},
                     {{0, 1}, {i + 2, j + 2}, {-1, 0}},
                     {{-1, 0}, {i, j + 2}, {0, -1}}};
        for (const auto& [way, from, along] : sides) {
            if (_grid.has_ground(cell + way)) continue;
            for (int k = 0; k < 2; ++k) {
                const glm::ivec2 a = from + along * k, b = a + along;
                const glm::vec3 left = _at(a.x, a.y), right = _at(b.x, b.y);
                const auto first = static_cast<std::uint32_t>(_land.positions.size());
                for (const glm::vec3& corner :
                     {left, right, glm::vec3(right.x, SKIRT, right.z), {left.x, SKIRT, left.z}}) {
                    _land.positions.push_back(corner);
                    _land.colours.push_back(EARTH);
                    _land.normals.emplace_back(way.dx, 0, way.dy);
                }
                _land.indices.insert(_land.indices.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
            }
        }
    }

    const AreaGrid& _grid;
    const int _columns, _rows;
    Surface _land;
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string from = arguments.get("from", "content/areas/new-area-3.ground.json"),
                      to = arguments.get("to", "assets/models/oba_bench_land.mesh");
    const auto grid = ShotRigs::ground_grid_from_file(from);
    if (!grid) return 1;
    const Mesh mesh(Island(*grid).build());
    if (!NativeFiles::write(to, write_mesh(mesh))) {
        Log::error("can't write %s", to);
        return 1;
    }
    Log::line("%s: %d triangles", to, mesh.surfaces().front().corner_count() / 3);
    return 0;
}
