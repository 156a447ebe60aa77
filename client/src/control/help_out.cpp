#include "client/control/help_out.h"

#include "client/client_main.h"

HelpOut::HelpOut(ClientMain& client) : _client(client) {
    client.game.messages.on("no_way_out", [this](const Value&) {
        _client.log("CLIENT_EVENT type=no_way_out x=%d y=%d", _client.me.cell.x, _client.me.cell.y);
        offered();
    });
}

void HelpOut::pushed_in_vain(double seconds) {
    _pushed_sec += seconds;
    if (_pushed_sec < PATIENCE_SEC) return;
    _pushed_sec = 0;
    _client.game.send("way_out_ask");
}

void HelpOut::accept() { _client.game.send("help_out"); }
