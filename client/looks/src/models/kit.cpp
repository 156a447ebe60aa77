/*
 * Gathers a model piece by piece into one indexed surface. The builders shape a piece around the
 * origin and hand it to _add, which places it, shifts its indices and notes in _pieces which
 * corners are its own. Placement and marks are state that holds for later pieces until it is set
 * anew or take() clears it. Blush, speckle and shade then recolour what is there at that moment,
 * so they have to follow the pieces they are meant for. At the end take() gives the surface away
 * and leaves the kit empty.
 */
#include "client/models/kit.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/numbers.h"
#include "core/random.h"
#include "scene/mesh_builder.h"
#include "scene/shapes.h"

namespace {

// A whole number, so that the folds meet where the ring closes.
constexpr float FOLDS_AROUND = 7;

// Two equal places give a length of 0, and dividing by it would spread NaN through the piece.
glm::vec3 unit(const glm::vec3& v, const glm::vec3& otherwise) {
    const float length = glm::length(v);
    return length > 1e-6f ? v / length : otherwise;
}

}  // namespace

// Replaces the last placement instead of adding to it. Whole kits that come in through add() don't
// heed it.
Kit& Kit::at(const glm::vec3& place, float yaw, float tilt) {
    _place = placement(place, {tilt, yaw, 0}, glm::vec3(1));
    return *this;
}

Kit& Kit::marks(bool on) {
    _marks = on;
    return *this;
}

void Kit::_add(Surface piece, const Colour& colour) {
    piece.colours.assign(piece.positions.size(), colour);
    _add(std::move(piece));
}

// Normals and colours must be as many as positions, since the lists are appended side by side;
// missing uvs become 0.
void Kit::_add(Surface piece) {
    piece.uvs.resize(piece.positions.size(), {0, 0});
    // Taken before anything is appended, because the piece's own corners count from 0.
    const auto first = static_cast<std::uint32_t>(_surface.positions.size());
    for (const glm::vec3& at : piece.positions) _surface.positions.emplace_back(_place * glm::vec4(at, 1));
    // The 3x3 part is enough for normals, as at() turns and moves but doesn't scale.
    for (const glm::vec3& normal : piece.normals) _surface.normals.push_back(glm::mat3(_place) * normal);
    _surface.colours.insert(_surface.colours.end(), piece.colours.begin(), piece.colours.end());
    for (const glm::vec2& dyes : piece.uvs) _surface.uvs.emplace_back(dyes.x, _marks ? 1 : dyes.y);
    for (std::size_t i = 0; i < piece.corner_count(); ++i) _surface.indices.push_back(first + piece.corner(i));
    // A piece that came without indices has been given some above, but it is noted as not soft,
    // and joined() then leaves its corners alone.
    _pieces.push_back({first, _surface.positions.size(), !piece.indices.empty()});
}

// --- Soft ---

// Rows of equally many places, the first one repeated at their end. Each piece gets normals of its own, so that a
// neighbour which only touches it doesn't bend them.
void Kit::_skin(const std::vector<std::vector<glm::vec3>>& rows, const std::vector<SoftRing>& paint) {
    Surface piece;
    const auto across = static_cast<std::uint32_t>(rows.front().size());
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (const glm::vec3& at : rows[row]) {
            piece.positions.push_back(at);
            piece.colours.push_back(paint[row].colour);
            piece.uvs.emplace_back(paint[row].dyed, 0);
        }
    for (std::uint32_t row = 0; row + 1 < rows.size(); ++row)
        for (std::uint32_t i = 0; i + 1 < across; ++i) {
            const std::uint32_t a = row * across + i, b = a + 1, c = a + across, d = c + 1;
            const auto add = [&](std::uint32_t p, std::uint32_t q, std::uint32_t r) {
                const auto& at = piece.positions;
                // At a pole a whole row is one place. One of the square's two triangles then has
                // no area and is left out, while the other closes the cap. The comparison is
                // exact, so a row meant as a point must hold equal places.
                if (at[p] == at[q] || at[q] == at[r] || at[p] == at[r]) return;
                piece.indices.insert(piece.indices.end(), {p, q, r});
            };
            add(a, b, c);
            add(b, d, c);
        }
    smooth_normals(piece);
    _add(std::move(piece));
}

// Angle 0 is at +z, and tip leans the ring around x: a tip of 0.25 at a radius of 0.1 puts the
// front at y -0.025 and z 0.097. Rings go from top to bottom; the other order turns the skin
// inside out.
Kit& Kit::skin(const std::vector<SoftRing>& rings, int segments) {
    std::vector<std::vector<glm::vec3>> rows;
    for (const SoftRing& ring : rings) {
        std::vector<glm::vec3>& row = rows.emplace_back();
        const float sin = std::sin(ring.tip), cos = std::cos(ring.tip);
        for (int i = 0; i < segments; ++i) {
            const float angle = 2 * PI * static_cast<float>(i) / static_cast<float>(segments);
            const float out = 1 + ring.folds * std::cos(angle * FOLDS_AROUND);
            const glm::vec2 flat = ring.radii * out * glm::vec2(std::sin(angle), std::cos(angle));
            row.push_back(ring.at + glm::vec3(flat.x, -sin * flat.y, cos * flat.y));
        }
        // A copy, since a place computed anew at 2 * PI would be a hair off and leave a crack.
        row.push_back(row.front());
    }
    _skin(rows, rings);
    return *this;
}

Kit& Kit::ball(const glm::vec3& centre, const glm::vec3& radii, const Colour& colour, float dyed, int rings,
               int segments) {
    std::vector<SoftRing> all;
    for (int i = 0; i <= rings; ++i) {
        const float angle = PI * static_cast<float>(i) / static_cast<float>(rings);
        const float out = i == 0 || i == rings ? 0 : std::sin(angle);
        all.push_back(
            {centre + glm::vec3(0, std::cos(angle) * radii.y, 0), out * glm::vec2(radii.x, radii.z), colour, dyed});
    }
    return skin(all, segments);
}

// Needs two places or more, because the radius goes by i / (size - 1). It changes evenly from
// place to place, however far apart they are.
Kit& Kit::tube(const std::vector<glm::vec3>& along, float from_radius, float to_radius, const Colour& colour,
               float dyed, int segments) {
    std::vector<std::vector<glm::vec3>> rows;
    std::vector<SoftRing> paint;
    glm::vec3 side(1, 0, 0);
    const auto close = [&](const glm::vec3& at) {
        rows.emplace_back(static_cast<std::size_t>(segments) + 1, at);
        paint.push_back({at, {}, colour, dyed});
    };
    for (std::size_t i = 0; i < along.size(); ++i) {
        const glm::vec3 way = unit(along[std::min(i + 1, along.size() - 1)] - along[i > 0 ? i - 1 : 0], {0, 1, 0});
        // The last side is carried on, less its part along the new way, so the tube doesn't twist
        // at a bend. If nothing is left of it, z takes over. The order of the cross product below
        // keeps the outside outward.
        side = unit(side - way * glm::dot(side, way), {0, 0, 1});
        const glm::vec3 up = glm::cross(side, way);
        const float radius =
            glm::mix(from_radius, to_radius, static_cast<float>(i) / static_cast<float>(along.size() - 1));
        // A row that is one single place, 0.6 of the radius further out, closes the end as a blunt
        // cone.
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
    _skin(rows, paint);
    return *this;
}

// Both rows must be equally long, but they needn't close. Swapping them for the second skin turns
// its triangles over, so the sail shows from behind too.
Kit& Kit::sail(const std::vector<glm::vec3>& front, const std::vector<glm::vec3>& back, const Colour& colour,
               float dyed) {
    const std::vector<SoftRing> paint(2, {glm::vec3(0), {}, colour, dyed});
    _skin({front, back}, paint);
    _skin({back, front}, paint);
    return *this;
}

// A ring is a radius and a height. These run from bottom to top, the reverse of skin(), because
// the angle goes from x towards z.
Kit& Kit::turned(const std::vector<glm::vec2>& rings, const Colour& colour, int sides, const glm::vec3& on) {
    Surface piece;
    for (const glm::vec2& ring : rings)
        for (int i = 0; i <= sides; ++i) {
            const float angle = 2 * PI * static_cast<float>(i % sides) / static_cast<float>(sides);
            piece.positions.push_back(on + glm::vec3(std::cos(angle) * ring.x, ring.y, std::sin(angle) * ring.x));
        }
    const auto across = static_cast<std::uint32_t>(sides + 1);
    for (std::uint32_t row = 0; row + 1 < rings.size(); ++row)
        for (std::uint32_t i = 0; i + 1 < across; ++i) {
            const std::uint32_t a = row * across + i, b = a + 1, c = a + across, d = c + 1;
            piece.indices.insert(piece.indices.end(), {a, b, c, b, d, c});
        }
    smooth_normals(piece);
    _add(std::move(piece), colour);
    return *this;
}

Kit& Kit::ring(const glm::vec3& centre, float inner, float outer, const Colour& colour) {
    Surface torus = Shapes::torus(inner, outer, 20, 8)->surfaces().front();
    for (glm::vec3& at : torus.positions) at += centre;
    _add(std::move(torus), colour);
    return *this;
}

// --- Whole pieces ---

Kit& Kit::add(const Kit& other, const glm::mat4& placed) {
    const auto first = static_cast<std::uint32_t>(_surface.positions.size());
    const glm::mat3 normals = normal_matrix(placed);
    const Surface& from = other._surface;
    for (const glm::vec3& at : from.positions) _surface.positions.emplace_back(placed * glm::vec4(at, 1));
    for (const glm::vec3& normal : from.normals) _surface.normals.push_back(glm::normalize(normals * normal));
    _surface.colours.insert(_surface.colours.end(), from.colours.begin(), from.colours.end());
    for (const glm::vec2& dyes : from.uvs) _surface.uvs.emplace_back(dyes.x, _marks ? 1 : dyes.y);
    // A mirroring matrix turns triangles inside out, so two of their corners are swapped to turn
    // them back.
    const bool mirrors = glm::determinant(glm::mat3(placed)) < 0;
    for (std::size_t i = 0; i < from.indices.size(); i += 3) {
        const std::uint32_t a = first + from.indices[i], b = first + from.indices[i + 1],
                            c = first + from.indices[i + 2];
        _surface.indices.insert(_surface.indices.end(), {a, mirrors ? c : b, mirrors ? b : c});
    }
    for (Piece piece : other._pieces) {
        piece.from += first;
        piece.to += first;
        // A corner now goes back through placed first and then into the ball. A matrix of zeros
        // stays zeros, and leave_out_hidden() skips it.
        piece.into_ball = piece.into_ball * glm::inverse(placed);
        _pieces.push_back(piece);
    }
    return *this;
}

// Full colour within a third of reach, fading from there: at half of reach near is 0.5 and the
// share 0.75.
Kit& Kit::blush(const glm::vec3& at, float reach, const Colour& colour) {
    for (std::size_t i = 0; i < _surface.positions.size(); ++i) {
        const float near = 1 - glm::distance(_surface.positions[i], at) / reach;
        if (near > 0) _surface.colours[i] = _surface.colours[i].mixed(colour, std::min(near * 1.5f, 1.0f));
    }
    return *this;
}

// One draw for each triangle in turn, so pieces added earlier change the pattern. A corner shared
// with neighbours tints them as well.
Kit& Kit::speckle(const Colour& colour, float share, int seed) {
    Random chance(static_cast<std::uint64_t>(seed) + 500);
    for (std::size_t i = 0; i < _surface.indices.size(); i += 3)
        if (chance.chance(share))
            for (std::size_t corner = i; corner < i + 3; ++corner) _surface.colours[_surface.indices[corner]] = colour;
    return *this;
}

// It lies on what is low, and on what faces down. Shade is cooler than light.
Kit& Kit::ground_shade() {
    if (empty()) return *this;
    const float reach = std::min(0.5f, _surface.bounds().high.y * 0.6f);
    for (std::size_t i = 0; i < _surface.positions.size(); ++i) {
        const float open = static_cast<float>(Numbers::smooth_step(-0.05, reach, _surface.positions[i].y));
        const float above = 0.5f + 0.5f * _surface.normals[i].y;
        // From 0.66 * 0.84 = 0.55, low and facing down, to 1. At 0.55 red keeps 0.55, green 0.59
        // and blue 0.64. It multiplies the colours, so a second call would darken them again.
        const float light = (0.66f + 0.34f * open) * (0.84f + 0.16f * above);
        Colour& colour = _surface.colours[i];
        colour = {colour.r * light, colour.g * (light + (1 - light) * 0.08f), colour.b * (light + (1 - light) * 0.2f),
                  colour.a};
    }
    return *this;
}

// The pieces point into the surface and go with it, so leave_out_hidden() and joined() have to
// come before this.
Surface Kit::take() {
    _place = glm::mat4(1);
    _marks = false;
    _pieces.clear();
    return std::exchange(_surface, {});
}

// Made at the first call and shared from then on, so a change to it shows wherever it is in use.
const std::shared_ptr<ShaderMaterial>& Kit::material() {
    static const auto made = std::make_shared<ShaderMaterial>(Shader::load("shaders/body.glsl", Shader::Kind::LIT));
    return made;
}
