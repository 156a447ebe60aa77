// What the screens hear of the area.
#pragma once

#include <string>

#include "core/signal.h"
#include "core/value.h"
#include "rules/world/cell.h"

struct JoinRefusal;

struct AreaEvents {
    // The connection, in a word for the log and in words for the player; without words, none are shown any more.
    Signal<const std::string&, const std::string&> connection_changed;
    Signal<const JoinRefusal&> join_refused;  // right before `area_lost`
    // The last event of this client, once: whoever holds it may let go of it there and then.
    Signal<const std::string&> area_lost;

    // The area, and the player in it.
    Signal<> arrived;
    Signal<const std::string&> area_changed;  // its name
    Signal<> cast_kinds_changed;
    Signal<const Value&> unlocks_loaded;
    Signal<bool> tag_here_changed;
    Signal<const Value&> mini_game_changed;                               // an empty object where there is none
    Signal<const std::string&> mini_game_over;                            // it was lost
    Signal<const std::string&, bool> mini_game_notice;                    // the words, and whether they are long
    Signal<int, int> local_health_changed;                                // of how much
    Signal<bool> local_revived;                                           // whether the body gets up
    Signal<const std::string&> wing_notice;                               // why the player doesn't fly, or jump
    Signal<bool, const std::string&, const std::string&> carry_resolved;  // ok, what was tried, message

    // Doors.
    Signal<const std::string&> portal_blocked;
    Signal<const std::string&, const Cell&> tag_portal_confirm;  // where it leads, and the door's cell

    // What the player has.
    Signal<int, int, bool> inventory_item_updated;  // kw, quantity, whether it is the first ever
    Signal<const std::string&> brewed_spell_added;
    Signal<const std::string&, int> spell_slotted;  // -1: the bar has no room, -2: the realm didn't say
    Signal<const std::string&, bool> spell_learned;
    Signal<const std::string&, const Value&, const Value&> spell_fills_updated;  // spell, fills, recipe
    Signal<const std::string&> unlock_granted;
    Signal<const std::string&, const std::string&, bool> quest_changed;  // quest, state, whether it is new
    Signal<const Value&> main_quest_changed;

    // Houses and chests.
    Signal<const std::string&, const std::string&> house_knock_request;  // knock, who it is
    Signal<const std::string&> house_knock_gone;
    Signal<const std::string&> house_notice;
    Signal<const Value&> chest_moved;
    Signal<const std::string&> chest_closed;

    // Spells and brews. `ok`, spell, reason, message:
    Signal<bool, const std::string&, const std::string&, const std::string&> cast_resolved;
    Signal<const Value&> battle_spell_cast;
    Signal<const Value&> battle_spell_landed;
    Signal<int, const std::string&, const std::string&> cauldron_drop_refused;  // kw, reason, message
    Signal<const std::string&, const std::string&> cauldron_keep_refused;       // reason, message
};
