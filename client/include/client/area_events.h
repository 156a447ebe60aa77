// What the screens hear of the way into areas. All else that happens there is told by the feature that it belongs to.
#pragma once

#include <string>

#include "core/signal.h"
#include "rules/world/cell.h"

struct JoinRefusal;

struct AreaEvents {
    // The connection, in a word for the log and in words for the player; without words, none are shown any more.
    Signal<const std::string&, const std::string&> connection_changed;
    Signal<const JoinRefusal&> join_refused;  // right before `area_lost`
    // The last event of this client, once: whoever holds it may let go of it there and then.
    Signal<const std::string&> area_lost;

    Signal<> arrived;
    Signal<const std::string&> area_changed;  // its name
    Signal<const std::string&> portal_blocked;
    Signal<> sent_home;                                          // where the player was, nobody can stand now
    Signal<const std::string&, const Cell&> tag_portal_confirm;  // where it leads, and the door's cell
};
