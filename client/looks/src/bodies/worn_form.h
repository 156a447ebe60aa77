// The creature whose shape a person wears, drawn in the person's place. On the wing it keeps to one height.
#pragma once

#include <algorithm>
#include <functional>
#include <optional>

#include "client/bodies/body_numbers.h"
#include "client/bodies/entity_node.h"
#include "form_colours.h"

class WornForm final : public Node3D {
public:
    static std::string drawn_kind(std::string_view form);  // empty: the person itself is drawn
    // Whether its bones are still to be read, which begins then.
    static bool is_to_come(const std::string& drawn, Node& owner, std::function<void()> once_read);

    WornForm(const EntityId& body, std::string drawn, const FormColours& colours);

    const std::string kind;
    EntityNode& creature;

    float top() const { return _height + _hover; }  // over the body's feet, as high as it flies
    float aloft() const { return _hover; }
    float room_above() const { return std::max(_height, _load_top) + _hover; }
    glm::vec2 half() const { return creature.body_half() * _scale; }
    float ahead() const { return creature.body_ahead() * _scale; }
    // Its feet in deep water with that surface, over its body's.
    float floats_at(float surface) const { return surface - SwimLook::CREATURE_SINK * _height; }

    void dye(const FormColours& colours);
    void set_on_wing(bool on);
    void set_held_still(bool on);
    void lie_down(bool at_once, float lift);  // so high over the ground
    void get_up(double seconds);
    void carry(const std::string& thing, const std::string& owner_colour);  // on its back; empty: nothing
    void paint_load(const std::string& owner_colour);
    float size_beside_a_person() const;

    // Once a frame, after its body has moved: how high that stands, the ground there lies and it jumps, and how far it
    // has got into the water with that surface above its feet. True when the form rises or sinks.
    bool follow(double seconds, float feet, float ground, float jump, float swims, float surface);

private:
    void _rise(float seconds, float feet);
    void _lay_down(float seconds, float sunk);
    void _hold();

    const float _scale;
    const float _height;
    FormColours _colours;
    bool _on_wing = false, _is_held = false, _lies = false;
    bool _tips = false;            // it has no clip for lying down
    std::optional<float> _wing_y;  // in the world, since it took off
    bool _has_risen = false;       // there
    float _hover = 0;
    float _fallen = 0;  // from 0 to 1
    float _lift = 0;
    double _rises_within = Bodies::RISE_SECONDS;
    Node3D* _shadow;  // it stays on the ground
    const glm::vec3 _shadow_at;
    Handle<Node3D> _load;
    std::string _carries;
    float _load_top = 0;
};
