/*
 * Lays simple solids into a MeshBuilder as triangles, and turns what has been laid into a Mesh.
 * Each solid works out its corners with outward normals and passes them to tri, directly or
 * through quad, and tri alone settles the winding. A solid therefore needs right normals, but may
 * list a triangle's corners either way round. Nothing is kept between calls except in the builder,
 * so several solids can share one mesh before finish takes the surface.
 */
#include "client/models/mesh_kit.h"

#include <array>
#include <cmath>

namespace {

void lay_corner(MeshBuilder& on, const MeshKit::Corner& corner) {
    on.set_normal(corner.normal);
    on.set_uv(corner.uv);
    on.set_colour(corner.colour);
    on.add_corner(corner.at);
}

}  // namespace

// Turns about the vertical axis and leaves y alone: with yaw at PI / 2, (0, 0, 1) becomes (1, 0,
// 0).
glm::vec3 MeshKit::turned(const glm::vec3& v, float yaw) {
    const float cos = std::cos(yaw), sin = std::sin(yaw);
    return {v.x * cos + v.z * sin, v.y, -v.x * sin + v.z * cos};
}

void MeshKit::tri(MeshBuilder& on, const Corner& a, const Corner& b, const Corner& c) {
    // b and c change places when the cross product agrees with the summed normals, so every laid
    // triangle with area has its own cross product against them. For (0, 0, 0), (1, 0, 0), (0, 1,
    // 0) with normals along +z the product is +z, and the order laid is a, c, b. A triangle
    // without area gives 0 and keeps its order.
    const bool runs_back = glm::dot(glm::cross(b.at - a.at, c.at - a.at), a.normal + b.normal + c.normal) > 0;
    lay_corner(on, a);
    lay_corner(on, runs_back ? c : b);
    lay_corner(on, runs_back ? b : c);
}

// The corners must follow the outline, since the cut runs from a to c.
void MeshKit::quad(MeshBuilder& on, const Corner& a, const Corner& b, const Corner& c, const Corner& d) {
    tri(on, a, b, c);
    tri(on, a, c, d);
}

void MeshKit::box(MeshBuilder& on, const glm::vec3& centre, const glm::vec3& size, const Colour& colour, float yaw) {
    const struct {
        glm::vec3 normal, across, up;
        Colour colour;
    } faces[] = {
        {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}, colour},
        {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}, colour},
        {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}, colour},
        {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}, colour},
        {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}, lighter(colour, 0.06f)},
        {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}, darker(colour, 0.3f)},
    };
    for (const auto& face : faces) {
        const glm::vec3 out = face.normal * size * 0.5f, across = face.across * size * 0.5f, up = face.up * size * 0.5f;
        const auto corner = [&](const glm::vec3& at) {
            // The offset is turned before the centre is added, so the box spins in place, and its
            // normal turns with it to stay square to the face.
            return Corner{centre + turned(at, yaw), turned(face.normal, yaw), {}, face.colour};
        };
        quad(on, corner(out - across - up), corner(out + across - up), corner(out + across + up),
             corner(out - across + up));
    }
}

void MeshKit::cyl(MeshBuilder& on, const glm::vec3& a, const glm::vec3& b, float radius_a, float radius_b, int segments,
                  const Colour& colour, const Colour& stripes, bool caps) {
    const glm::vec3 axis = glm::normalize(b - a);
    // The helper must not be parallel to the axis, or the cross product would be zero and have no
    // direction, so a steep axis takes x instead of y. For a like reason a and b must differ.
    const glm::vec3 side =
        glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0)));
    const glm::vec3 up = glm::normalize(glm::cross(side, axis));
    const auto around = [&](int i) { return side * std::cos(turns(i, segments)) + up * std::sin(turns(i, segments)); };
    for (int i = 0; i < segments; ++i) {
        const glm::vec3 from = around(i), to = around(i + 1);
        // Stripes need an alpha above 0 and take the odd segments. With an odd count such as 5,
        // segments 4 and 0 meet in the plain colour.
        const Colour& paint = stripes.a > 0 && i % 2 == 1 ? stripes : colour;
        quad(on, {a + radius_a * from, from, {}, paint}, {a + radius_a * to, to, {}, paint},
             {b + radius_b * to, to, {}, paint}, {b + radius_b * from, from, {}, paint});
        if (!caps) continue;
        tri(on, {b, axis, {}, paint}, {b + radius_b * from, axis, {}, paint}, {b + radius_b * to, axis, {}, paint});
        tri(on, {a, -axis, {}, paint}, {a + radius_a * to, -axis, {}, paint}, {a + radius_a * from, -axis, {}, paint});
    }
}

// Each stretch is an open cylinder of its own. Fewer than two points lay nothing, and neighbouring
// points must differ to give cyl an axis.
void MeshKit::tube(MeshBuilder& on, const std::vector<glm::vec3>& points, float radius, int segments,
                   const Colour& colour) {
    for (std::size_t i = 1; i < points.size(); ++i)
        cyl(on, points[i - 1], points[i], radius, radius, segments, colour, {0, 0, 0, 0}, false);
}

void MeshKit::sphere(MeshBuilder& on, const glm::vec3& centre, float radius, int rings, int segments,
                     const Colour& colour) {
    for (int ring = 0; ring < rings; ++ring) {
        const Colour paint = ring < rings / 2 ? lighter(colour, 0.06f) : darker(colour, 0.12f);
        const auto corner = [&](int down, int i) {
            const float polar = PI * static_cast<float>(down) / static_cast<float>(rings);
            const float angle = turns(i, segments);
            const glm::vec3 out(std::sin(polar) * std::cos(angle), std::cos(polar), std::sin(polar) * std::sin(angle));
            return Corner{centre + radius * out, out, {}, paint};
        };
        for (int i = 0; i < segments; ++i) {
            const Corner a = corner(ring, i), b = corner(ring, i + 1), c = corner(ring + 1, i),
                         d = corner(ring + 1, i + 1);
            // a and b coincide at the top pole, c and d at the bottom, so the triangle without
            // area is left out there. 4 rings of 6 segments give 6 + 12 + 12 + 6 = 36 triangles.
            if (ring > 0) tri(on, a, b, d);
            if (ring < rings - 1) tri(on, a, d, c);
        }
    }
}

void MeshKit::pyramid(MeshBuilder& on, const glm::vec3& base, const glm::vec3& size, const Colour& colour) {
    const glm::vec3 half = size * 0.5f, apex = base + glm::vec3(0, size.y, 0);
    const std::array corners = {base + glm::vec3(-half.x, 0, -half.z), base + glm::vec3(half.x, 0, -half.z),
                                base + glm::vec3(half.x, 0, half.z), base + glm::vec3(-half.x, 0, half.z)};
    for (std::size_t i = 0; i < 4; ++i) {
        const glm::vec3 &a = corners[i], &b = corners[(i + 1) % 4];
        glm::vec3 normal = glm::normalize(glm::cross(b - a, apex - a));
        // The way from the base's centre to the middle of the edge tells which side is outward; a
        // normal that points inward is turned round.
        if (glm::dot(normal, (a + b) * 0.5f - base) < 0) normal = -normal;
        tri(on, {a, normal, {}, colour}, {b, normal, {}, colour}, {apex, normal, {}, colour});
    }
    const auto below = [&](const glm::vec3& at) { return Corner{at, {0, -1, 0}, {}, darker(colour, 0.3f)}; };
    quad(on, below(corners[0]), below(corners[1]), below(corners[2]), below(corners[3]));
}

glm::vec3 MeshKit::out_of_ball(int ring, int rings, float around) {
    const float polar = PI * static_cast<float>(ring) / static_cast<float>(rings);
    return {std::sin(polar) * std::cos(around), std::cos(polar), std::sin(polar) * std::sin(around)};
}

void MeshKit::net(MeshBuilder& on, int rings, int segments, const NetCorner& corner, bool whole_poles) {
    for (int ring = 0; ring < rings; ++ring)
        for (int i = 0; i < segments; ++i) {
            // The last column wraps to index 0, so the seam closes on the very corners it began
            // with and the callback never sees i equal to segments.
            const int next = (i + 1) % segments;
            const Corner a = corner(ring, i), b = corner(ring, next), c = corner(ring + 1, next),
                         d = corner(ring + 1, i);
            // Without whole_poles the first and last rows are taken to shrink to a point, and keep
            // only the half of quad's cut that still has area.
            if (whole_poles || (ring > 0 && ring < rings - 1))
                quad(on, a, b, c, d);
            else if (ring == 0)
                tri(on, a, c, d);
            else
                tri(on, a, b, c);
        }
}

std::shared_ptr<Mesh> MeshKit::finish(MeshBuilder& on) {
    Surface surface = on.take();
    merge_corners(surface);
    return Mesh::make(std::move(surface));
}
