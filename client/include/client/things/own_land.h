// The player's own land: what was made there can go again, and the doors that lead to it.
#pragma once

#include "core/signal.h"
#include "core/value.h"
#include "rules/wire/ids.h"
#include "rules/world/cell.h"
#include "scene/handle.h"
#include "scene/node_3d.h"

class ClientMain;
class EntityNode;

class OwnLand {
public:
    explicit OwnLand(ClientMain& client);

    bool in_own_land() const;
    Signal<bool> own_land_changed;  // with every arrival

    bool walk_onto_portal(const Cell& cell);
    Value land_portal_door_at(const Cell& cell) const;  // where the portal there leads; null: there is none

    bool request_land_remove(const EntityId& thing);  // whether it was sent
    void mark(const EntityNode& thing);               // as what would go
    void unmark();

private:
    ClientMain& _client;
    bool _was_own = false;
    Handle<Node3D> _ring;
};
