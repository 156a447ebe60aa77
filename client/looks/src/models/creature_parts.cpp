/*
 * Turns kits into parts, and parts into a creature's nodes. A part's mesh is drawn about its own
 * origin and remembers where that origin belongs; assemble puts it back there and shares the mesh
 * between creatures, so only node and tint are new each time.
 */
#include "creature_parts.h"

// Measures the shape, moves its middle to the origin and keeps that middle as the place to hang
// it. A ball drawn at (0, 0.135, 0.17) ends up there again, but now turns about itself.
CreatureParts::Part CreatureParts::part(const char* name, const Kit& shape) {
    Mesh measured(shape.surface());
    const glm::vec3 middle = measured.bounds().centre();
    Kit centred;
    centred.add(shape, placement(-middle, glm::vec3(0), glm::vec3(1)));
    return {name, centred.finish(), middle};
}

std::unique_ptr<Node3D> CreatureParts::assemble(const Parts& parts, const Colour& skin) {
    auto root = std::make_unique<Node3D>("Creature");
    for (const Part& one : parts) {
        MeshNode& node = root->make<MeshNode>(one.mesh, Kit::material());
        node.set_name(one.name);
        node.set_position(one.at);
        node.tint = skin;
    }
    return root;
}

void CreatureParts::eyes(Kit& on, const glm::vec3& right, float size, const Colour& iris) {
    for (const float side : {-1.0f, 1.0f}) {
        const glm::vec3 at(side * right.x, right.y, right.z), out(side * 0.25f, 0.2f, 1);
        on.ball(at, glm::vec3(size, size * 1.2f, size * 0.8f), iris, 0, 6, 8);
        // The glint is shifted the same way in x on both eyes, not mirrored, as if one light fell
        // on them.
        on.ball(at + out * size * 0.62f + glm::vec3(-size * 0.2f, size * 0.35f, 0), glm::vec3(size * 0.34f), WHITE, 0,
                4, 6);
    }
}

Kit CreatureParts::cone(const glm::vec3& from, const glm::vec3& to, float radius, const Colour& colour, float dyed) {
    return Kit().tube({from, glm::mix(from, to, 0.5f), to}, radius, radius * 0.12f, colour, dyed, 6);
}

// Doesn't go through part(), which would move the origin from the joint to the wing's middle. The
// left wing is the right one mirrored in x, joint included.
void CreatureParts::add_wings(Parts& to, const Kit& right, const glm::vec3& joint) {
    to.push_back({"WingRight", Kit(right).finish(), joint});
    to.push_back({"WingLeft", Kit().add(right, placement(glm::vec3(0), glm::vec3(0), {-1, 1, 1})).finish(),
                  joint * glm::vec3(-1, 1, 1)});
}

// Like a bat's: skin between fingers.
Kit CreatureParts::leather_wing(float span, float depth) {
    Kit wing;
    // Takes shares of span and depth, with back along negative z: at(1, 0.1, 0.1) with 0.4 and
    // 0.26 gives (0.4, 0.04, -0.026).
    const auto at = [&](float x, float back, float up) { return glm::vec3(x * span, up * span, -back * depth); };
    wing.tube({at(0, 0, 0), at(0.4f, -0.25f, 0.16f), at(1, 0.1f, 0.1f)}, 0.05f * span, 0.014f * span, fur(0.75f), 1, 6);
    const glm::vec3 rows[2][5] = {{at(-0.03f, 0, 0), at(0.25f, -0.16f, 0.11f), at(0.46f, -0.22f, 0.16f),
                                   at(0.73f, -0.05f, 0.13f), at(1, 0.1f, 0.1f)},
                                  {at(-0.02f, 0.75f, -0.02f), at(0.25f, 0.62f, 0.02f), at(0.46f, 0.85f, 0.05f),
                                   at(0.73f, 0.6f, 0.07f), at(0.97f, 0.55f, 0.08f)}};
    wing.marks().sail({rows[0], rows[0] + 5}, {rows[1], rows[1] + 5}, fur(1).mixed(ROSE, 0.25f), 0.8f);
    return wing;
}
