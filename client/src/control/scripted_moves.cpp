#include "client/control/scripted_moves.h"

#include <string_view>

#include "client/area/local_body.h"
#include "client/client_main.h"
#include "client/opening/opening.h"
#include "client/things/carrying.h"

void ScriptedMoves::frame(double seconds) {
    const ClientSettings& settings = _client.settings;
    if (_next >= settings.script.size() || !_client.body->is_here() || _client.opening->opening_running()) return;
    _waited += seconds * 1000;
    if (_waited < settings.script_interval_ms) return;
    _waited = 0;

    constexpr std::string_view FAKE = "fake:";
    std::string_view word = settings.script[_next++];
    if (word == "put_down") return void(_client.carrying->request_put_down());
    const bool pretends = word.starts_with(FAKE);
    if (pretends) word.remove_prefix(FAKE.size());
    const Way way = way_named(word);
    if (way == Way::NONE) return _client.error("no such move in the script: %s", word);
    if (pretends)
        _client.body->pretend_step(way);
    else
        _client.body->step(way);
}
