// Elements as they lie about, and the scroll of a spell: no two lie alike.
#pragma once

#include "../thing_shapes.h"
#include "scene/visual.h"

class ItemModel final : public MeshNode {
public:
    // Nothing when nobody has drawn such an item.
    static const ThingShapes::Shape* shape_of(std::string_view name);

    ItemModel(const ThingShapes::Shape& shape, const Colour& colour);

private:
    void on_build() override;
};
