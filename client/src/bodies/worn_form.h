// The creature whose shape a person wears, drawn in the person's place. On the wing it keeps to one height.
#pragma once

#include <optional>

#include "client/bodies/entity_node.h"

class WornForm final : public Node3D {
public:
    static std::string drawn_kind(std::string_view form);  // empty: the person itself is drawn

    WornForm(const EntityId& body, std::string drawn);

    const std::string kind;
    EntityNode& creature;

    float top() const;  // over the body's feet, as high as it flies
    void set_on_wing(bool on);
    void lie(bool on, bool at_once = false);
    void carry(const std::string& thing);  // on its back; empty: nothing

    // Once a frame, after its body has moved: how high that stands and jumps, and how far it has got into the water
    // with that surface above its feet. True when the form rises or sinks.
    bool follow(double seconds, float ground, float jump, float swims, float surface);

private:
    const float _scale;
    float _height;
    bool _on_wing = false;
    std::optional<float> _wing_y;  // in the world, once it has risen there
    float _hover = 0;
    Node3D* _shadow;
    float _shadow_y;
    Handle<Node3D> _load;
};
