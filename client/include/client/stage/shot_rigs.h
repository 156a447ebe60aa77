// Puts an area together straight from the content files, for whatever makes pictures: there is no realm, and nobody
// plays there. Each call takes one step, in the game's own light and under its own rule for cameras.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "client/bodies/entity_node.h"
#include "client/sky/atmosphere.h"
#include "client/sky/sky_painted.h"
#include "core/value.h"
#include "rules/homes/house_rules.h"
#include "rules/world/area_grid.h"
#include "scene/camera.h"
#include "scene/view.h"

class AreaView;

namespace ShotRigs {

std::string content_dir();  // the environment's TEV_SHOTS_CONTENT, else "content" beside the game's files
std::shared_ptr<AreaGrid> ground_grid_from_file(const std::string& path);  // nothing, once it has said why
std::shared_ptr<AreaGrid> ground_grid_of(std::string_view area_slug);      // of the content folder
std::optional<Value> read_json(const std::string& path);
std::optional<Value> world_file();                           // all areas, and the doors between them
Cell entry_of(std::string_view area_slug);                   // where players begin there
std::optional<Value> placed_in(std::string_view area_slug);  // what stands and lies there
int add_world_portals(AreaGrid& grid, const Value& world, std::string_view slug);  // how many leave that area

// --- The world, and its sky ---
struct SkyWanted {
    std::string_view painted = SkyPainted::DEFAULT;  // none: a still night, or the hours
    std::string_view room = {};
    bool daylight = false;
};
Node3D& world_root(View& view, const SkyWanted& sky = {});
SkyBackdrop* backdrop_of(const Node& root);
// The look of an hour on it all, with its lamps held there.
Atmosphere& hang_hour(Node& root, AreaView& area, std::string_view slug, const Atmosphere::Pose& lamps);

// --- The area ---
AreaView& area_view(Node& root, const std::shared_ptr<AreaGrid>& grid, std::string_view enclosure = {},
                    const HouseRules::Houses* houses = nullptr);
float standing_y(const AreaGrid& grid, const Cell& cell);

// --- Who and what stands there ---
EntityNode& stand(Node& parent, EntityLook look, const Cell& cell, float y);
EntityNode& place(Node& parent, const AreaGrid& grid, std::string_view kind, const EntityId& id, const Cell& cell);
// As a row of an area's placed things has it.
EntityNode& place(Node& parent, const AreaGrid& grid, const Value& row, const EntityId& id);

// --- The camera, where the game's own would be ---
void chase(Camera& camera, const glm::vec3& focus, float zoom = 1, float yaw = 0, float tilt = 0);
Camera& chase_camera(Node& parent, const glm::vec3& focus, float zoom = 1, float yaw = 0, float tilt = 0);

}  // namespace ShotRigs
