// The shapes of lakes, streaks and glow marks.
#include <algorithm>
#include <array>
#include <cmath>

#include "client/ground/ground_look.h"
#include "client/ground/lava.h"
#include "client/ground/packed_cells.h"

namespace {

constexpr float LAKE_FILL = 0.7f;  // of the crater's depth
constexpr int LAKE_RAYS = 40;
constexpr float LAKE_STEP = 0.06f;
constexpr float LAKE_MAX = 6;
constexpr float ABOVE_LEVEL = 0.03f;
constexpr float CAP_RADIUS = 0.24f;  // of a peak without a lake
constexpr float STREAK_MAX = 4.5f;
constexpr float STREAK_STEP = 0.2f;
constexpr float STREAK_LIFT = 0.05f;
constexpr float STREAK_WIDTH_TOP = 0.22f;
constexpr float STREAK_WIDTH_FOOT = 0.06f;
constexpr float STREAK_FALL = 0.3f;  // one that falls less is none
constexpr float NOTABLE = 0.01f;     // rise or fall between two of its points

constexpr float TURN = 2 * glm::pi<float>();

glm::vec2 toward(float angle) { return {std::cos(angle), std::sin(angle)}; }

// The same streaks on every run, whatever the platform.
std::uint64_t seed_of(const Cell& key) {
    // Unsigned products wrap by the language's rules, and negative coordinates convert alike
    // everywhere; std::hash wouldn't promise the same numbers.
    std::uint64_t mixed = static_cast<std::uint64_t>(key.x) * 0x9e3779b97f4a7c15u +
                          static_cast<std::uint64_t>(key.y) * 0xc2b2ae3d27d4eb4fu;
    mixed = (mixed ^ mixed >> 29) * 0xbf58476d1ce4e5b9u;
    return mixed >> 16;
}

// Appends the triangles of one lake after another to a shared Surface. add sets _lake, _level and
// _own first and the helpers read them, so no helper may run before it.
class LavaShape {
public:
    LavaShape(const AreaGrid& grid, const Landforms& landforms, Surface& to)
        : _grid(grid), _landforms(landforms), _to(to) {}

    void add(const LavaWork::Lake& lake) {
        // Good for this call alone: the caller's vector may move its lakes when the next one is
        // pushed, and the next add sets the pointer anew.
        _lake = &lake;
        _level = lake.crater.floor_y + lake.fill;
        _own = CellSet(lake.crater.cells.begin(), lake.crater.cells.end());
        _add_surface();
        const std::uint64_t seed = seed_of(lake.crater.key);
        // Three to five streaks, evenly spread and then turned by -20 to 19 degrees each. A seed
        // of 100 gives 4 streaks from 14 degrees on; the second has (100 >> 3) % 40 - 20 = -8, so
        // it points to 14 + 90 - 8 = 96 degrees. Even five streaks, 72 degrees apart, stay at
        // least 33 apart.
        const std::uint64_t count = 3 + seed % 3;
        const float first = glm::radians(static_cast<float>(seed / 7 % 360));
        for (std::uint64_t k = 0; k < count; ++k) {
            // The cast to float comes before the subtraction, since an unsigned value below 20
            // would wrap.
            const float wobble = glm::radians(static_cast<float>((seed >> 3 * k) % 40) - 20);
            _add_streak(toward(first + TURN * static_cast<float>(k) / static_cast<float>(count) + wobble));
        }
    }

private:
    bool _held() const { return _lake->fill > 0; }

    float _edge(const glm::vec2& dir) const {
        // A peak without a lake has no level to search for, so it gets a round cap of fixed size.
        if (!_held()) return CAP_RADIUS;
        return GroundMesh::lake_edge(_grid, _landforms, _own, _lake->crater.origin, dir, _level, LAKE_STEP, LAKE_MAX);
    }

    // Deep lava is hot, shallow lava has a crust.
    Colour _colour(const glm::vec3& at) const {
        // This also keeps a fill of 0 from being divided by below.
        if (!_held()) return GroundLook::LAVA_COLOUR;
        const float under = _level - GroundMesh::surface_at(_grid, _landforms, at.x, at.z);
        // With a fill of 0.4, ground 0.1 below the level gives a share of 0.25, a quarter of the
        // way from crust to hot.
        return GroundLook::LAVA_CRUST.mixed(GroundLook::LAVA_HOT, std::clamp(under / _lake->fill, 0.0f, 1.0f));
    }

    void _corner(const glm::vec3& at, const Colour& colour) {
        _to.positions.push_back(at);
        _to.colours.push_back(colour);
    }

    // Lays a flat fan at the pool's height: per ray one triangle from the centre to the halfway
    // ring and two from there to the edge, 120 in all. The halfway ring lets the colour follow the
    // depth between centre and shore.
    void _add_surface() {
        struct Ray {
            glm::vec3 middle, edge;
            Colour middle_colour, edge_colour;
        };
        // The rays are worked out first, so that neighbouring wedges share exactly the same
        // corners and each edge is searched for once.
        std::array<Ray, LAKE_RAYS> rays;
        const glm::vec3& pool = _lake->pool;
        for (std::size_t k = 0; k < LAKE_RAYS; ++k) {
            const glm::vec2 dir = toward(TURN * static_cast<float>(k) / LAKE_RAYS);
            const glm::vec3 reach = glm::vec3(dir.x, 0, dir.y) * _edge(dir);
            Ray& ray = rays[k];
            ray = {pool + reach * 0.5f, pool + reach, {}, GroundLook::LAVA_COOL};
            ray.middle_colour = _colour(ray.middle);
            if (_held()) ray.edge_colour = _colour(ray.edge);
        }
        const Colour centre = _held() ? GroundLook::LAVA_HOT : GroundLook::LAVA_COLOUR;
        for (std::size_t k = 0; k < LAKE_RAYS; ++k) {
            // The remainder joins the last ray to the first and closes the ring.
            const Ray &a = rays[k], &b = rays[(k + 1) % LAKE_RAYS];
            // Going to b before a makes the triangles face up; the streaks below keep to the same
            // winding.
            _corner(pool, centre), _corner(b.middle, b.middle_colour), _corner(a.middle, a.middle_colour);
            _corner(a.middle, a.middle_colour), _corner(b.middle, b.middle_colour), _corner(b.edge, b.edge_colour);
            _corner(a.middle, a.middle_colour), _corner(b.edge, b.edge_colour), _corner(a.edge, a.edge_colour);
        }
    }

    // Over the rim, then down the flank as long as it falls.
    std::vector<glm::vec3> _streak_points(const glm::vec2& dir) const {
        std::vector<glm::vec3> points;
        bool falling = false;
        // A streak starts a tenth inside a lake's shore, so that it comes out of the lava, but
        // right at the border of a cap.
        for (float r = _edge(dir) * (_held() ? 0.9f : 1.0f); r <= STREAK_MAX; r += STREAK_STEP) {
            const glm::vec2 at = _lake->crater.origin + dir * r;
            // Cells are centred on whole coordinates, so rounding finds the cell; a streak ends
            // where the crater's own cells do.
            if (!_own.contains({static_cast<int>(std::round(at.x)), static_cast<int>(std::round(at.y))})) break;
            const float y = GroundMesh::surface_at(_grid, _landforms, at.x, at.y) + STREAK_LIFT;
            if (!points.empty()) {
                // Climbing is allowed until the first notable fall, so the rim can be crossed.
                // Heights 1.0, 1.2, 1.1, 1.105, 1.15 keep the first four: 1.1 begins the fall,
                // 1.105 is within the tolerance, and 1.15 ends the streak.
                falling |= y < points.back().y - NOTABLE;
                if (falling && y > points.back().y + NOTABLE) break;
            }
            points.emplace_back(at.x, y, at.y);
        }
        return points;
    }

    void _add_streak(const glm::vec2& dir) {
        const std::vector<glm::vec3> points = _streak_points(dir);
        // From here on there are at least three points, so last is 2 or more and can be divided
        // by.
        if (points.size() < 3) return;
        float crest = points[0].y;
        for (const glm::vec3& point : points) crest = std::max(crest, point.y);
        // The fall counts from the highest point, which is often the rim and not the start.
        if (crest - points.back().y < STREAK_FALL) return;

        const glm::vec3 side(-dir.y, 0, dir.x);
        const auto last = static_cast<float>(points.size() - 1);
        for (std::size_t i = 0; i + 1 < points.size(); ++i) {
            glm::vec3 left[2], right[2];
            Colour colour[2];
            for (std::size_t end = 0; end < 2; ++end) {
                // t runs from 0 at the top to 1 at the foot. Halfway the streak is 0.14 wide but
                // just a quarter cooled, as the colour goes by t squared. The end of one piece has
                // the same t as the start of the next, so no gaps open.
                const float t = static_cast<float>(i + end) / last;
                const glm::vec3 half = side * (STREAK_WIDTH_TOP + (STREAK_WIDTH_FOOT - STREAK_WIDTH_TOP) * t) * 0.5f;
                left[end] = points[i + end] - half;
                right[end] = points[i + end] + half;
                colour[end] = GroundLook::LAVA_COLOUR.mixed(GroundLook::LAVA_COOL, t * t);
            }
            _corner(left[0], colour[0]), _corner(right[0], colour[0]), _corner(right[1], colour[1]);
            _corner(left[0], colour[0]), _corner(right[1], colour[1]), _corner(left[1], colour[1]);
        }
    }

    const AreaGrid& _grid;
    const Landforms& _landforms;
    Surface& _to;
    const LavaWork::Lake* _lake = nullptr;
    float _level = 0;
    CellSet _own;
};

}  // namespace

LavaWork Lava::lava_work(const AreaGrid& grid, const LandformParts& parts) {
    LavaWork work;
    // The shape writes straight into work.lava, so work has to stay in place while lakes are
    // added.
    LavaShape shape(grid, parts, work.lava);
    for (Crater& crater : GroundMesh::volcano_craters(grid, parts)) {
        LavaWork::Lake lake;
        lake.fill = crater.radius > 0 ? Units::CRATER_DIP * LAKE_FILL : 0;
        // Reads the crater, so it must come before the crater is moved into the lake. The pool
        // lies ABOVE_LEVEL over the level by which the shore is found.
        lake.pool = {crater.origin.x, crater.floor_y + lake.fill + ABOVE_LEVEL, crater.origin.y};
        lake.crater = std::move(crater);
        work.lakes.push_back(std::move(lake));
        // The local lake has been moved from by now; the stored one is handed on.
        shape.add(work.lakes.back());
    }
    return work;
}

namespace {

// Of a convex shape, where that is above 0.
template <class Measure>
void keep(std::vector<glm::vec3>& shape, const Measure& measure) {
    // Cuts the shape along the line where the measure is 0, edge by edge. An edge from 0.2 to -0.6
    // gets a new corner at 0.2 / 0.8, a quarter of the way along. A shape that is cut away wholly
    // stays empty through later cuts, as the loop then never runs.
    std::vector<glm::vec3> kept;
    for (std::size_t i = 0; i < shape.size(); ++i) {
        const glm::vec3 &here = shape[i], &next = shape[(i + 1) % shape.size()];
        const float own = measure(here), then = measure(next);
        if (own >= 0) kept.push_back(here);
        if ((own > 0) != (then > 0) && own != then) kept.push_back(glm::mix(here, next, own / (own - then)));
    }
    shape = std::move(kept);
}

// The shores of pools, as the ground's shader draws them: a bank doesn't glow.
class Shores {
public:
    Shores(const AreaGrid& grid, const std::vector<std::uint8_t>& liquids) : _grid(grid), _liquids(liquids) {}

    void add(std::vector<glm::vec3>& triangles, const Cell& cell, std::vector<glm::vec3> shape) const {
        // The shore itself lies at byte 179 of the packed wetness, about 0.702.
        constexpr float SHORE = 0.715f;  // a little within it, since it isn't quite even
        keep(shape, [this](const glm::vec3& at) { return _wetness(at) - SHORE; });
        for (const Step& way : {Step{-1, 0}, Step{1, 0}, Step{0, -1}, Step{0, 1}}) {
            const Cell next(cell.x + way.dx, cell.y + way.dy);
            if (!_grid.is_liquid(next) || _grid.is_lava(next)) continue;
            constexpr float SIDE = 0.37f;  // where another liquid begins
            keep(shape, [&](const glm::vec3& at) {
                // Measured from the cell's centre towards that neighbour: at 0.5, on the common
                // side, it is -0.13 and is cut off, while at 0.2 it is 0.17 and stays.
                return SIDE - glm::dot(glm::vec2(way.dx, way.dy), glm::vec2(at.x, at.z) - glm::vec2(cell.x, cell.y));
            });
        }
        // The shape is still convex, so a fan from its first corner fills it; with fewer than
        // three corners nothing is added.
        for (std::size_t i = 2; i < shape.size(); ++i)
            triangles.insert(triangles.end(), {shape[0], shape[i - 1], shape[i]});
    }

private:
    float _wetness(const glm::vec3& at) const {
        const glm::vec2 place(at.x, at.z), own = glm::fract(place);
        // Shifts the place towards the nearer cell centre before blending: a fraction of 0.25
        // becomes about 0.203, while 0, 0.5 and 1 stay put.
        const glm::vec2 bent = place + own * (own - 0.5f) * (1.0f - own), low = glm::floor(bent), share = bent - low;
        const auto of = [&](int dx, int dy) {
            // Beyond the grid the outermost cells go on, so no index leaves the bytes.
            const int x = std::clamp(static_cast<int>(low.x) + dx, 0, _grid.width - 1);
            const int y = std::clamp(static_cast<int>(low.y) + dy, 0, _grid.height - 1);
            return static_cast<float>(_liquids[_grid.index_of({x, y}) * 4 + 3]) / 255;
        };
        return glm::mix(glm::mix(of(0, 0), of(1, 0), share.x), glm::mix(of(0, 1), of(1, 1), share.x), share.y);
    }

    const AreaGrid& _grid;
    const std::vector<std::uint8_t>& _liquids;
};

}  // namespace

std::vector<glm::vec3> Lava::lava_mark_triangles(const AreaGrid& grid, const Landforms& landforms, const CellRect& rect,
                                                 std::vector<std::uint8_t>& liquids) {
    std::vector<glm::vec3> triangles;
    const CellRect span = GroundMesh::clipped(rect, grid);
    constexpr int SUB = GroundMesh::SUB;
    // Holds a reference to liquids, which may still be empty here; it is filled below before the
    // first add reads it.
    const Shores shores(grid, liquids);
    for (int y = span.y; y < span.y + span.height; ++y)
        for (int x = span.x; x < span.x + span.width; ++x) {
            if (!grid.is_lava({x, y})) continue;
            // Packed at the first lava cell, so an area without lava costs nothing, and left with
            // the caller for the next call. A vector that comes in filled is used as it is and
            // must match the grid.
            if (liquids.empty())
                liquids = GroundMesh::pack_liquids(GroundMesh::pack_cells(grid), grid.width, grid.height);
            for (int j = y * SUB; j < (y + 1) * SUB; ++j)
                for (int i = x * SUB; i < (x + 1) * SUB; ++i) {
                    const auto at = [&](int di, int dj) {
                        return GroundMesh::floor_point(grid, landforms, i + di, j + dj);
                    };
                    const glm::vec3 east = at(1, 0), south = at(0, 1);
                    shores.add(triangles, {x, y}, {at(0, 0), east, south});
                    shores.add(triangles, {x, y}, {east, at(1, 1), south});
                }
        }
    return triangles;
}
