// What the player has chosen by a tap: one body or thing at a time wears the outline.
#pragma once

#include "client/bodies/entity_node.h"
#include "scene/handle.h"

class ClientMain;

class Outlined {
public:
    explicit Outlined(ClientMain& client) : _client(client) {}

    void put_on(const EntityId& id);
    void take_off();
    EntityId entity() const { return _wearer ? _wearer->entity_id : EntityId(); }  // "" for none

private:
    ClientMain& _client;
    Handle<EntityNode> _wearer;
};
