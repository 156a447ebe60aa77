/*
 * Collects triangles corner by corner into a surface, and reworks finished surfaces: smooth or
 * flat normals, merged corners, reversed triangles. MeshBuilder stamps its current normal, uv and
 * colour on each corner it adds, and the take methods hand the surface over and leave an empty one
 * behind. Smoothing and merging both look corners up by the bits of their numbers, so corners that
 * differ by mere rounding stay apart. A triangle faces the side from which its corners run
 * clockwise.
 */
#include "scene/mesh_builder.h"

#include <array>
#include <cstring>
#include <unordered_map>

namespace {

// Equal to the last bit, but for the sign of a zero.
struct Bits {
    // The most that merge_corners puts in: 3 for position, 3 for normal, 4 for colour and 2 for
    // each of two uvs make 14.
    std::array<std::uint32_t, 14> words{};
    std::size_t used = 0;

    void add(const float* numbers, std::size_t count) {
        for (std::size_t i = 0; i < count; ++i) {
            // Adding 0.0f turns -0 into +0, so that both give the same bits.
            const float number = numbers[i] + 0.0f;
            std::memcpy(&words[used++], &number, sizeof number);
        }
    }
    bool operator==(const Bits&) const = default;
};

struct BitsHash {
    std::size_t operator()(const Bits& bits) const {
        std::uint64_t hash = 1469598103934665603u;
        for (std::size_t i = 0; i < bits.used; ++i) hash = (hash ^ bits.words[i]) * 1099511628211u;
        // Folds the upper half into the lower, so that it still counts where size_t has 32 bits.
        return static_cast<std::size_t>(hash ^ (hash >> 32));
    }
};

glm::vec3 unit(const glm::vec3& v) {
    const float length = glm::length(v);
    // Triangles without area, or fronts that cancel out, give a zero vector; dividing by its
    // length would yield NaN.
    return length > 0 ? v / length : glm::vec3(0, 1, 0);
}

// Where its corners run clockwise, the front.
glm::vec3 front_of(const Surface& surface, std::size_t corner) {
    // With a at the origin, b at (0, 1, 0) and c at (1, 0, 0), the corners run clockwise seen from
    // +z, and the cross product is (0, 0, 1).
    const glm::vec3& a = surface.positions[surface.corner(corner)];
    const glm::vec3& b = surface.positions[surface.corner(corner + 1)];
    const glm::vec3& c = surface.positions[surface.corner(corner + 2)];
    return glm::cross(c - a, b - a);  // as long as twice the triangle's area
}

template <class T>
void spread(std::vector<T>& list, const std::vector<std::uint32_t>& indices, std::size_t each = 1) {
    // An absent list stays absent. With 4 entries each, index 2 copies entries 8 to 11.
    if (list.empty()) return;
    std::vector<T> spread_out;
    spread_out.reserve(indices.size() * each);
    for (const std::uint32_t index : indices)
        for (std::size_t i = 0; i < each; ++i) spread_out.push_back(list[index * each + i]);
    list = std::move(spread_out);
}

}  // namespace

void MeshBuilder::add_corner(const glm::vec3& at) {
    _surface.positions.push_back(at);
    _surface.normals.push_back(_normal);
    _surface.uvs.push_back(_uv);
    _surface.colours.push_back(_colour);
}

void MeshBuilder::add_triangle(const glm::vec3& a, const glm::vec3& b, const glm::vec3& c) {
    add_corner(a);
    add_corner(b);
    add_corner(c);
}

// The current normal, uv and colour stay set for the next surface.
Surface MeshBuilder::take() { return std::exchange(_surface, {}); }

Surface MeshBuilder::take_flat() {
    flat_normals(_surface);
    return take();
}

Surface MeshBuilder::take_smooth() {
    smooth_normals(_surface);
    return take();
}

void smooth_normals(Surface& surface) {
    // Summed by position, not by index, so corners split for their uvs or colours still share one
    // normal and no seam shows.
    std::unordered_map<Bits, glm::vec3, BitsHash> sums;
    const auto at = [&](std::size_t i) {
        Bits bits;
        bits.add(&surface.positions[i].x, 3);
        return bits;
    };
    for (std::size_t i = 0; i + 2 < surface.corner_count(); i += 3) {
        const glm::vec3 front = front_of(surface, i);
        // The front is not normalised yet, so larger triangles weigh more in the sum.
        for (std::size_t corner = i; corner < i + 3; ++corner)
            sums.try_emplace(at(surface.corner(corner)), 0.0f).first->second += front;
    }
    // Positions that no triangle uses keep this upward normal.
    surface.normals.assign(surface.positions.size(), {0, 1, 0});
    for (std::size_t i = 0; i < surface.positions.size(); ++i)
        if (const auto found = sums.find(at(i)); found != sums.end()) surface.normals[i] = unit(found->second);
}

void flat_normals(Surface& surface) {
    // Each triangle needs three corners of its own to carry its own normal, so shared ones are
    // copied out: a quad with 4 positions and 6 indices ends up with 6 positions. The indices may
    // go only after every list is spread. Normals are not spread, as they are overwritten below.
    if (!surface.indices.empty()) {
        spread(surface.positions, surface.indices);
        spread(surface.colours, surface.indices);
        spread(surface.uvs, surface.indices);
        spread(surface.uvs2, surface.indices);
        spread(surface.bones, surface.indices, static_cast<std::size_t>(surface.bones_each));
        spread(surface.weights, surface.indices, static_cast<std::size_t>(surface.bones_each));
        surface.indices.clear();
    }
    surface.normals.resize(surface.positions.size());
    for (std::size_t i = 0; i + 2 < surface.positions.size(); i += 3)
        surface.normals[i] = surface.normals[i + 1] = surface.normals[i + 2] = unit(front_of(surface, i));
}

void merge_corners(Surface& surface) {
    // Bones and weights are not part of the key, so merging could join corners that move
    // differently; such a surface is left as it is.
    if (!surface.bones.empty()) return;
    Surface merged;
    merged.name = surface.name;
    merged.material = surface.material;
    std::unordered_map<Bits, std::uint32_t, BitsHash> known;
    known.reserve(surface.positions.size());
    for (std::size_t i = 0; i < surface.corner_count(); ++i) {
        const std::uint32_t from = surface.corner(i);
        Bits bits;
        bits.add(&surface.positions[from].x, 3);
        if (!surface.normals.empty()) bits.add(&surface.normals[from].x, 3);
        if (!surface.colours.empty()) bits.add(&surface.colours[from].r, 4);
        if (!surface.uvs.empty()) bits.add(&surface.uvs[from].x, 2);
        if (!surface.uvs2.empty()) bits.add(&surface.uvs2[from].x, 2);
        // The size of merged.positions is the index a new corner will get; for a known one
        // try_emplace keeps the earlier index. Two triangles of a quad with 6 corners, 4 of them
        // distinct, give 4 positions and 6 indices.
        const auto [place, is_new] = known.try_emplace(bits, static_cast<std::uint32_t>(merged.positions.size()));
        merged.indices.push_back(place->second);
        if (!is_new) continue;
        merged.positions.push_back(surface.positions[from]);
        if (!surface.normals.empty()) merged.normals.push_back(surface.normals[from]);
        if (!surface.colours.empty()) merged.colours.push_back(surface.colours[from]);
        if (!surface.uvs.empty()) merged.uvs.push_back(surface.uvs[from]);
        if (!surface.uvs2.empty()) merged.uvs2.push_back(surface.uvs2[from]);
    }
    surface = std::move(merged);
}

void turn_over(Surface& surface) {
    // Numbering the corners first means that just indices need swapping, not every list: 0, 1, 2
    // becomes 0, 2, 1. The normals stay as they were.
    if (surface.indices.empty()) {
        surface.indices.resize(surface.positions.size());
        for (std::size_t i = 0; i < surface.indices.size(); ++i) surface.indices[i] = static_cast<std::uint32_t>(i);
    }
    for (std::size_t i = 0; i + 2 < surface.indices.size(); i += 3)
        std::swap(surface.indices[i + 1], surface.indices[i + 2]);
}
