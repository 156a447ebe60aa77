// Cameras look along their own −z.
#pragma once

#include "scene/node_3d.h"

class Camera : public Node3D {
public:
    using Node3D::Node3D;
    ~Camera() override;

    enum class Lens { PERSPECTIVE, ORTHOGRAPHIC };
    Lens lens = Lens::PERSPECTIVE;
    float fov = 1.2217305f;  // vertical, in radians
    float height = 10;       // of an orthographic lens, in world units
    float near_plane = 0.05f;
    float far_plane = 4000;
    glm::vec2 off_centre{0};         // moves the picture's window: in half-widths and half-heights of it
    std::uint32_t layers = 0xfffff;  // draws what shares one with it

    void make_current();  // else a view takes the first camera that entered
    bool current() const;

    // Points of the screen in the view's own units, from the top left.
    Ray ray(const glm::vec2& screen_point) const;
    glm::vec2 to_screen(const glm::vec3& world_point) const;
    bool behind(const glm::vec3& world_point) const;
    bool sees(const glm::vec3& world_point) const;

    glm::mat4 projection(float aspect) const;
    glm::mat4 view_matrix() const;  // a scale of the node does not count

private:
    void _world_changed(View* was) override;
    glm::vec2 _screen_size() const;
};
