// A tower that a spell made: its body shows the material, its head glows. A blocking one has no head.
#pragma once

#include "client/models/model_parts.h"
#include "client/models/tower_looks.h"
#include "scene/visual.h"

class TowerModel final : public Node3D, public ModelParts::Tall, public ModelParts::Lasts {
public:
    explicit TowerModel(const TowerLook& look);

    float height() const override;
    double seconds_left() const override;

private:
    double _left_ms;  // when it was made; below 0: for ever
    std::int64_t _made_ms;
};
