// Cloth and boards: what tents, rooms and houses are sewn and nailed together from. Their light is painted on, so that
// one mesh holds all of it.
#pragma once

#include <memory>
#include <vector>

#include "client/homes/enclosures.h"
#include "scene/mesh_builder.h"
#include "scene/visual.h"

// A place on a wall, from which doors and windows are measured.
struct WallSpot {
    glm::vec3 at, along, out;
    glm::vec3 point(float x, float y, float off) const { return at + along * x + glm::vec3(0, y, 0) + out * off; }
};
struct WallRect {
    float left = 0, right = 0, low = 0, high = 0;
    static constexpr WallRect around(float x, float y, float width, float height) {
        return {x - width / 2, x + width / 2, y - height / 2, y + height / 2};
    }
};

class Boards {
public:
    using Point = glm::vec3;

    static Colour lit(const Colour& colour, const glm::vec3& normal);

    void tri(const Point& a, const Point& b, const Point& c, const Colour& colour, const glm::vec3& normal);
    void quad(const Point& a, const Point& b, const Point& c, const Point& d, const Colour& colour,
              const glm::vec3& normal);
    // In that colour, whatever light falls on it.
    void quad_flat(const Point& a, const Point& b, const Point& c, const Point& d, const Colour& colour,
                   const glm::vec3& normal);
    void box(const Point& centre, const glm::vec3& size, const Colour& colour);
    // So far off the wall.
    void panel(const WallSpot& on, const WallRect& which, float off, const Colour& colour);
    void panel_flat(const WallSpot& on, const WallRect& which, float off, const Colour& low, const Colour& high);
    void beam(const Colour& colour, const Point& a, const Point& b, const glm::vec3& normal,
              float depth);  // hangs there

    // Stripes from a to b, or planks from the foot up. It may slope. With a mitre it is so much shorter at each end of
    // its upper edge, to meet its neighbours.
    void wall(const EnclosureStyle& style, const Point& a, const Point& b, const glm::vec3& up, float stripe_width,
              const glm::vec3& normal, float mitre = 0);
    void bunting(const Colour& colour, const Point& a, const Point& b, const glm::vec3& normal);

    std::shared_ptr<Mesh> finish();

    static const std::shared_ptr<Material>& paint();
    static const std::shared_ptr<Material>& tiled_paint();  // with shingles on whatever slopes

private:
    MeshBuilder _on;
};

namespace Timber {

std::unique_ptr<MeshNode> canvas(std::shared_ptr<Mesh> mesh);

// Each pole stands with its middle there, so high, and so many times as thick as a thin one.
struct Pole {
    glm::vec3 middle;
    float thick = 1, height = 1;
};
std::unique_ptr<MeshSwarm> poles(const std::vector<Pole>& all, const Colour& colour);
std::shared_ptr<Mesh> joined_poles(const std::vector<Pole>& all);  // for what stands in many places
std::shared_ptr<Material> wood(const Colour& colour);
std::unique_ptr<MeshSwarm> caps(const std::vector<glm::vec3>& all, float scale, const Colour& colour);
std::unique_ptr<MeshNode> finial(const Colour& colour, const glm::vec3& at);

}  // namespace Timber
