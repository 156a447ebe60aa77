#include "scene/camera.h"

#include <cmath>

#include "scene/light.h"
#include "scene/view.h"

void Camera::_world_changed(View* was) {
    if (was) was->_remove(*this);
    if (view()) view()->_cameras.push_back(this);
}

Camera::~Camera() {
    if (view()) view()->_remove(*this);
}

void Camera::make_current() {
    if (view()) view()->set_camera(*this);
}

bool Camera::current() const { return view() && view()->camera() == this; }

glm::mat4 Camera::projection(float aspect) const {
    const float half = lens == Lens::PERSPECTIVE ? near_plane * std::tan(fov * 0.5f) : height * 0.5f;
    const glm::vec2 reach(half * aspect, half);
    const glm::vec2 shift = off_centre * reach;
    glm::mat4 m(0);
    m[0][0] = 1 / reach.x;
    m[1][1] = 1 / reach.y;
    const float depth = far_plane - near_plane;
    if (lens == Lens::PERSPECTIVE) {
        m[0][0] *= near_plane;
        m[1][1] *= near_plane;
        m[2] = {shift.x / reach.x, shift.y / reach.y, -(far_plane + near_plane) / depth, -1};
        m[3] = {0, 0, -2 * far_plane * near_plane / depth, 0};
    } else {
        m[2][2] = -2 / depth;
        m[3] = {-shift.x / reach.x, -shift.y / reach.y, -(far_plane + near_plane) / depth, 1};
    }
    return m;
}

glm::mat4 Camera::view_matrix() const {
    glm::mat4 at = world_transform();
    for (int i = 0; i < 3; ++i)
        if (const float length = glm::length(glm::vec3(at[i])); length > 0) at[i] /= length;
    return glm::inverse(at);
}

glm::vec2 Camera::_screen_size() const { return view() ? view()->screen_size() : glm::vec2(1); }

Ray Camera::ray(const glm::vec2& screen_point) const {
    const glm::vec2 size = _screen_size();
    const glm::mat4 back = glm::inverse(projection(size.x / size.y) * view_matrix());
    const glm::vec2 at(screen_point.x / size.x * 2 - 1, 1 - screen_point.y / size.y * 2);
    const glm::vec4 near_point = back * glm::vec4(at, -1, 1), far_point = back * glm::vec4(at, 1, 1);
    const glm::vec3 from = glm::vec3(near_point) / near_point.w;
    return {from, glm::normalize(glm::vec3(far_point) / far_point.w - from)};
}

glm::vec2 Camera::to_screen(const glm::vec3& world_point) const {
    const glm::vec2 size = _screen_size();
    const glm::vec4 at = projection(size.x / size.y) * view_matrix() * glm::vec4(world_point, 1);
    const float w = at.w == 0 ? 1e-6f : at.w;
    return {(at.x / w + 1) * 0.5f * size.x, (1 - at.y / w) * 0.5f * size.y};
}

bool Camera::behind(const glm::vec3& world_point) const {
    return (view_matrix() * glm::vec4(world_point, 1)).z > -near_plane;
}

bool Camera::sees(const glm::vec3& world_point) const {
    const glm::vec2 size = _screen_size();
    const glm::vec4 at = projection(size.x / size.y) * view_matrix() * glm::vec4(world_point, 1);
    return at.w > 0 && std::abs(at.x) <= at.w && std::abs(at.y) <= at.w && std::abs(at.z) <= at.w;
}

void DirectionalLight::_world_changed(View* was) {
    if (was) std::erase(was->_lights, this);
    if (view()) view()->_lights.push_back(this);
}

DirectionalLight::~DirectionalLight() {
    if (view()) std::erase(view()->_lights, this);
}
