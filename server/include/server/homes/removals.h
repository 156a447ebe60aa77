// Owners clear their land of what was made there, wherever they stand.
#pragma once

#include "server/names.h"

class AreaServer;
struct Peer;

class Removals {
public:
    explicit Removals(AreaServer& area);

private:
    void _handle_remove(Peer& peer, const EntityId& thing_id);

    AreaServer& _area;
};
