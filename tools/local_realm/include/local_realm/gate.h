// The realm's one port, to which players, areas and browsers come.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "core/signal.h"
#include "net/socket_server.h"

class Gate {
public:
    Gate();

    Net::Error listen(int port) { return _server.listen(port); }
    int port() const { return _server.port(); }
    void answer_http(std::function<HttpAnswer(const HttpQuestion&)> answer);

    Signal<PeerId, const std::string&> heard;
    Signal<PeerId> gone;

    bool poll();  // whether anybody said anything
    // Waits until `let_out`: nobody is told what is not kept yet.
    void send(PeerId peer, std::string frame) { _leaving.emplace_back(peer, std::move(frame)); }
    void let_out();
    void send_ahead(PeerId peer, std::string frame) { _server.send(peer, std::move(frame)); }  // of all that waits
    void hang_up(PeerId peer) { _server.close(peer); }
    bool is_waiting() const { return !_leaving.empty(); }

private:
    SocketServer _server;
    bool _was_asked = false;  // for a page
    std::vector<std::pair<PeerId, std::string>> _leaving;
};
