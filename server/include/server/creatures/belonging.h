// Whose a creature is. What players make at home lives there; elsewhere it is their pet, and their others drift.
#pragma once

#include "server/names.h"

class AreaServer;
struct ComplexItem;

namespace Belonging {

void give(AreaServer& area, ComplexItem& creature, const AccountId& maker);
void follow(AreaServer& area, ComplexItem& creature);  // its owner, who is followed by one creature at a time

}  // namespace Belonging
