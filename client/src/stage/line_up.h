// People and creatures side by side on a lawn, in the game's own light: each wherever it is put, also between cells.
#pragma once

#include "client/bodies/person_node.h"
#include "client/stage/world_shots.h"

class LineUp {
public:
    explicit LineUp(ShotDevice& device);

    EntityNode& put(EntityLook look, const glm::vec2& at, float yaw = 0);
    // The n-th of many who look different.
    PersonNode& person(int which, const glm::vec2& at, float yaw = 0, const std::string& kind = "player");
    EntityNode& creature(const char* kind, const glm::vec2& at, float yaw, bool familiar = false);
    void change(PersonNode& body, const std::string& form, bool on_wing = false);  // at once, also into one with bones
    void water(const glm::vec2& at, const glm::vec2& size);

    void pass(double seconds) { _scene.pass(seconds); }
    Picture shoot(const glm::vec3& looks_at, const glm::vec3& from, float fov, bool with_names = true);
    Picture shoot_as_played();  // as small as players see them

private:
    ShotScene _scene;
    Node3D& _lawn;
    int _count = 0;
};

// Pictures of line-ups, by their names: most sets of bodies are nothing else.
struct TakenLineUp {
    const char* name;
    std::function<Picture(LineUp& line)> take;
};
std::function<void(WorldShots&)> line_ups(std::vector<TakenLineUp> all);
