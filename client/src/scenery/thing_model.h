// Things that are drawn from simple pieces.
#pragma once

#include <string_view>

#include "client/scenery/model_parts.h"
#include "scene/visual.h"
#include "thing_shapes.h"

class ThingModel final : public Node3D, public ModelParts::Varies {
public:
    // Nothing when nobody has drawn such a thing.
    static const ThingShapes::Shape* shape_of(std::string_view name);

    ThingModel(const ThingShapes::Shape& shape, const Colour& colour);

    void vary(std::string_view like) override;

private:
    void _show(int variant);

    const ThingShapes::Shape& _shape;
    const Colour _colour;
    MeshNode& _mesh;
};
