// What the player has chosen by a tap: one body or thing at a time wears the outline.
#pragma once

#include "client/bodies/entity_node.h"
#include "scene/handle.h"

class Outlined {
public:
    void put_on(EntityNode* node);  // nothing: nobody wears it any more
    void take_off() { put_on(nullptr); }
    EntityId entity() const { return _wearer ? _wearer->entity_id : EntityId(); }  // "" for none

private:
    Handle<EntityNode> _wearer;
};
