// What a model can do without: what nobody sees, and from afar most of its corners.
#include <algorithm>
#include <unordered_map>

#include "client/models/kit.h"

// A triangle goes when its three corners are well inside a crown; a ball has no hollows, so the
// rest of it is inside too. Just indices are removed, and their order stays, which joined() relies
// on.
Kit& Kit::leave_out_hidden() {
    constexpr float SURELY = 0.8f;  // of its radii, since crowns have dents
    std::vector<std::uint32_t>& corners = _surface.indices;
    for (const Piece& crown : _pieces) {
        if (crown.into_ball[3].w == 0) continue;
        const auto is_hidden = [&](std::uint32_t corner) {
            // A crown's own corners don't count, or its deeper dents would be taken out of it.
            return (corner < crown.from || corner >= crown.to) &&
                   glm::length(glm::vec3(crown.into_ball * glm::vec4(_surface.positions[corner], 1))) < SURELY;
        };
        std::size_t seen = 0;
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            if (is_hidden(corners[i]) && is_hidden(corners[i + 1]) && is_hidden(corners[i + 2])) continue;
            std::copy_n(corners.begin() + static_cast<std::ptrdiff_t>(i), 3,
                        corners.begin() + static_cast<std::ptrdiff_t>(seen));
            seen += 3;
        }
        corners.resize(seen);
    }
    return *this;
}

namespace {

using Corners = std::vector<std::uint32_t>;  // of triangles

// A triangle whose corners have become one adds nothing, so this tells how much a joining has
// eaten away.
float skin_of(const std::vector<glm::vec3>& places, const Corners& corners) {
    float area = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const glm::vec3 &a = places[corners[i]], &b = places[corners[i + 1]], &c = places[corners[i + 2]];
        area += glm::length(glm::cross(b - a, c - a)) / 2;
    }
    return area;
}

// One speaks for all within a step: a mean of them would be smooth, and leaves aren't.
Corners join(const std::vector<glm::vec3>& places, Corners corners, float step) {
    Box box;
    for (const std::uint32_t corner : corners) box.add(places[corner]);
    std::unordered_map<std::uint64_t, std::uint32_t> known;
    for (std::uint32_t& corner : corners) {
        // Counted from the low end of the box, so that no cell is below 0, which unsigned numbers
        // can't hold. With a step of 0.1, a corner 0.25 from there is in cell 2.
        const glm::uvec3 cell((places[corner] - box.low) / step);
        // Each axis has 21 bits of the key, room for some two million cells before they run into
        // each other.
        const std::uint64_t place = std::uint64_t{cell.x} << 42 | std::uint64_t{cell.y} << 21 | std::uint64_t{cell.z};
        corner = known.try_emplace(place, corner).first->second;
    }
    return corners;
}

// What is too thin for the step takes a finer one: a post would become a line.
Corners join_in_shape(const std::vector<glm::vec3>& places, const Corners& corners, float step) {
    // From 0.1 the step would go to 0.064 and 0.041, starting from the untouched corners each
    // time, until 65 percent of the area is left. It ends because a small enough step joins only
    // equal places.
    constexpr float KEPT = 0.65f, FINER = 0.64f;
    const float least = KEPT * skin_of(places, corners);
    Corners joined = join(places, corners, step);
    while (skin_of(places, joined) < least) joined = join(places, corners, step *= FINER);
    return joined;
}

}  // namespace

// The kit itself stays as it is. Pieces are joined one by one, so touching ones don't grow
// together, and a corner is copied when a triangle first needs it, so unused ones stay behind.
Surface Kit::joined(float step) const {
    constexpr std::uint32_t NOWHERE = UINT32_MAX;
    Surface plain;
    std::vector<std::uint32_t> become(_surface.positions.size(), NOWHERE);
    const auto add = [&](std::uint32_t corner) {
        if (become[corner] == NOWHERE) {
            become[corner] = static_cast<std::uint32_t>(plain.positions.size());
            plain.positions.push_back(_surface.positions[corner]);
            plain.normals.push_back(_surface.normals[corner]);
            plain.colours.push_back(_surface.colours[corner]);
            plain.uvs.push_back(_surface.uvs[corner]);
        }
        plain.indices.push_back(become[corner]);
    };
    auto next = _surface.indices.begin();
    for (const Piece& piece : _pieces) {
        const auto first = next;
        // Indices lie in the order of the pieces, so this one ends at the first corner that
        // belongs to a later piece.
        next = std::find_if(first, _surface.indices.end(), [&](std::uint32_t corner) { return corner >= piece.to; });
        Corners corners(first, next);
        if (piece.soft) corners = join_in_shape(_surface.positions, corners, step);
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            const std::uint32_t a = corners[i], b = corners[i + 1], c = corners[i + 2];
            if (a != b && b != c && c != a) add(a), add(b), add(c);
        }
    }
    return plain;
}
