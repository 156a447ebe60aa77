#include "client/control/outlined.h"

#include "client/area/entities.h"
#include "client/client_main.h"

void Outlined::put_on(const EntityId& id) {
    EntityNode* const node = _client.entities->node_of(id);
    if (_wearer == node) return;
    take_off();
    _wearer = node;
    if (node) node->set_outlined(true);
}

void Outlined::take_off() {
    if (_wearer) _wearer->set_outlined(false);
    _wearer = nullptr;
}
