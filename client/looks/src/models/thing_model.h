// Things that are drawn from simple pieces.
#pragma once

#include <string_view>

#include "client/models/model_parts.h"
#include "scene/visual.h"
#include "thing_shapes.h"

class ThingModel final : public Node3D, public ModelParts::Varies, public ModelParts::Shines {
public:
    // Nothing when nobody has drawn such a thing.
    static const ThingShapes::Shape* shape_of(std::string_view name);
    // Things of one shape and colour share their mesh.
    static const std::shared_ptr<Mesh>& mesh_of(const ThingShapes::Shape& shape, int variant, const Colour& colour);
    // On any thread; what is kept needn't be drawn when such a thing comes.
    static std::shared_ptr<Mesh> draw(const ThingShapes::Shape& shape, int variant, const Colour& colour);
    static void keep(const ThingShapes::Shape& shape, int variant, const Colour& colour, std::shared_ptr<Mesh> drawn);

    ThingModel(const ThingShapes::Shape& shape, const Colour& colour);

    void vary(std::string_view like) override;
    float light_reach() const override { return _shape.shines; }

private:
    void _show(int variant);

    const ThingShapes::Shape& _shape;
    const Colour _colour;
    MeshNode& _mesh;
};
