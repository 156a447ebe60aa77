#include "client/models/hair_shape.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "client/models/head.h"
#include "client/models/outline_3d.h"

namespace {

// The skull under the hair, in head diameters, with room for the hair itself.
constexpr glm::vec2 SKULL = glm::vec2(Head::RADII.x, Head::RADII.y) / Head::DIAMETER + 0.07f;
constexpr int CELLS = 64;  // along the longer side
constexpr int ROUNDS = 160;
constexpr int RAYS = 56, ARC_STEPS = 9;
constexpr float CLOSED = 0.005f;  // the cushion closes a little within its outline: no gap shows between two tufts
constexpr float HANGS = 0.35f;    // the back goes on so far below its painted edge, and doesn't close there
constexpr glm::vec2 CROWN{0.05f, 0.56f};
constexpr int LOCKS = 20;     // around the crown
constexpr int COVERED = 127;  // a pixel of a picture is hair that covers more than this

// Before the ear, the lower corner of the front is round: it rises with the square of how thick the hair is there.
constexpr float BESIDE_THE_FACE = 0.45f, TOP_OF_EAR = 0.1f;
constexpr float CORNER_BEGINS = 0.16f, CORNER_RISES = 1.6f;

// What there is toward the outline, and less of it the thicker the hair is.
struct Rim {
    float most, falls;
    float share(float thick) const { return glm::clamp(most - falls * thick, 0.0f, 1.0f); }
};
constexpr Rim CURLS{2.8f, 5};                           // on the front: as the back has them
constexpr Rim SEAM{1.7f, 2.8f};                         // on the back: the front's colour,
constexpr float SEAM_REACH = 0.85f, SEAM_STEP = 0.03f;  // which is looked for so far inward

constexpr float FARTHEST = 2.5f, NEAREST = 0.1f, RAY_STEP = 0.008f;  // where a ray looks for the hair's end
constexpr float WITHIN = 0.035f;  // the mesh takes its picture so much farther in, where it is sure to be covered
constexpr float MARGIN = 0.004f;  // between the two sides of the picture

bool is_within_skull(const glm::vec2& at) { return glm::length(at / SKULL) < 1; }

// Its picture, by places in head diameters.
class Front {
public:
    Front(const Picture& painted, const glm::vec4& at) : picture(painted), rect(at) {
        for (int y = 0; y < picture.height(); ++y) {
            int left = 0, right = picture.width() - 1;
            while (left < picture.width() && !_is_hair(left, y)) ++left;
            while (right > left && !_is_hair(right, y)) --right;
            _sides.emplace_back(left, right);
        }
    }

    glm::ivec2 pixel(const glm::vec2& at) const {
        const glm::vec2 share = (at - glm::vec2(rect)) / glm::vec2(rect.z, rect.w) + 0.5f;
        return {std::floor(share.x * static_cast<float>(picture.width())),
                std::floor((1 - share.y) * static_cast<float>(picture.height()))};
    }
    bool is_hair(const glm::vec2& at) const {
        const glm::ivec2 here = pixel(at);
        return _is_hair(here.x, here.y);
    }
    bool is_between(const glm::vec2& at) const {  // hair to its left and to its right
        const glm::ivec2 here = pixel(at);
        if (here.y < 0 || here.y >= picture.height()) return false;
        const glm::ivec2& sides = _sides[static_cast<std::size_t>(here.y)];
        return here.x >= sides.x && here.x <= sides.y;
    }
    bool is_notch(const glm::vec2& at) const {  // a narrow one in its side
        constexpr glm::vec2 UP{0, 0.07f};
        return is_between(at + UP) && is_between(at - UP);
    }
    Colour colour() const {  // all in all
        glm::vec3 sum(0);
        float count = 0;
        for (int y = 0; y < picture.height(); y += 3)
            for (int x = 0; x < picture.width(); x += 3)
                if (_is_hair(x, y)) {
                    const Colour one = picture.colour(x, y);
                    sum += glm::vec3(one.r, one.g, one.b);
                    ++count;
                }
        sum /= std::max(count, 1.0f);
        return {sum.r, sum.g, sum.b};
    }

    const Picture& picture;
    const glm::vec4 rect;  // its middle and its size

private:
    bool _is_hair(int x, int y) const { return picture.pixel(x, y)[3] > COVERED; }

    std::vector<glm::ivec2> _sides;  // of each row: its first and its last hair
};

// What hangs down behind the head.
class Back {
public:
    Back(const Front& front, const FaceCatalogue::Entry& hair)
        : _front(front), _falls(hair.falls), _curls(hair.curls), _colour(front.colour()) {
        const glm::vec2 middle(front.rect), half = glm::vec2(front.rect.z, front.rect.w) * 0.5f;
        const glm::vec2 low = glm::min(middle - half, glm::vec2(-SKULL.x, -_falls - 0.1f)),
                        high = glm::max(middle + half, SKULL);
        rect = glm::vec4((low + high) * 0.5f, high - low);
    }

    // `more` is how much farther down than it is painted.
    bool covers(const glm::vec2& at, float more = 0) const {
        if (_front.is_hair(at)) return true;
        return at.y > _edge(at) - more && (is_within_skull(at) || _front.is_between({at.x, at.y + more}));
    }

    Colour colour(const glm::vec2& at) const {
        if (_curls) return _curl(at);
        const float lock = _lock(at), aside = std::abs(2 * (lock - std::floor(lock)) - 1);
        const float shade = std::sin(std::floor(lock) * 2.4f);  // no two alike
        const float strands = std::sin(lock * 17) * std::sin(lock * 6.3f + 1);
        // The lines between them begin below the crown, each at its own height.
        const float down = glm::clamp((CROWN.y - at.y - 0.3f + 0.25f * shade) * 2, 0.0f, 1.0f);
        const float dark = 0.24f * std::pow(aside, 10.0f) * down + 0.05f * std::max(-strands, 0.0f);
        return _colour.mixed({1, 1, 1}, 0.025f * (1 + shade) + 0.035f * std::max(strands, 0.0f))
            .mixed({0.08f, 0.03f, 0.1f}, dark);
    }

    bool curls() const { return _curls; }

    glm::vec4 rect;

private:
    float _lock(const glm::vec2& at) const {
        const glm::vec2 way = at - CROWN;
        const float away = glm::length(way);
        const float turn = std::atan2(way.x, -way.y);
        return (turn + 0.16f * std::sin(turn * 5) + 0.05f * std::sin(away * 6)) * LOCKS / (2 * PI) + LOCKS;
    }
    // It ends in tips, and rises toward the ears where it is short.
    float _edge(const glm::vec2& at) const {
        const float lock = _lock(at), tip = std::abs(2 * (lock - std::floor(lock)) - 1);
        const float aside = std::abs(at.x) / SKULL.x, rise = _falls < 0.6f ? _falls - 0.08f : 0.1f;
        return -_falls + rise * aside * aside * aside + (_curls ? 0 : 0.07f * tip * tip);
    }
    // As far along the ball as it is from its middle: else curls would be drawn out toward its sides.
    glm::vec2 _unrolled(const glm::vec2& at) const {
        const glm::vec2 middle(rect), from = at - middle;
        const float share = std::min(glm::length(from / (glm::vec2(rect.z, rect.w) * 0.5f)), 0.97f);
        return share > 0.01f ? middle + from * std::asin(share) / share : at;
    }
    Colour _curl(const glm::vec2& place) const {
        constexpr float SIDE = 0.17f;
        // As the front has them: lighter than dark hair, and darker than fair.
        const bool is_fair = _colour.r + _colour.g > 1;
        const Colour line =
            _colour.mixed(is_fair ? Colour{0.5f, 0.22f, 0.02f} : Colour{1, 0.75f, 0.6f}, is_fair ? 0.3f : 0.2f);
        const glm::vec2 at = _unrolled(place);
        const glm::vec2 cell = glm::floor(at / SIDE);
        Colour here = _colour;
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) {
                const glm::vec2 by = cell + glm::vec2(x, y);
                const float chance = std::sin(by.x * 12.9f + by.y * 78.2f) * 43.7f, turn = chance * 3;
                const glm::vec2 way =
                    at - (by + 0.5f + 0.3f * glm::vec2(std::sin(chance), std::cos(chance * 2))) * SIDE;
                const float ring = std::abs(glm::length(way) - 0.062f);
                if (ring < 0.012f && std::cos(std::atan2(way.y, way.x) - turn) > -0.35f) here = line;
            }
        return here;
    }

    const Front& _front;
    const float _falls;
    const bool _curls;
    const Colour _colour;
};

// How thick the cushion is. Its square solves Poisson's equation over the outline, which makes a ball of a disc.
class Cushion {
public:
    template <class Covers>
    Cushion(const glm::vec4& rect, const Covers& covers) {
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
                if (is_within_skull(at) || covers(at)) filled.push_back(static_cast<std::size_t>(y * _across + x));
            }
        const auto line = static_cast<std::size_t>(_across);
        for (int round = 0; round < ROUNDS; ++round)
            for (const std::size_t i : filled) {
                const float around = _squares[i - 1] + _squares[i + 1] + _squares[i - line] + _squares[i + line];
                _squares[i] += 1.9f * ((around + 4 * _step * _step) / 4 - _squares[i]);
            }
    }

    float thickness(const glm::vec2& at) const { return std::sqrt(square(at)); }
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

// The picture of the whole: to the left the front, to the right the back.
class BothSides {
public:
    BothSides(const Front& front, const Cushion& cushion, const Back& back)
        : _front(front), _cushion(cushion), _back(back), _own(front.colour()) {}

    Picture paint() {
        _both.copy(_front.picture, 0, 0);
        for (int x = 0; x < _width; ++x) {
            int lowest = -1;
            for (int y = 0; y < _height; ++y)
                if (_is_hair(x, y)) lowest = y;
            for (int y = 0; y < _height; ++y) {
                _close_gap(x, y);
                if (_back.curls()) _curl_rim(x, y);
                if (_is_hair(x, y)) _round_corner(x, y, lowest);
                _paint_back(x, y);
            }
        }
        return std::move(_both);
    }

private:
    bool _is_hair(int x, int y) const { return _front.picture.pixel(x, y)[3] > COVERED; }
    glm::vec2 _place(const glm::vec4& rect, int x, int y) const {
        const glm::vec2 share((static_cast<float>(x) + 0.5f) / static_cast<float>(_width),
                              1 - (static_cast<float>(y) + 0.5f) / static_cast<float>(_height));
        return glm::vec2(rect) + (share - 0.5f) * glm::vec2(rect.z, rect.w);
    }

    // The face stays free, but between two tufts there is hair: the mesh has their outline by itself.
    void _close_gap(int x, int y) {
        const glm::vec2 at = _place(_front.rect, x, y);
        if (_is_hair(x, y) || is_within_skull(at)) return;
        const bool closes = _back.curls() && std::abs(at.x) > BESIDE_THE_FACE ? _front.is_notch(at) : at.y > 0;
        if (closes && (_back.curls() || _front.is_between(at))) _both.set_colour(x, y, _own);
    }
    void _curl_rim(int x, int y) {
        const glm::vec2 at = _place(_front.rect, x, y);
        if (_both.pixel(x, y)[3] <= COVERED) return;
        _both.set_colour(x, y, _both.colour(x, y).mixed(_back.colour(at), CURLS.share(_cushion.thickness(at))));
    }
    void _round_corner(int x, int y, int lowest) {
        const glm::vec2 at = _place(_front.rect, x, y);
        if (std::abs(at.x) <= BESIDE_THE_FACE || at.y >= TOP_OF_EAR) return;
        const float ahead = std::max(0.0f, _cushion.thickness(at) - CORNER_BEGINS);
        if (at.y < _place(_front.rect, x, lowest).y + CORNER_RISES * ahead * ahead)
            _both.set_colour(x, y, {0, 0, 0, 0});
    }
    // Where the halves meet, they have one colour.
    void _paint_back(int x, int y) {
        const glm::vec2 at = _place(_back.rect, x, y);
        if (!_back.covers(at) && !(_back.curls() && _front.is_notch(at))) return;
        Colour here = _back.colour(at);
        const float seam = _back.curls() ? 0 : SEAM.share(_cushion.thickness(at));
        for (float inward = 1; seam > 0 && inward > SEAM_REACH; inward -= SEAM_STEP) {
            if (!_front.is_hair(at * inward)) continue;
            const glm::ivec2 pixel = _front.pixel(at * inward);
            here = here.mixed(_front.picture.colour(pixel.x, pixel.y).with_alpha(1), seam);
            break;
        }
        _both.set_colour(_width + x, y, here);
    }

    const Front& _front;
    const Cushion& _cushion;
    const Back& _back;
    const Colour _own;
    const int _width = _front.picture.width(), _height = _front.picture.height();
    Picture _both{_width * 2, _height};
};

// How far it reaches from the middle of the head; 0 without any on that side.
template <class Covers>
float reach(const glm::vec2& way, const Covers& covers) {
    float far = 0;
    for (float at = NEAREST; at < FARTHEST; at += RAY_STEP)
        if (covers(way * at)) far = at;
    return far;
}

// One half of the mesh: rays from the middle of the head to the hair's outline, over the cushion.
struct Half {
    bool is_front;
    const Cushion& cushion;
    glm::vec4 painted;  // where its picture is
};

template <class Outline>
void add_corners(Surface& surface, const Half& half, const glm::vec3& middle, const Outline& outline) {
    for (int ray = 0; ray <= RAYS; ++ray) {
        const float angle = 2 * PI * static_cast<float>(ray % RAYS) / RAYS;
        const glm::vec2 way(std::sin(angle), std::cos(angle));
        const float far = outline(way, half.is_front);
        for (int step = 0; step <= ARC_STEPS; ++step) {
            const float out = std::sin(PI / 2 * static_cast<float>(step) / ARC_STEPS);
            const glm::vec2 at = way * far * out;
            const float depth = step == ARC_STEPS ? 0 : (half.is_front ? 1.0f : -1.0f) * half.cushion.thickness(at);
            surface.positions.push_back(Head::DIAMETER * (glm::vec3(at, depth) - middle));
            surface.normals.push_back(half.cushion.normal(at, depth));
            const glm::vec2 share =
                (at * (1 - WITHIN * out) - glm::vec2(half.painted)) / glm::vec2(half.painted.z, half.painted.w) + 0.5f;
            surface.uvs.emplace_back((glm::clamp(share.x, MARGIN, 1 - MARGIN) + (half.is_front ? 0.0f : 1.0f)) / 2,
                                     1 - share.y);
        }
    }
}

// But for what lies over the face and the neck.
void add_faces(Surface& surface, const Half& half, std::uint32_t first, const Picture& sides) {
    const auto covers = [&](std::uint32_t corner) {
        const glm::vec2& uv = surface.uvs[corner];
        return sides.pixel(static_cast<int>(uv.x * static_cast<float>(sides.width())),
                           static_cast<int>(uv.y * static_cast<float>(sides.height())))[3] > 0;
    };
    for (std::uint32_t ray = 0; ray < RAYS; ++ray)
        for (std::uint32_t step = 0; step < ARC_STEPS; ++step) {
            const std::uint32_t a = first + ray * (ARC_STEPS + 1) + step, b = a + ARC_STEPS + 1, c = a + 1, d = b + 1;
            if (!covers(a) && !covers(b) && !covers(c) && !covers(d)) continue;
            if (half.is_front)
                surface.indices.insert(surface.indices.end(), {a, c, d, a, d, b});
            else
                surface.indices.insert(surface.indices.end(), {a, d, c, a, b, d});
        }
}

}  // namespace

HairShape HairShape::make(const Picture& picture, const FaceCatalogue::Entry& hair) {
    const glm::vec4 rect(hair.centre, hair.width,
                         hair.width * static_cast<float>(picture.height()) / static_cast<float>(picture.width()));
    const Front front(picture, rect);
    const Back back(front, hair);
    const auto before = [&](const glm::vec2& at) { return front.is_hair(at); };
    const auto behind = [&](const glm::vec2& at) { return back.covers(at, HANGS); };
    const Cushion fore(rect, before), rear(back.rect - glm::vec4(0, HANGS / 2, 0, -HANGS), behind);
    const Picture sides = BothSides(front, fore, back).paint();
    // Both halves end in the outline of the picture, as far as there is one.
    const auto outline = [&](const glm::vec2& way, bool is_front) {
        if (const float far = reach(way, before); far > 0) return far;
        return std::max(is_front ? 0 : reach(way, behind), 1 / glm::length(way / SKULL));
    };
    Surface surface;
    for (const Half& half : {Half{true, fore, rect}, Half{false, rear, back.rect}}) {
        const auto first = static_cast<std::uint32_t>(surface.positions.size());
        add_corners(surface, half, {rect.x, rect.y, 0}, outline);
        add_faces(surface, half, first, sides);
    }
    static const auto shader = Shader::load("shaders/hair.glsl", Shader::Kind::LIT);
    const auto material = std::make_shared<ShaderMaterial>(shader);
    material->values.set("locks", Texture::make(sides, Texture::Sampling::MIPMAPPED));
    material->faces = Faces::BOTH;
    const auto rim = std::make_shared<ShaderMaterial>(*material);
    rim->values.set("rim", 1);
    rim->faces = Faces::BACK;
    rim->grow = Outline3D::GROW;
    const auto veil = std::make_shared<ShaderMaterial>(*material);
    veil->values.set("veil", 1);
    veil->blending = Blending::ALPHA;
    veil->writes_depth = true;
    veil->priority = -10;
    return {Mesh::make(std::move(surface)), material, rim, veil};
}

// --- Those of the catalogue ---

namespace {

std::map<std::shared_ptr<Texture>, HairShape>& shapes() {
    static std::map<std::shared_ptr<Texture>, HairShape> made;
    return made;
}

}  // namespace

const HairShape* HairShape::of(const std::string& id) {
    const std::shared_ptr<Texture> picture = FaceCatalogue::texture_for("hair", id);
    if (!picture) return nullptr;
    const auto known = shapes().find(picture);
    if (known != shapes().end()) return &known->second;
    return &shapes().emplace(picture, make(picture->picture(), *FaceCatalogue::entry("hair", id))).first->second;
}

void HairShape::keep(const std::string& id, HairShape made) {
    if (const auto picture = FaceCatalogue::texture_for("hair", id)) shapes().try_emplace(picture, std::move(made));
}
