/*
 * Places bones and finds them by name; matrix() scales first, then turns, then moves.
 */
#include "scene/rig.h"

glm::mat4 BonePlace::matrix() const {
    const glm::mat3 turned = glm::mat3_cast(turn);
    return {glm::vec4(turned[0] * scale.x, 0), glm::vec4(turned[1] * scale.y, 0), glm::vec4(turned[2] * scale.z, 0),
            glm::vec4(position, 1)};
}

Rig::Rig(std::vector<Bone> bones) : _bones(std::move(bones)) {
    // The first of several bones with one name keeps it, and find() returns its index in _bones.
    for (std::size_t i = 0; i < _bones.size(); ++i) _by_name.try_emplace(_bones[i].name, static_cast<int>(i));
}

int Rig::find(std::string_view name) const {
    const auto found = _by_name.find(name);
    return found == _by_name.end() ? -1 : found->second;
}
