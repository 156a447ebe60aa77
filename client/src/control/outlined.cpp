#include "client/control/outlined.h"

void Outlined::put_on(EntityNode* node) {
    if (_wearer == node) return;
    if (_wearer) _wearer->set_outlined(false);
    _wearer = node;
    if (node) node->set_outlined(true);
}
