/*
 * Builds smooth, coloured surfaces out of simple pieces and gathers them in one _surface. A ball
 * becomes rings for skin, and skin, tube and sheet all lay rows of points that _sheet joins into
 * triangles. add copies in another shape, while blush and add_wings change points that are already
 * there, so the order of calls matters. finish hands the surface over as a mesh.
 */
#include "soft_shapes.h"

#include <cmath>
#include <utility>

#include "scene/mesh_builder.h"

namespace {

// A whole number, so that the wave meets itself where the ring closes.
constexpr float FOLDS_AROUND = 7;

// A vector too short to have a direction gives `otherwise` instead of a division by nearly zero.
glm::vec3 unit(const glm::vec3& v, const glm::vec3& otherwise) {
    const float length = glm::length(v);
    return length > 1e-6f ? v / length : otherwise;
}

}  // namespace

// Rows of equally many places, the first one repeated at their end. Each piece gets normals of its own, so that a
// neighbour which only touches it doesn't bend them.
void SoftShape::_sheet(const std::vector<std::vector<glm::vec3>>& rows, const std::vector<SoftRing>& paint) {
    Surface piece;
    // There must be at least one row, and `paint` needs an entry for each.
    const auto across = static_cast<std::uint32_t>(rows.front().size());
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (const glm::vec3& at : rows[row]) {
            piece.positions.push_back(at);
            piece.colours.push_back(paint[row].colour);
            // How far the dye takes goes into the first texture coordinate; the second stays 0
            // until add_wings sets it.
            piece.uvs.emplace_back(paint[row].dyed, 0);
        }
    for (std::uint32_t row = 0; row + 1 < rows.size(); ++row)
        for (std::uint32_t i = 0; i + 1 < across; ++i) {
            // The corners of one square: with 29 places across, row 1 and i 3 give a 32, b 33, c
            // 61 and d 62.
            const std::uint32_t a = row * across + i, b = a + 1, c = a + across, d = c + 1;
            const auto add = [&](std::uint32_t p, std::uint32_t q, std::uint32_t r) {
                const auto& at = piece.positions;
                // Rows that shrink to a point or lie on each other give triangles without area,
                // which are left out. The comparison is exact, so a closing ring needs a radius of
                // exactly 0.
                if (at[p] == at[q] || at[q] == at[r] || at[p] == at[r]) return;
                piece.indices.insert(piece.indices.end(), {p, q, r});
            };
            add(a, b, c);
            add(b, d, c);
        }
    smooth_normals(piece);

    // Taken before the points are appended, since the piece counts its indices from 0.
    const auto first = static_cast<std::uint32_t>(_surface.positions.size());
    const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    append(_surface.positions, piece.positions);
    append(_surface.normals, piece.normals);
    append(_surface.colours, piece.colours);
    append(_surface.uvs, piece.uvs);
    for (const std::uint32_t index : piece.indices) _surface.indices.push_back(first + index);
}

SoftShape& SoftShape::skin(const std::vector<SoftRing>& rings, int segments) {
    std::vector<std::vector<glm::vec3>> rows;
    for (const SoftRing& ring : rings) {
        std::vector<glm::vec3>& row = rows.emplace_back();
        // A positive tip lowers the front and raises the back: with 0.4 and a depth of 0.11 the
        // front drops by 0.043.
        const float sin = std::sin(ring.tip), cos = std::cos(ring.tip);
        for (int i = 0; i < segments; ++i) {
            const float angle = 2 * PI * static_cast<float>(i) / static_cast<float>(segments);
            // Folds of 0.07 swing the radius between 0.93 and 1.07, seven times around.
            const float out = 1 + ring.folds * std::cos(angle * FOLDS_AROUND);
            const glm::vec2 flat = ring.radii * out * glm::vec2(std::sin(angle), std::cos(angle));
            row.push_back(ring.at + glm::vec3(flat.x, -sin * flat.y, cos * flat.y));
        }
        row.push_back(row.front());
    }
    _sheet(rows, rings);
    return *this;
}

SoftShape& SoftShape::ball(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float dyed, int rings,
                           int segments) {
    std::vector<SoftRing> all;
    for (int i = 0; i <= rings; ++i) {
        const float angle = PI * static_cast<float>(i) / static_cast<float>(rings);
        // The sine of PI isn't quite 0 in floats, so the poles are set by hand.
        const float out = i == 0 || i == rings ? 0 : std::sin(angle);
        all.push_back(
            {centre + glm::vec3(0, std::cos(angle) * radii.y, 0), out * glm::vec2(radii.x, radii.z), colour, dyed});
    }
    return skin(all, segments);
}

// Needs at least two points, because the radius is shared out over along.size() - 1 steps. Each
// row gets its entry in `paint` at the same time, and the two must stay in step.
SoftShape& SoftShape::tube(const std::vector<glm::vec3>& along, float from_radius, float to_radius,
                           const Colour& colour, float dyed, int segments) {
    std::vector<std::vector<glm::vec3>> rows;
    std::vector<SoftRing> paint;
    glm::vec3 side(1, 0, 0);
    const auto close = [&](const glm::vec3& at) {
        rows.emplace_back(static_cast<std::size_t>(segments) + 1, at);
        paint.push_back({at, {}, colour, dyed});
    };
    for (std::size_t i = 0; i < along.size(); ++i) {
        // The direction runs from the point before to the point after, so that bends are rounded;
        // at the ends the point itself takes the place of the missing neighbour.
        const glm::vec3 way = unit(along[std::min(i + 1, along.size() - 1)] - along[i > 0 ? i - 1 : 0], {0, 1, 0});
        // The side is carried on from the last point and only straightened against the new
        // direction, which keeps the tube from twisting.
        side = unit(side - way * glm::dot(side, way), {0, 0, 1});
        const glm::vec3 up = glm::cross(side, way);
        const float radius =
            glm::mix(from_radius, to_radius, static_cast<float>(i) / static_cast<float>(along.size() - 1));
        // The end closes in a blunt tip, 0.6 of the radius further out.
        if (i == 0) close(along[i] - way * radius * 0.6f);
        std::vector<glm::vec3>& row = rows.emplace_back();
        for (int k = 0; k < segments; ++k) {
            const float angle = 2 * PI * static_cast<float>(k) / static_cast<float>(segments);
            row.push_back(along[i] + radius * (std::cos(angle) * side + std::sin(angle) * up));
        }
        row.push_back(row.front());
        paint.push_back({along[i], {}, colour, dyed});
        if (i + 1 == along.size()) close(along[i] + way * radius * 0.6f);
    }
    _sheet(rows, paint);
    return *this;
}

SoftShape& SoftShape::sheet(const std::vector<glm::vec3>& front, const std::vector<glm::vec3>& back,
                            const Colour& colour, float dyed) {
    const std::vector<SoftRing> paint(2, {glm::vec3(0), {}, colour, dyed});
    // Laid twice with the rows swapped, so that it has a face and normals on both sides. Both
    // edges need equally many points.
    _sheet({front, back}, paint);
    _sheet({back, front}, paint);
    return *this;
}

SoftShape& SoftShape::add(const SoftShape& other, const glm::mat4& placed) {
    const auto first = static_cast<std::uint32_t>(_surface.positions.size());
    const glm::mat3 normals = normal_matrix(placed);
    const Surface& from = other._surface;
    for (const glm::vec3& at : from.positions) _surface.positions.emplace_back(placed * glm::vec4(at, 1));
    for (const glm::vec3& normal : from.normals) _surface.normals.push_back(glm::normalize(normals * normal));
    _surface.colours.insert(_surface.colours.end(), from.colours.begin(), from.colours.end());
    _surface.uvs.insert(_surface.uvs.end(), from.uvs.begin(), from.uvs.end());
    // A mirroring placement turns triangles over; swapping two corners turns them back.
    const bool mirrors = glm::determinant(glm::mat3(placed)) < 0;
    for (std::size_t i = 0; i < from.indices.size(); i += 3) {
        const std::uint32_t a = first + from.indices[i], b = first + from.indices[i + 1],
                            c = first + from.indices[i + 2];
        _surface.indices.insert(_surface.indices.end(), {a, mirrors ? c : b, mirrors ? b : c});
    }
    return *this;
}

SoftShape& SoftShape::add_wings(const SoftShape& wing) {
    for (const float side : {1.0f, -1.0f}) {
        // Remembers where the new points begin, so that only the wings are marked and not the body
        // before them.
        const std::size_t first = _surface.uvs.size();
        add(wing, placement(glm::vec3(0), glm::vec3(0), {side, 1, 1}));
        for (std::size_t i = first; i < _surface.uvs.size(); ++i) _surface.uvs[i].y = 1;
    }
    return *this;
}

SoftShape& SoftShape::blush(const glm::vec3& at, float reach, const Colour& colour) {
    for (std::size_t i = 0; i < _surface.positions.size(); ++i) {
        // Full colour reaches a third of the way out, then it fades: with a reach of 0.1, a point
        // 0.05 away takes 0.75 of it.
        const float near = 1 - glm::distance(_surface.positions[i], at) / reach;
        if (near > 0) _surface.colours[i] = _surface.colours[i].mixed(colour, std::min(near * 1.5f, 1.0f));
    }
    return *this;
}

// One material for everyone who asks, loaded at the first call; a change to it shows on all of
// them.
const std::shared_ptr<ShaderMaterial>& SoftShape::material() {
    static const auto made = std::make_shared<ShaderMaterial>(Shader::load("shaders/body.glsl", Shader::Kind::LIT));
    return made;
}

// Leaves the shape empty, so a second call would make a mesh without points.
std::shared_ptr<Mesh> SoftShape::finish() { return Mesh::make(std::exchange(_surface, {})); }
