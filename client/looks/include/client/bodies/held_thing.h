// What a body carries in front of it: how large, where, turned which way, and how it gets there.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "client/bodies/entity_node.h"

namespace HeldThing {

// Nothing when the kind has no model.
std::unique_ptr<Node3D> scene_of(std::string_view kind);

struct Hold {
    float scale = 1;
    glm::vec3 at{0};
    float yaw = 0;
};
// `at` is the place of the hands in the carrier's own frame.
Hold hold(const Node3D& thing, std::string_view kind, const glm::vec3& at, float body_scale);

// Seconds until it is seen in the arms, when they were empty: a rug is rolled up first.
double show_after(std::string_view kind);

// What a spell has just made grows into the arms, once.
void note_arrival(Node& body);
bool carry_grows(Node& body);
void grow_in(Node3D& thing);

// Somebody's own door, once it is in the scene.
void dress(Node& thing, std::string_view kind);
void paint(Node& thing, std::string_view kind, const std::string& owner_colour);

}  // namespace HeldThing
