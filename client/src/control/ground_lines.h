// Flat lines that lie on the ground, for marks.
#pragma once

#include <array>
#include <memory>

#include "scene/material.h"
#include "scene/mesh_builder.h"

namespace GroundLines {

// Its ends are cut off square.
inline void add(MeshBuilder& mesh, const glm::vec3& from, const glm::vec3& to, float half_width) {
    const glm::vec3 along = glm::normalize(to - from), side = glm::vec3(-along.z, 0, along.x) * half_width;
    mesh.add_triangle(from - side, from + side, to + side);
    mesh.add_triangle(from - side, to + side, to - side);
}

// No two of its sides cover the same place, which would show through.
inline void add_square(MeshBuilder& mesh, float half, float half_width) {
    const std::array<glm::vec3, 4> corners = {{{-half, 0, -half}, {half, 0, -half}, {half, 0, half}, {-half, 0, half}}};
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const glm::vec3 &from = corners[i], &to = corners[(i + 1) % corners.size()];
        const glm::vec3 back = glm::normalize(from - to) * half_width;
        add(mesh, from + back, to + back, half_width);
    }
}

inline void add_cross(MeshBuilder& mesh, const glm::vec3& middle, float half, float half_width) {
    add(mesh, middle + glm::vec3(-half, 0, -half), middle + glm::vec3(half, 0, half), half_width);
    add(mesh, middle + glm::vec3(-half, 0, half), middle + glm::vec3(half, 0, -half), half_width);
}

inline std::shared_ptr<PlainMaterial> paint(const Colour& colour) {
    auto material = PlainMaterial::unlit(colour, Blending::ALPHA);
    material->faces = Faces::BOTH;
    return material;
}

}  // namespace GroundLines
