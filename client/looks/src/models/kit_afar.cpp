// What a model can do without: what nobody sees, and from afar most of its corners.
#include <algorithm>
#include <unordered_map>

#include "client/models/kit.h"

Kit& Kit::leave_out_hidden() {
    constexpr float SURELY = 0.8f;  // of its radii, since crowns have dents
    std::vector<std::uint32_t>& corners = _surface.indices;
    for (const Piece& crown : _pieces) {
        if (crown.into_ball[3].w == 0) continue;
        const auto is_hidden = [&](std::uint32_t corner) {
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

void Kit::_join(const Piece& piece, float step, Surface& into, std::vector<std::uint32_t>& become) const {
    Box box;
    for (std::size_t i = piece.from; i < piece.to; ++i) box.add(_surface.positions[i]);
    const glm::vec3 size = box.size();
    const float thickness = std::max(std::min(size.x, size.y), std::min(std::max(size.x, size.y), size.z));
    const bool stays = !piece.soft || thickness < 3 * step;  // a post would lose its shape
    std::unordered_map<std::uint64_t, std::uint32_t> known;
    for (std::size_t i = piece.from; i < piece.to; ++i) {
        const glm::uvec3 cell((_surface.positions[i] - box.low) / step);
        const std::uint64_t place =
            stays ? i : std::uint64_t{cell.x} << 42 | std::uint64_t{cell.y} << 21 | std::uint64_t{cell.z};
        const auto next = static_cast<std::uint32_t>(into.positions.size());
        const auto [corner, is_first] = known.try_emplace(place, next);
        become[i] = corner->second;
        if (!is_first) continue;  // one speaks for all: a mean of them would be smooth, and leaves aren't
        into.positions.push_back(_surface.positions[i]);
        into.normals.push_back(_surface.normals[i]);
        into.colours.push_back(_surface.colours[i]);
        into.uvs.push_back(_surface.uvs[i]);
    }
}

Surface Kit::joined(float step) const {
    Surface plain;
    std::vector<std::uint32_t> become(_surface.positions.size());
    for (const Piece& piece : _pieces) _join(piece, step, plain, become);
    for (std::size_t i = 0; i < _surface.indices.size(); i += 3) {
        const std::uint32_t a = become[_surface.indices[i]], b = become[_surface.indices[i + 1]],
                            c = become[_surface.indices[i + 2]];
        if (a != b && b != c && c != a) plain.indices.insert(plain.indices.end(), {a, b, c});
    }
    return plain;
}
