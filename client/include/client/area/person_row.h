// What a row says of a person, as it is drawn: the same for the player's own body and for all others.
#pragma once

#include "core/value.h"

class ClientMain;
class PersonNode;

namespace PersonRow {

void show(PersonNode& body, const Value& row, const ClientMain& client, bool may_rest = true);
void show_rest(PersonNode& body, const Value& row, const ClientMain& client);
void stand_up(PersonNode& body);  // before the area has said so
void fall(PersonNode& body);      // out of its rest, at once

}  // namespace PersonRow
