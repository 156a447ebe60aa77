// A small bed, on which the ingredient that it gives stands for all to see.
#pragma once

#include "client/models/model_parts.h"
#include "scene/node_3d.h"

class IngredientPatch final : public Node3D, public ModelParts::Sheds {
public:
    IngredientPatch();

    void set_sheds(int kw) override;
};
