// Which node draws which entity: nodes of entities are made here alone.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "client/bodies/entity_node.h"
#include "rules/world/cell.h"

class AreaView;

namespace EntityModels {

// Not in the scene yet: whoever asked adds it, and then snaps it to its cell.
std::unique_ptr<EntityNode> make(const EntityLook& look);

// A sort of node, and whom it draws. The first that draws a kind does.
struct Sort {
    std::string_view name;
    bool (*draws)(const EntityLook& look);
    std::unique_ptr<EntityNode> (*make)(const EntityLook& look);
};
const std::vector<Sort>& sorts();

bool is_tower(std::string_view kind);
bool is_person(std::string_view kind);  // drawn as one, for want of a model

// --- Bodies with a skeleton: the first one of a set takes time to make ---

// Whether to draw them at all; the simple look doesn't.
void use_bones(bool yes);
// The set that the body is drawn with; empty for all that has none on this device.
std::string rigged_set_for(const EntityLook& look);
// Begins to make it ready, and gives what tells whether it is. Nothing when there is nothing to wait for.
std::function<bool()> prepare_body_set(const std::string& set, AreaView& view);

// What the thing closes as it stands; empty for what blocks nothing.
std::vector<Cell> blocked_cells(std::string_view kind, const Cell& anchor, Way facing = Way::NONE);

}  // namespace EntityModels
