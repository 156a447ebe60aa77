#include "hair_shape.h"

#include <algorithm>
#include <cmath>

#include "client/bodies/outline_3d.h"
#include "head.h"

namespace {

// The skull under the hair, in head diameters, with room for the hair itself.
constexpr glm::vec2 SKULL = glm::vec2(Head::RADII.x, Head::RADII.y) / Head::DIAMETER + 0.07f;
constexpr int CELLS = 64;  // along the longer side
constexpr int ROUNDS = 160;
constexpr int RAYS = 56, STEPS = 9;
constexpr float CLOSED =
    0.005f;  // the cushion closes a little within its outline, so that no gap shows between two tufts

bool is_hair(const Picture& picture, int x, int y) { return picture.pixel(x, y)[3] > 127; }

// How thick the cushion is. Its square solves Poisson's equation over the outline, which makes a ball of a disc.
class Cushion {
public:
    Cushion(const Picture& picture, const glm::vec4& rect) {
        const glm::vec2 middle(rect.x, rect.y), half = glm::vec2(rect.z, rect.w) * 0.5f;
        _low = glm::min(middle - half, -SKULL) - 0.02f;
        const glm::vec2 size = glm::max(middle + half, SKULL) + 0.02f - _low;
        _step = std::max(size.x, size.y) / CELLS;
        _across = static_cast<int>(size.x / _step) + 2;
        _down = static_cast<int>(size.y / _step) + 2;
        _squares.assign(static_cast<std::size_t>(_across * _down), 0);

        std::vector<std::size_t> filled;
        for (int y = 1; y + 1 < _down; ++y)
            for (int x = 1; x + 1 < _across; ++x) {
                const glm::vec2 at = _low + _step * glm::vec2(x, y);
                const glm::vec2 share = (at - middle) / (half * 2.0f) + 0.5f;
                const bool hair = is_hair(picture, static_cast<int>(share.x * static_cast<float>(picture.width())),
                                          static_cast<int>((1 - share.y) * static_cast<float>(picture.height())));
                if (hair || glm::length(at / SKULL) < 1) filled.push_back(static_cast<std::size_t>(y * _across + x));
            }
        const auto line = static_cast<std::size_t>(_across);
        for (int round = 0; round < ROUNDS; ++round)
            for (const std::size_t i : filled) {
                const float around = _squares[i - 1] + _squares[i + 1] + _squares[i - line] + _squares[i + line];
                _squares[i] += 1.9f * ((around + 4 * _step * _step) / 4 - _squares[i]);
            }
    }

    float square(const glm::vec2& at) const {
        const glm::vec2 cell = glm::clamp((at - _low) / _step, glm::vec2(0), glm::vec2(_across - 2, _down - 2));
        const int x = static_cast<int>(cell.x), y = static_cast<int>(cell.y);
        const auto value = [&](int dx, int dy) {
            return _squares[static_cast<std::size_t>((y + dy) * _across + x + dx)];
        };
        const glm::vec2 part = cell - glm::vec2(x, y);
        const float low = glm::mix(value(0, 0), value(1, 0), part.x), high = glm::mix(value(0, 1), value(1, 1), part.x);
        return std::max(0.0f, glm::mix(low, high, part.y) - CLOSED);
    }
    glm::vec3 normal(const glm::vec2& at, float depth) const {
        const float by = _step * 1.5f;
        const glm::vec2 slope(square(at + glm::vec2(by, 0)) - square(at - glm::vec2(by, 0)),
                              square(at + glm::vec2(0, by)) - square(at - glm::vec2(0, by)));
        const glm::vec3 out(-slope / (4 * by), depth);
        const float length = glm::length(out);
        return length > 0 ? out / length : glm::vec3(0, 1, 0);
    }

private:
    glm::vec2 _low;
    float _step;
    int _across, _down;
    std::vector<float> _squares;
};

// To the left the front, to the right the back. There the hair covers all that lies between its sides. In front it
// leaves the face free, but closes between two tufts, whose outline the mesh has by itself.
Picture both_sides(const Picture& front, const glm::vec4& rect) {
    const int width = front.width(), height = front.height();
    Picture both(width * 2, height);
    both.copy(front, 0, 0);
    both.copy(front, width, 0);
    for (int y = 0; y < height; ++y) {
        int left = 0, right = width - 1;
        while (left < width && !is_hair(front, left, y)) ++left;
        while (right > left && !is_hair(front, right, y)) --right;
        const float up = rect.y + rect.w * (0.5f - (static_cast<float>(y) + 0.5f) / static_cast<float>(height));
        for (int x = left + 1; x < right; ++x) {
            int end = x;
            while (end < right && !is_hair(front, end, y)) ++end;
            const Colour from = front.colour(std::max(x - 3, left), y), to = front.colour(std::min(end + 2, right), y);
            for (const int first = x; x < end; ++x) {
                const float share = static_cast<float>(x - first + 1) / static_cast<float>(end - first + 1);
                const float aside =
                    rect.x + rect.z * ((static_cast<float>(x) + 0.5f) / static_cast<float>(width) - 0.5f);
                const Colour between = from.mixed(to, share).with_alpha(1);
                both.set_colour(width + x, y, between);
                if (up > 0 && glm::length(glm::vec2(aside, up) / SKULL) > 1) both.set_colour(x, y, between);
            }
        }
    }
    return both;
}

// How far the hair reaches from the middle of the head; without any on that side, to the edge of the skull.
float reach(const Picture& picture, const glm::vec4& rect, const glm::vec2& way) {
    float far = 0;
    for (float at = 0.1f; at < 2.5f; at += 0.008f) {
        const glm::vec2 share = (way * at - glm::vec2(rect)) / glm::vec2(rect.z, rect.w) + 0.5f;
        if (share.x < 0 || share.x >= 1 || share.y < 0 || share.y >= 1) continue;
        const int x = static_cast<int>(share.x * static_cast<float>(picture.width()));
        if (is_hair(picture, x, static_cast<int>((1 - share.y) * static_cast<float>(picture.height())))) far = at;
    }
    return far > 0 ? far : 1 / glm::length(way / SKULL);
}

}  // namespace

HairShape HairShape::make(const Picture& picture, const glm::vec4& rect) {
    const Cushion cushion(picture, rect);
    const Picture sides = both_sides(picture, rect);
    Surface surface;
    for (const float side : {1.0f, -1.0f}) {
        const auto first = static_cast<std::uint32_t>(surface.positions.size());
        for (int ray = 0; ray <= RAYS; ++ray) {
            const float angle = 2 * PI * static_cast<float>(ray % RAYS) / RAYS;
            const glm::vec2 way(std::sin(angle), std::cos(angle));
            const float far = reach(picture, rect, way);
            for (int step = 0; step <= STEPS; ++step) {
                const float out = std::sin(PI / 2 * static_cast<float>(step) / STEPS);
                const glm::vec2 at = way * far * out;
                const float depth = step == STEPS ? 0 : side * std::sqrt(cushion.square(at));
                surface.positions.push_back(Head::DIAMETER * (glm::vec3(at, depth) - glm::vec3(rect.x, rect.y, 0)));
                surface.normals.push_back(cushion.normal(at, depth));
                // A little within the outline, where the picture is sure to be covered.
                const glm::vec2 share = (at * (1 - 0.035f * out) - glm::vec2(rect)) / glm::vec2(rect.z, rect.w) + 0.5f;
                surface.uvs.emplace_back((glm::clamp(share.x, 0.004f, 0.996f) + (side < 0 ? 1.0f : 0.0f)) / 2,
                                         1 - share.y);
            }
        }
        const auto covers = [&](std::uint32_t corner) {
            const glm::vec2& uv = surface.uvs[corner];
            return sides.pixel(static_cast<int>(uv.x * static_cast<float>(sides.width())),
                               static_cast<int>(uv.y * static_cast<float>(sides.height())))[3] > 0;
        };
        for (std::uint32_t ray = 0; ray < RAYS; ++ray)
            for (std::uint32_t step = 0; step < STEPS; ++step) {
                const std::uint32_t a = first + ray * (STEPS + 1) + step, b = a + STEPS + 1, c = a + 1, d = b + 1;
                if (!covers(a) && !covers(b) && !covers(c) && !covers(d)) continue;  // face and neck
                if (side > 0)
                    surface.indices.insert(surface.indices.end(), {a, c, d, a, d, b});
                else
                    surface.indices.insert(surface.indices.end(), {a, d, c, a, b, d});
            }
    }
    static const auto shader = Shader::load("shaders/hair.glsl", Shader::Kind::LIT);
    const auto material = std::make_shared<ShaderMaterial>(shader);
    material->values.set("locks", Texture::make(sides, Texture::Sampling::MIPMAPPED));
    material->faces = Faces::BOTH;
    const auto rim = std::make_shared<ShaderMaterial>(*material);
    rim->values.set("rim", 1);
    rim->faces = Faces::BACK;
    rim->grow = Outline3D::GROW;
    return {Mesh::make(std::move(surface)), material, rim};
}
