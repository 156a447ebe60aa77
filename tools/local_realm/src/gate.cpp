#include "local_realm/gate.h"

// An area's whole state comes in one message.
Gate::Gate() : _server({.outbound_bytes = 16 << 20, .inbound_bytes = 16 << 20}) {}

void Gate::answer_http(std::function<HttpAnswer(const HttpQuestion&)> answer) {
    _server.answer_http([this, answer = std::move(answer)](const HttpQuestion& question) {
        _was_asked = true;
        return answer(question);
    });
}

bool Gate::poll() {
    _server.poll();
    bool any = std::exchange(_was_asked, false);
    while (const auto event = _server.next()) {
        any = true;
        // The player's browser may have any site open.
        if (event->what == SocketServer::Event::CONNECTED && !SocketServer::is_from_here(event->text))
            _server.close(event->peer);
        if (event->what == SocketServer::Event::MESSAGE) heard(event->peer, event->text);
        if (event->what == SocketServer::Event::DISCONNECTED) gone(event->peer);
    }
    return any;
}

void Gate::let_out() {
    for (auto& [peer, frame] : std::exchange(_leaving, {})) _server.send(peer, std::move(frame));
}
