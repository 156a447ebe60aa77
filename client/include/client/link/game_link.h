// The link to an area: the socket, its health, and who hears which message. One socket at a time.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "client/line.h"
#include "client/link/game_channel.h"
#include "rules/wire/heard_messages.h"
#include "rules/wire/protocol.h"
#include "rules/world/cell.h"

class ClientMain;

class GameLink {
public:
    // How a socket can be lost, when the player was heard on it.
    enum class Loss { HUNG_UP, SILENT, SEND_REFUSED, NEWER_PROTOCOL };

    GameLink(ClientMain& client, OpenLine open_line);

    GameChannel channel;
    HeardMessages messages;
    Signal<Loss> lost;
    Signal<> out_of_time;         // trouble has lasted too long, though the line is open; told until it ends
    Signal<const Cell&> stepped;  // the area has confirmed a step, and where it led

    // Whether it went out. Nothing is kept for later, and a dead body says little.
    bool send(std::string_view type, const Value& payload = Value::object());

    // Calls an area, and says hello as soon as it answers.
    void open(const std::string& url, std::string join_grant);
    void say_hello(const std::string& join_grant = {});  // again without a grant: the area still knows who it is
    void close();                                        // the player leaves
    void drop();                                         // it has come to nothing, and another one follows
    void poll();

    SocketClient::State state() const { return _line ? _line->state() : SocketClient::CLOSED; }
    Net::Error error() const { return _line ? _line->error() : Net::Error::NOT_OPEN; }
    bool is_connected() const { return _connected; }  // and has been said hello on

    std::int64_t last_frame_age_ms() const;  // -1 while nobody is connected
    std::int64_t rtt_ms() const { return _rtt_ms; }
    void note_resumed();  // the app was away: its silence was no one's fault

    static Value hello_payload(Value extra = Value::object());

private:
    void _begin(std::int64_t now_ms);
    void _hear(const std::string& frame);
    bool _take_welcome(const Value& hello_ack);
    void _take_answer(const Value& answer);
    void _tend(std::int64_t now_ms);
    void _lose(Loss loss);

    ClientMain& _client;
    OpenLine _open_line;
    std::unique_ptr<RealmLine> _line;
    Protocol::MessageIds _ids;
    std::string _join_grant;
    bool _connected = false;
    bool _drop_logged = false;  // the first message that was lost for want of a socket
    std::int64_t _last_frame_ms = 0;
    std::int64_t _ping_sent_ms = 0;  // 0: none is out
    std::int64_t _rtt_ms = -1;
};
