/*
 * Turns lines, polygons and styled boxes into coloured triangles in a Sketch. Lines and polygons
 * get soft edges from an extra rim of corners that fades to clear, while round boxes carry lengths
 * and a kind in each corner for the shading to work with. box() puts a whole style together from
 * round_box() and quad(), from the shadow up to the border. Sizes here are pixels of the sketch,
 * and y runs downwards, on which the signs of cross() and area_of() depend.
 */
#include "shapes_2d.h"

#include <algorithm>
#include <cmath>

namespace {

using Points = std::vector<glm::vec2>;

// Positive when b turns clockwise from a on the screen: right {1, 0} and then down {0, 1} gives 1.
float cross(const glm::vec2& a, const glm::vec2& b) { return a.x * b.y - a.y * b.x; }

// Half the sum of the cross products, positive for points that run clockwise on the screen. The
// square {0, 0}, {2, 0}, {2, 2}, {0, 2} gives (0 + 4 + 4 + 0) / 2 = 4.
float area_of(const Points& points) {
    float area = 0;
    for (std::size_t i = 0; i < points.size(); ++i) area += cross(points[i], points[(i + 1) % points.size()]);
    return area / 2;
}

// Needs a, b and c clockwise. A point on an edge is not within, so corners that merely touch a
// triangle don't keep it from being cut off.
bool is_within(const glm::vec2& point, const glm::vec2& a, const glm::vec2& b, const glm::vec2& c) {
    const float ab = cross(b - a, point - a), bc = cross(c - b, point - b), ca = cross(a - c, point - c);
    return ab > 0 && bc > 0 && ca > 0;
}

// Cuts off one corner after the other. The points run clockwise on the screen.
std::vector<std::uint32_t> triangles_of(const Points& points) {
    // Holds the indices of the points not cut off yet, in order. Each round removes one or ends
    // the loop, so it can't run forever. For a square it cuts off 3, 0, 1 and then 3, 1, 2.
    std::vector<std::uint32_t> left(points.size()), made;
    for (std::uint32_t i = 0; i < left.size(); ++i) left[i] = i;
    while (left.size() > 2) {
        bool is_cut = false;
        for (std::size_t i = 0; i < left.size() && !is_cut; ++i) {
            const std::uint32_t a = left[(i + left.size() - 1) % left.size()], b = left[i],
                                c = left[(i + 1) % left.size()];
            const float turn = cross(points[b] - points[a], points[c] - points[b]);
            // The outline bends inwards here, so the triangle would lie outside of it.
            if (turn < 0) continue;
            const bool is_free = std::none_of(left.begin(), left.end(), [&](std::uint32_t other) {
                return other != a && other != b && other != c &&
                       is_within(points[other], points[a], points[b], points[c]);
            });
            if (!is_free) continue;
            // A corner on a straight line, or a doubled point, has a turn of 0. It is removed
            // without a triangle, as that would have no area.
            if (turn > 0) made.insert(made.end(), {a, b, c});
            left.erase(left.begin() + static_cast<std::ptrdiff_t>(i));
            is_cut = true;
        }
        if (!is_cut) break;  // it crosses itself
    }
    return made;
}

// The way outwards from a corner, so long that both of its edges move out by 1.
glm::vec2 miter(const glm::vec2& before, const glm::vec2& at, const glm::vec2& after) {
    const auto way = [](const glm::vec2& from, const glm::vec2& to) {
        const glm::vec2 by = to - from;
        const float length = glm::length(by);
        return length > 1e-6f ? by / length : glm::vec2(0);
    };
    glm::vec2 in = way(before, at), out = way(at, after);
    // The open end of a line passes itself as its neighbour, which gives no direction; the other
    // edge then serves for both.
    if (in == glm::vec2(0)) in = out;
    if (out == glm::vec2(0)) out = in;
    const glm::vec2 a(in.y, -in.x), b(out.y, -out.x);
    const glm::vec2 middle = a + b;
    const float length = glm::dot(middle, middle);
    // The result has the length 2 / |a + b|, so this bound keeps a sharp spike from reaching
    // further than 4 times the offset. For a right angle, a = {0, -1} and b = {1, 0} give {1, -1},
    // which moves both edges out by 1.
    if (length < 0.25f) return a;  // it turns back on itself
    return middle * 2.0f / length;
}

}  // namespace

namespace Shapes2D {

void quad(Sketch& sketch, const glm::vec2& from, const glm::vec2& to, const std::array<Colour, 4>& colours) {
    // An empty or reversed box draws nothing, so callers may pass borders of no width.
    if (from.x >= to.x || from.y >= to.y) return;
    FlatCorner* const corners = sketch.add_quad();
    const glm::vec2 white = LetterSheet::shared().white();
    const glm::vec2 at[4] = {from, {to.x, from.y}, to, {from.x, to.y}};
    for (std::size_t i = 0; i < 4; ++i) corners[i] = {at[i], white, to_bytes(colours[i]), glm::vec4(0)};
}

// Lays four corners across the line at each point: clear, full, full, clear. The three strips
// between them form two soft edges and a solid core. Either one colour serves the whole line or
// each point has its own.
void stroke(Sketch& sketch, const Points& points, const std::vector<Colour>& colours, float width, bool closed) {
    const std::size_t count = points.size();
    if (count < 2 || colours.empty() || width <= 0) return;
    // A line thinner than a pixel is paler instead.
    const float strength = std::min(width, 1.0f);
    // The soft edge is centred on the true edge: a width of 5 has its core up to 2 and fades out
    // at 3, so it is half clear at 2.5. From a width of 1 downwards the core is 0 and the rim
    // stays at 1.
    const float core = std::max(width - 1, 0.0f) / 2, rim = std::max(width + 1, 2.0f) / 2;
    const glm::vec2 white = LetterSheet::shared().white();

    // A closed line has one more piece, from the last point back to the first; the modulo below
    // finds that. Each piece has three strips of two triangles, so 18 indices.
    const std::size_t pieces = closed ? count : count - 1;
    std::vector<std::uint32_t> indices;
    indices.reserve(pieces * 18);
    for (std::size_t i = 0; i < pieces; ++i) {
        const auto a = static_cast<std::uint32_t>(i * 4), b = static_cast<std::uint32_t>((i + 1) % count * 4);
        for (std::uint32_t k = 0; k < 3; ++k)
            indices.insert(indices.end(), {a + k, b + k, b + k + 1, a + k, b + k + 1, a + k + 1});
    }
    FlatCorner* corner = sketch.add(count * 4, indices.data(), indices.size());
    for (std::size_t i = 0; i < count; ++i) {
        const bool first = i == 0 && !closed, last = i + 1 == count && !closed;
        const glm::vec2& at = points[i];
        const glm::vec2 out =
            miter(first ? at : points[(i + count - 1) % count], at, last ? at : points[(i + 1) % count]);
        Colour colour = colours.size() == 1 ? colours[0] : colours[i];
        colour.a *= strength;
        const auto full = to_bytes(colour), clear = to_bytes(colour.with_alpha(0));
        *corner++ = {at + out * rim, white, clear, glm::vec4(0)};
        *corner++ = {at + out * core, white, full, glm::vec4(0)};
        *corner++ = {at - out * core, white, full, glm::vec4(0)};
        *corner++ = {at - out * rim, white, clear, glm::vec4(0)};
    }
}

// Fills the outline and lays a rim one pixel wide around it that fades to clear. The first count
// corners are the inner ones, half a pixel within, and the next count the outer ones, half a pixel
// beyond, so the visible edge stays where it was given.
void polygon(Sketch& sketch, const Points& given, const std::vector<Colour>& colours) {
    const std::size_t count = given.size();
    if (count < 3 || colours.empty() || (colours.size() != 1 && colours.size() != count)) return;
    // triangles_of() and miter() both rely on clockwise points, so an outline that runs the other
    // way is reversed.
    const bool turned = area_of(given) < 0;
    Points points(given);
    if (turned) std::reverse(points.begin(), points.end());

    std::vector<std::uint32_t> indices = triangles_of(points);
    const auto rim = static_cast<std::uint32_t>(count);
    for (std::uint32_t i = 0; i < rim; ++i) {
        const std::uint32_t next = (i + 1) % rim;
        indices.insert(indices.end(), {i, next, next + rim, i, next + rim, i + rim});
    }
    FlatCorner* const corners = sketch.add(count * 2, indices.data(), indices.size());
    const glm::vec2 white = LetterSheet::shared().white();
    for (std::size_t i = 0; i < count; ++i) {
        const glm::vec2 out = miter(points[(i + count - 1) % count], points[i], points[(i + 1) % count]) * 0.5f;
        // Colours are still in the given order: after turning four points, the first one was given
        // last and takes colour 3.
        const Colour& colour = colours.size() == 1 ? colours[0] : colours[turned ? count - 1 - i : i];
        corners[i] = {points[i] - out, white, to_bytes(colour), glm::vec4(0)};
        corners[i + count] = {points[i] + out, white, to_bytes(colour.with_alpha(0)), glm::vec4(0)};
    }
}

void round_box(Sketch& sketch, const glm::vec2& from, const glm::vec2& to, const BoxStyle::Corners& radius,
               const Sides& border, const Colour& colour, Sketch::Kind kind) {
    if (from.x >= to.x || from.y >= to.y || colour.a <= 0) return;
    const glm::vec2 middle = (from + to) * 0.5f, half = (to - from) * 0.5f;
    // A corner can't be rounder than half of the shorter side, so a radius of 999 on a box of 100
    // by 20 becomes 10.
    const float longest = std::min(half.x, half.y);
    // A shadow has no border, so its Sides carry other things: left is how far it reaches.
    const float beyond = kind == Sketch::SHADOW ? border.left : 1;  // room for the soft edge
    const auto bytes = to_bytes(colour);

    // A quarter for each corner, with lengths that run inwards from its edges.
    const struct {
        glm::vec2 edge;
        float radius, across, down;
    } quarters[] = {{from, radius.top_left, border.left, border.top},
                    {{to.x, from.y}, radius.top_right, border.right, border.top},
                    {to, radius.bottom_right, border.right, border.bottom},
                    {{from.x, to.y}, radius.bottom_left, border.left, border.bottom}};
    for (const auto& quarter : quarters) {
        // Where neither side has a border there is no ring to draw, so the quarter is spared.
        if (kind == Sketch::RING && quarter.across <= 0 && quarter.down <= 0) continue;
        const glm::vec2 out = glm::sign(quarter.edge - middle) * beyond;
        glm::vec4 extra(std::min(quarter.radius, longest), quarter.across, quarter.down, kind);
        FlatCorner* const corners = sketch.add_quad();
        // The second value of a corner is its distance inwards from the two edges, the same way
        // round for all four quarters. In a box of 100 by 40 it runs from -1 to 50 across and from
        // -1 to 20 down; below zero lies the soft edge.
        corners[0] = {quarter.edge + out, glm::vec2(-beyond), bytes, extra};
        corners[1] = {{middle.x, quarter.edge.y + out.y}, {half.x, -beyond}, bytes, extra};
        corners[2] = {middle, half, bytes, extra};
        corners[3] = {{quarter.edge.x + out.x, middle.y}, {-beyond, half.y}, bytes, extra};
    }
}

void box(Sketch& sketch, const glm::vec2& given_from, const glm::vec2& given_to, const BoxStyle& style, float scale) {
    // Edges and borders end on whole pixels, else they blur.
    const glm::vec2 from = glm::round(given_from), to = glm::round(given_to);
    // A border that is wanted never vanishes: a width of 1 at a scale of 0.4 rounds to 0 and is
    // raised to 1, while 0 stays 0.
    const auto whole = [scale](float width) { return width > 0 ? std::max(std::round(width * scale), 1.0f) : 0.0f; };
    const Sides& width = style.border_width;
    const Sides border(whole(width.left), whole(width.top), whole(width.right), whole(width.bottom));
    BoxStyle::Corners radius = style.radius;
    for (float* corner : {&radius.top_left, &radius.top_right, &radius.bottom_right, &radius.bottom_left})
        *corner *= scale;
    const bool is_round = radius != BoxStyle::Corners();
    const bool has_border = style.border.a > 0 && border != Sides();

    if (style.shadow.a > 0) {
        const glm::vec2 moved = style.shadow_offset * scale;
        Sides reach(style.shadow_size * scale);
        // Top and bottom are no lengths here but a sign for the shading; left, which round_box()
        // reads as the reach, stays as it is.
        reach.top = reach.bottom = style.fill.a > 0 ? 0.0f : 1.0f;  // a clear box shows no shadow within
        round_box(sketch, from + moved, to + moved, radius, reach, style.shadow, Sketch::SHADOW);
    }
    if (style.fill.a > 0) {
        // Below an opaque border the ground ends in its middle, so that it never shines through at the rim.
        Sides in = border;
        if (!has_border) in = {};
        // A border that lets light through must not have the ground under it, so the ground then
        // ends at its inner edge. With an opaque one 4 wide it reaches 2 beneath.
        const float share = style.border.a >= 1 ? 0.5f : 1.0f;
        const glm::vec2 inner_from = from + glm::vec2(in.left, in.top) * share;
        const glm::vec2 inner_to = to - glm::vec2(in.right, in.bottom) * share;
        BoxStyle::Corners inner = radius;
        // The inner curve shrinks with the inset to stay in line with the outer one: a radius of
        // 10 under an opaque border of 4 gives 10 - 4 * 0.5 = 8. Where two widths meet the thinner
        // one counts, and below 0 the corner is square.
        inner.top_left = std::max(radius.top_left - std::min(in.left, in.top) * share, 0.0f);
        inner.top_right = std::max(radius.top_right - std::min(in.right, in.top) * share, 0.0f);
        inner.bottom_right = std::max(radius.bottom_right - std::min(in.right, in.bottom) * share, 0.0f);
        inner.bottom_left = std::max(radius.bottom_left - std::min(in.left, in.bottom) * share, 0.0f);
        if (is_round)
            round_box(sketch, inner_from, inner_to, inner, {}, style.fill, Sketch::FILL);
        else
            quad(sketch, inner_from, inner_to, {style.fill, style.fill, style.fill, style.fill});
    }
    if (!has_border) return;
    if (is_round) return round_box(sketch, from, to, radius, border, style.border, Sketch::RING);
    const Colour& c = style.border;
    const float top = from.y + border.top, bottom = to.y - border.bottom;
    // Top and bottom take the full width and the sides only what is left between them. Overlapping
    // corners would show darker in a border that is not opaque.
    quad(sketch, from, {to.x, top}, {c, c, c, c});
    quad(sketch, {from.x, bottom}, to, {c, c, c, c});
    quad(sketch, {from.x, top}, {from.x + border.left, bottom}, {c, c, c, c});
    quad(sketch, {to.x - border.right, top}, {to.x, bottom}, {c, c, c, c});
}

}  // namespace Shapes2D
