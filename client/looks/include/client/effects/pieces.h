// Pieces of light, smoke and stone, of which the looks of spells are made, and their ways through time. A look is a
// plain list of them; one node draws it and frees itself.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "core/colour.h"
#include "scene/curve.h"
#include "scene/node_3d.h"

class Material;
class Mesh;
class SceneDrawer;

// From one value to another. Before it begins, it is at the first.
struct Change {
    enum Course : std::uint8_t { ONCE, BACK_AND_FORTH };

    glm::vec3 from{0}, to{0};
    float seconds = 0, delay = 0;
    Curve curve = Curve::LINEAR;
    Course course = ONCE;

    glm::vec3 at(float second) const;
    float ends() const;
};

struct Piece {
    // A card faces the eye, and is painted; a body lies in the world as it is turned. All of them reach from −1 to 1.
    enum Shape : std::uint8_t {
        // Cards, in the order in which they stand on their sheet.
        BALL,
        BUBBLE,
        PUFF,
        GLOW,
        SPARK,
        FLAME,
        FLAKE,
        DROP,
        CHIP,
        LEAF,
        HEART,
        CROSS,
        CURL,
        BOLT,
        SHIELD,
        HOOK,
        // Bodies.
        RING,    // lies flat, like all that is round
        THREAD,  // a thinner one
        BAND,    // stands on its edge
        DISC,
        SHARD,
        ROD,
        SKIN,  // of a bubble around somebody
        BLOCK,
        RIBBON,  // of a shape of its own: `Ribbon` makes them
    };

    Shape shape = BALL;
    Colour colour;
    Change place, size;
    float arc = 0;             // how far it flies over the straight way
    glm::vec3 along{0, 1, 0};  // where its head points
    float spins = 0;           // turns a second about that
    float circles = 0;         // and about what stands upright in the middle
    float comes = 0;           // seconds until it is seen
    float fades_after = 0;     // when it begins to go out,
    float fades = 0;           // and how long that takes; 0: it stays
    Curve fade_curve = Curve::LINEAR;
    bool in_the_hour = false;  // it doesn't glow at night
    std::shared_ptr<Mesh> ribbon;

    Piece() = default;
    Piece(Shape what, const Colour& in, const glm::vec3& at, const glm::vec3& sized);
    Piece(Shape what, const Colour& in, const glm::vec3& at, float sized) : Piece(what, in, at, glm::vec3(sized)) {}

    Piece& moves(const glm::vec3& to, float seconds, Curve curve = Curve::LINEAR, float delay = 0);
    Piece& grows(const glm::vec3& to, float seconds, Curve curve = Curve::LINEAR, float delay = 0);
    Piece& grows(float to, float seconds, Curve curve = Curve::LINEAR, float delay = 0) {
        return grows(glm::vec3(to), seconds, curve, delay);
    }
    Piece& fades_out(float seconds, float after = 0, Curve curve = Curve::LINEAR);
    Piece& points(const glm::vec3& way);

    bool is_card() const { return shape < RING; }
    float ends() const;  // infinity for what goes on
    struct Pose {
        glm::vec3 at{0}, size{0}, along{0, 1, 0};
        float alpha = 0;  // of its colour's; 0: it isn't seen
    };
    Pose at(float second) const;
};

using PieceList = std::vector<Piece>;

inline glm::vec3 on_circle(float turns, float reach = 1, float y = 0) {
    return {std::cos(turns * 2 * PI) * reach, y, std::sin(turns * 2 * PI) * reach};
}

// Draws them in a few calls, in their own order, which settles what lies over what.
class Pieces final : public Node3D {
public:
    explicit Pieces(PieceList all);

    static void warm_up(SceneDrawer& drawer);
    static std::shared_ptr<Material> card(Piece::Shape shape, bool in_the_hour = false);  // for particles

    const PieceList& all() const { return _all; }

protected:
    void on_step(double seconds) override;

private:
    class Run;
    void _show();

    PieceList _all;
    std::vector<Run*> _runs;
    float _age = 0, _ends = 0;
};
