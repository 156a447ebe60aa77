#include "client/control/scripted_moves.h"

#include <string_view>

#include "client/area/local_body.h"
#include "client/client_main.h"
#include "rules/world/movement.h"

void ScriptedMoves::frame(double seconds) {
    const ClientSettings& settings = _client.settings;
    if (_next >= settings.script.size() || !_client.body->is_here()) return;
    _waited += seconds * 1000;
    if (_waited < settings.script_interval_ms) return;
    _waited = 0;

    constexpr std::string_view FAKE = "fake:";
    std::string_view way = settings.script[_next++];
    const bool pretends = way.starts_with(FAKE);
    if (pretends) way.remove_prefix(FAKE.size());
    const std::string_view direction = Movement::direction_of(Movement::direction_delta(way));
    if (direction.empty()) return _client.error("no such move in the script: %s", way);
    if (pretends)
        _client.body->pretend_step(direction);
    else
        _client.body->step(direction);
}
