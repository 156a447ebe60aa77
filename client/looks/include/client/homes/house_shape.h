// How a player's house looks from outside. It is built around the middle of its site, with the door toward −z.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/colour.h"
#include "scene/visual.h"

class WorldText;

struct HouseLook {
    Colour walls, roof, trim, door;
    bool lit = false;  // else its shutters are closed
    friend bool operator==(const HouseLook&, const HouseLook&) = default;

    static HouseLook awake(const Colour& walls, const Colour& roof);  // its owner is in the game
    static const HouseLook& asleep();
};

struct HouseWindow {
    glm::vec3 centre, right, out;
    float width, height;
    bool faces_camera() const { return out.z > 0.5f; }
};

namespace HouseShape {

inline constexpr float HEIGHT = 2.63f;
inline constexpr float ASLEEP_SCALE = 0.85f;

const std::array<HouseWindow, 4>& windows();

const std::shared_ptr<Mesh>& mesh_of(const HouseLook& look);
std::unique_ptr<Node3D> build(const HouseLook& look);
std::unique_ptr<MeshNode> outline();  // of the one that was tapped
std::unique_ptr<WorldText> label(const std::string& owner);

// Marks at the corners of sites where no house stands yet.
std::unique_ptr<MeshNode> site_marks(const std::vector<glm::vec3>& centres);

}  // namespace HouseShape
