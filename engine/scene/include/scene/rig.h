// Bones: their names, their order, and how they lie at rest. All bodies of one model share them.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "scene/space.h"

// Where a bone lies in its parent.
struct BonePlace {
    glm::vec3 position{0};
    glm::quat turn{1, 0, 0, 0};
    glm::vec3 scale{1};
    glm::mat4 matrix() const;
};

class Rig {
public:
    struct Bone {
        std::string name;
        int parent = -1;
        BonePlace rest;
    };

    explicit Rig(std::vector<Bone> bones);  // parents first

    const std::vector<Bone>& bones() const { return _bones; }
    int find(std::string_view name) const;  // -1: there is none

private:
    std::vector<Bone> _bones;
    std::unordered_map<std::string_view, int> _by_name;
};

// How a mesh hangs on its bones: for each of them, the way from the mesh's own frame into the bone at rest.
struct Skin {
    std::vector<glm::mat4> into_bones;
};
