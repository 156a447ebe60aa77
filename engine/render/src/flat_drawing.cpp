/*
 * Gathers flat shapes into one list of corners and one of indices, cut into runs that share a
 * texture, a material and a clip. What use() and clip() set holds for the shapes added after it.
 * add() extends the last run or opens a new one, and raises the version as clear() does.
 */
#include "render/flat_drawing.h"

#include <algorithm>
#include <cmath>

std::array<std::uint8_t, 4> to_bytes(const Colour& colour) {
    // Clamped first, so the cast cannot overflow, then rounded: 0.5 gives 127.5 and so 128.
    const auto byte = [](float v) { return static_cast<std::uint8_t>(std::lround(std::clamp(v, 0.0f, 1.0f) * 255)); };
    return {byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a)};
}

void FlatDrawing::clear() {
    _corners.clear();
    _indices.clear();
    _runs.clear();
    _texture = nullptr;
    _material = nullptr;
    _clip = {};
    ++_version;
}

void FlatDrawing::use(const std::shared_ptr<Texture>& texture, const std::shared_ptr<ShaderMaterial>& material) {
    _texture = texture;
    _material = material;
}

void FlatDrawing::clip(const PixelRect& to) { _clip = to; }

FlatDrawing::Run& FlatDrawing::_run() {
    if (!_runs.empty()) {
        Run& last = _runs.back();
        // Only the last run can grow, since the indices of a run lie together.
        if (last.texture == _texture && last.material == _material && last.clip == _clip) return last;
    }
    return _runs.emplace_back(Run{_texture, _material, _clip, static_cast<std::uint32_t>(_indices.size()), 0});
}

FlatCorner* FlatDrawing::add(std::size_t corners, const std::uint32_t* indices, std::size_t index_count) {
    ++_version;
    _run().count += static_cast<std::uint32_t>(index_count);
    const auto first = static_cast<std::uint32_t>(_corners.size());
    // Callers count corners from 0: after 8 corners, index 2 becomes 10.
    for (std::size_t i = 0; i < index_count; ++i) _indices.push_back(first + indices[i]);
    _corners.resize(_corners.size() + corners);
    // Holds only until the next add(), whose resize may move the corners.
    return &_corners[first];
}

FlatCorner* FlatDrawing::add_quad() {
    static constexpr std::uint32_t INDICES[] = {0, 1, 2, 0, 2, 3};
    return add(4, INDICES, 6);
}

void FlatDrawing::add_quad(const glm::vec2& from, const glm::vec2& to, const Colour& colour, const glm::vec2& uv_from,
                           const glm::vec2& uv_to) {
    FlatCorner* const corners = add_quad();
    const auto bytes = to_bytes(colour);
    // Each corner carries the size of the whole quad.
    const glm::vec4 extra(to - from, 0, 0);
    corners[0] = {from, uv_from, bytes, extra};
    corners[1] = {{to.x, from.y}, {uv_to.x, uv_from.y}, bytes, extra};
    corners[2] = {to, uv_to, bytes, extra};
    corners[3] = {{from.x, to.y}, {uv_from.x, uv_to.y}, bytes, extra};
}
