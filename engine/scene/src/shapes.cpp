/*
 * Builds meshes for simple shapes around the origin. Each shape adds corners to a Builder, joins
 * them into triangles and hands the result over with finish(). Curved shapes bend a grid made by
 * sheet(), flat ones use face() or lid(). Corners are repeated where normals or picture
 * coordinates differ, which keeps edges sharp and lets a picture wrap round. Shapes may give a
 * triangle's corners in either order, since triangle() settles it by the normals.
 */
#include "scene/shapes.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float WHOLE_TURN = 6.28318531f;

class Builder {
public:
    std::uint32_t corner(const glm::vec3& at, const glm::vec3& normal, const glm::vec2& uv) {
        _surface.positions.push_back(at);
        _surface.normals.push_back(normal);
        _surface.uvs.push_back(uv);
        return static_cast<std::uint32_t>(_surface.positions.size() - 1);
    }
    void triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        const auto& at = _surface.positions;
        const glm::vec3 around = glm::cross(at[b] - at[a], at[c] - at[a]);
        // The cross product is twice the area in length. Where a row of corners shrinks to a
        // point, one triangle of each cell has no area and is left out.
        if (glm::dot(around, around) < 1e-16f) return;  // a pole
        // Orders the corners so that they run clockwise seen from the side the normals point to.
        if (glm::dot(around, _surface.normals[a] + _surface.normals[b] + _surface.normals[c]) > 0) std::swap(b, c);
        _surface.indices.insert(_surface.indices.end(), {a, b, c});
    }
    // `right` and `up` reach from the centre to the edges, so they are half the sides. The
    // picture's top left lies at -right + up.
    void face(const glm::vec3& centre, const glm::vec3& right, const glm::vec3& up, const glm::vec3& normal) {
        const std::uint32_t a = corner(centre - right + up, normal, {0, 0});
        const std::uint32_t b = corner(centre + right + up, normal, {1, 0});
        const std::uint32_t c = corner(centre + right - up, normal, {1, 1});
        const std::uint32_t d = corner(centre - right - up, normal, {0, 1});
        triangle(a, b, c);
        triangle(a, c, d);
    }
    // Corners in `rows` + 1 rows of `columns` + 1, as `at` gives them for a share across and a share down.
    template <class At>
    void sheet(int columns, int rows, At at) {
        // The indices are counted from here, so `at` must add exactly one corner per call. With 4
        // columns and 2 rows there are 5 * 3 = 15 corners for 8 cells of two triangles.
        const auto first = static_cast<std::uint32_t>(_surface.positions.size());
        const auto across = static_cast<std::uint32_t>(columns) + 1;
        for (int row = 0; row <= rows; ++row)
            for (int column = 0; column <= columns; ++column)
                at(*this, static_cast<float>(column) / static_cast<float>(columns),
                   static_cast<float>(row) / static_cast<float>(rows));
        for (std::uint32_t row = 0; row < static_cast<std::uint32_t>(rows); ++row) {
            for (std::uint32_t column = 0; column + 1 < across; ++column) {
                const std::uint32_t a = first + row * across + column;
                triangle(a, a + 1, a + across + 1);
                triangle(a, a + across + 1, a + across);
            }
        }
    }
    void lid(float radius, float y, float up, int segments) {
        const std::uint32_t middle = corner({0, y, 0}, {0, up, 0}, {0.5f, 0.5f});
        // The last rim corner repeats the first, so the fan closes without wrapping its index.
        for (int i = 0; i <= segments; ++i) {
            const glm::vec2 way = direction(static_cast<float>(i) / static_cast<float>(segments));
            corner({way.x * radius, y, way.y * radius}, {0, up, 0}, way * 0.5f + 0.5f);
        }
        for (std::uint32_t i = 1; i <= static_cast<std::uint32_t>(segments); ++i)
            triangle(middle, middle + i, middle + i + 1);
    }
    std::shared_ptr<Mesh> finish() { return Mesh::make(std::move(_surface)); }

    // Exactly the same at both ends of a turn.
    static glm::vec2 direction(float turns) {
        // A sine taken at the rounded whole turn is not quite 0, which would leave a hairline gap
        // at the seam. Turn 0 points along +z and a quarter along +x.
        if (turns >= 1) turns -= 1;
        return {std::sin(turns * WHOLE_TURN), std::cos(turns * WHOLE_TURN)};
    }

private:
    Surface _surface;
};

void wall(Builder& build, float top, float bottom, float height, int segments, int rings) {
    // How far the normals tip upwards. For a cone with top 0, bottom 1 and height 1 it is 1, so
    // they rise at 45 degrees.
    const float lean = height != 0 ? (bottom - top) / height : 0;
    build.sheet(segments, rings, [&](Builder& to, float turns, float down) {
        const glm::vec2 way = Builder::direction(turns);
        const float radius = top + (bottom - top) * down;
        to.corner({way.x * radius, height * (0.5f - down), way.y * radius},
                  glm::normalize(glm::vec3(way.x, lean, way.y)), {turns, down});
    });
}

}  // namespace

namespace Shapes {

std::shared_ptr<Mesh> box(const glm::vec3& size) {
    const glm::vec3 h = size * 0.5f;
    Builder build;
    // For each side, right crossed with up points along the normal, so the picture is not mirrored
    // seen from outside.
    build.face({0, 0, h.z}, {h.x, 0, 0}, {0, h.y, 0}, {0, 0, 1});
    build.face({0, 0, -h.z}, {-h.x, 0, 0}, {0, h.y, 0}, {0, 0, -1});
    build.face({h.x, 0, 0}, {0, 0, -h.z}, {0, h.y, 0}, {1, 0, 0});
    build.face({-h.x, 0, 0}, {0, 0, h.z}, {0, h.y, 0}, {-1, 0, 0});
    build.face({0, h.y, 0}, {h.x, 0, 0}, {0, 0, -h.z}, {0, 1, 0});
    build.face({0, -h.y, 0}, {h.x, 0, 0}, {0, 0, h.z}, {0, -1, 0});
    return build.finish();
}

std::shared_ptr<Mesh> sphere(float radius, float height, int segments, int rings) {
    Builder build;
    // `rings` counts the rows of corners between the poles: with 1 there are two rows of cells
    // that meet at the equator.
    build.sheet(std::max(segments, 3), std::max(rings, 1) + 1, [&](Builder& to, float turns, float down) {
        const glm::vec2 way = Builder::direction(turns);
        const bool pole = down == 0 || down == 1;
        // The sine is not exactly 0 at the lower pole, so it is set; the corners there then
        // coincide and triangle() drops the empty halves.
        const float wide = pole ? 0 : std::sin(down * WHOLE_TURN / 2), high = std::cos(down * WHOLE_TURN / 2);
        // The normal of a stretched ball leans the other way than its points.
        const glm::vec3 normal(way.x * wide * height * 0.5f, high * radius, way.y * wide * height * 0.5f);
        to.corner({way.x * wide * radius, high * height * 0.5f, way.y * wide * radius}, glm::normalize(normal),
                  {turns, down});
    });
    return build.finish();
}

std::shared_ptr<Mesh> cylinder(float top_radius, float bottom_radius, float height, int segments, int rings) {
    Builder build;
    wall(build, top_radius, bottom_radius, height, std::max(segments, 3), std::max(rings, 1));
    // A radius of 0 is a tip and gets no lid. The lids use the same number of segments as the
    // wall, so their rims meet.
    if (top_radius > 0) build.lid(top_radius, height / 2, 1, std::max(segments, 3));
    if (bottom_radius > 0) build.lid(bottom_radius, -height / 2, -1, std::max(segments, 3));
    return build.finish();
}

std::shared_ptr<Mesh> tube(float top_radius, float bottom_radius, float height, int segments, int rings) {
    Builder build;
    wall(build, top_radius, bottom_radius, height, std::max(segments, 3), std::max(rings, 1));
    return build.finish();
}

std::shared_ptr<Mesh> torus(float inner_radius, float outer_radius, int rings, int ring_segments) {
    // Inner 1 and outer 3 give a ring 1 thick from its middle line, which lies at radius 2.
    const float thick = (outer_radius - inner_radius) / 2, middle = inner_radius + thick;
    Builder build;
    build.sheet(std::max(rings, 3), std::max(ring_segments, 3), [&](Builder& to, float turns, float about) {
        const glm::vec2 way = Builder::direction(turns), side = Builder::direction(about);
        const float radius = middle + side.y * thick;
        to.corner({way.x * radius, side.x * thick, way.y * radius}, {way.x * side.y, side.x, way.y * side.y},
                  {turns, about});
    });
    return build.finish();
}

std::shared_ptr<Mesh> disc(float radius, int segments) {
    Builder build;
    build.lid(radius, 0, 1, std::max(segments, 3));
    return build.finish();
}

std::shared_ptr<Mesh> quad(const glm::vec2& size) {
    Builder build;
    build.face(glm::vec3(0), {size.x / 2, 0, 0}, {0, size.y / 2, 0}, {0, 0, 1});
    return build.finish();
}

std::shared_ptr<Mesh> plane(const glm::vec2& size, int columns, int rows) {
    Builder build;
    // Lies flat and faces up, with the lower edge of the picture towards +z.
    build.sheet(std::max(columns, 1), std::max(rows, 1), [&](Builder& to, float across, float down) {
        to.corner({(across - 0.5f) * size.x, 0, (down - 0.5f) * size.y}, {0, 1, 0}, {across, down});
    });
    return build.finish();
}

std::shared_ptr<Mesh> pyramid(const glm::vec3& size) {
    const glm::vec3 h = size * 0.5f;
    const glm::vec3 top(0, h.y, 0);
    const glm::vec3 feet[4] = {{-h.x, -h.y, h.z}, {h.x, -h.y, h.z}, {h.x, -h.y, -h.z}, {-h.x, -h.y, -h.z}};
    Builder build;
    for (int i = 0; i < 4; ++i) {
        const glm::vec3 &a = feet[i], &b = feet[(i + 1) % 4];
        // The feet go round so that this product points outwards; the other way round, the sides
        // would face inwards, as triangle() follows the normals.
        const glm::vec3 normal = glm::normalize(glm::cross(b - a, top - a));
        // The three calls may run in any order, which does no harm since each returns the index of
        // its own corner.
        build.triangle(build.corner(a, normal, {0, 1}), build.corner(b, normal, {1, 1}),
                       build.corner(top, normal, {0.5f, 0}));
    }
    build.face({0, -h.y, 0}, {h.x, 0, 0}, {0, 0, h.z}, {0, -1, 0});
    return build.finish();
}

}  // namespace Shapes
