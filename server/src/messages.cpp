/*
 * Registers one handler per player message type; a second for the same type ends the process.
 */
#include "server/messages.h"

#include <cstdlib>

#include "core/log.h"

void PlayerMessages::on(std::string_view type, Traits traits, Handler handler) {
    if (_entries.try_emplace(std::string(type), Entry{std::move(handler), traits}).second) return;
    Log::error("two features answer the player's %s", type);
    std::exit(1);
}
