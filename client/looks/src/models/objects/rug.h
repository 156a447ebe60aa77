// A rug that unrolls where it is laid down, and rolls itself up before it goes.
#pragma once

#include <string>

#include "client/models/model_parts.h"
#include "scene/visual.h"

class Rug final : public Node3D, public ModelParts::Rolls {
public:
    static bool has(std::string_view model);  // "objects/rugs/…", by its pattern
    Rug(std::string_view model, const Colour& colour);

    void unroll() override { unroll(0.6); }
    void roll_up() override { roll_up(0.45); }
    void unroll(double seconds);
    void roll_up(double seconds);

    static std::unique_ptr<Node3D> carried(const Colour& colour);  // rolled up, across somebody's arms

private:
    void _begin(float laid);
    void _lay(float share);
    void _lie_flat();

    MeshNode& _sheet;
    MeshNode& _roll;
    std::shared_ptr<PlainMaterial> _at_rest;  // with all rugs of the pattern
    std::shared_ptr<PlainMaterial> _moving;   // its own
    float _laid = 1;                          // the share of its length that lies flat
};
