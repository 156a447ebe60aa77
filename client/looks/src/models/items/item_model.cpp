/*
 * Looks up an item's recipe by its path in six families, makes a mesh from it in the wanted
 * colour, and jitters how it lies when the node is built.
 */
#include "item_model.h"

#include "../thing_model.h"
#include "client/models/item_jitter.h"
#include "item_shapes.h"

const ThingShapes::Shape* ItemModel::shape_of(std::string_view name) {
    constexpr std::string_view FOLDER = "items/";
    if (!name.starts_with(FOLDER)) return nullptr;
    name.remove_prefix(FOLDER.size());
    for (const auto& group : {ItemShapes::gems(), ItemShapes::rocks(), ItemShapes::flowers(), ItemShapes::fruits(),
                              ItemShapes::waters(), ItemShapes::finds()})
        for (const ThingShapes::Shape& shape : group)
            if (shape.name == name) return &shape;
    return nullptr;
}

ItemModel::ItemModel(const ThingShapes::Shape& shape, const Colour& colour)
    : MeshNode(ThingModel::mesh_of(shape, 0, colour)) {
    set_name(std::string(shape.name));
}

void ItemModel::on_build() {
    // One generator for all items: a new one each time would start over from the same seed.
    static Random chance(1);
    ItemJitter::lay(*this, chance);
}
