// A dovecote on a post. Pigeons land on its ledge, on the side from which they come.
#pragma once

#include "client/models/model_parts.h"
#include "scene/node_3d.h"

class Roost final : public Node3D, public ModelParts::Tall, public ModelParts::Perches {
public:
    static constexpr const char* GROUP = "pigeon_roosts";

    Roost();

    float height() const override;
    glm::vec3 perch_for(const glm::vec3& from, std::int64_t salt) const override;
    float outward_yaw(const glm::vec3& perch) const override;

protected:
    void on_enter() override;
};
