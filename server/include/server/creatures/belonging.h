// Whose a creature is. What players make at home lives there; elsewhere it is their pet, and their others drift.
#pragma once

#include "server/names.h"

class AreaServer;
struct ComplexItem;

namespace Belonging {

void give(AreaServer& area, ComplexItem& creature, const AccountId& maker);
void follow(AreaServer& area, ComplexItem& creature);  // its owner, who is followed by one creature at a time
// Nothing ends those that follow nobody any more, and players make more and more: beyond a number the oldest go, of
// whoever has the most there.
void make_room(AreaServer& area);

}  // namespace Belonging
