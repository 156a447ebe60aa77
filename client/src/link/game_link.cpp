#include "client/link/game_link.h"

#include <algorithm>
#include <utility>

#include "client/client_main.h"
#include "core/arguments.h"
#include "core/clock.h"
#include "core/json.h"
#include "rules/things/kinds.h"

GameLink::GameLink(ClientMain& client, OpenLine open_line)
    : _client(client), _open_line(std::move(open_line)), _ids(client.settings.label) {
    messages.on("pong", [this](const Value&) {
        if (_ping_sent_ms) _rtt_ms = Clock::now_ms() - std::exchange(_ping_sent_ms, 0);
    });
    messages.on("intent_ack", [this](const Value& payload) { _take_answer(payload); });
    messages.on("intent_rejected", [this](const Value& payload) { _take_answer(payload); });
}

// --- The socket ---

void GameLink::open(const std::string& url, std::string join_grant) {
    if (_connected) close();
    _line = _open_line(url);
    _join_grant = std::move(join_grant);
    channel.on_connecting(Clock::now_ms());
}

void GameLink::close() {
    if (!_line) return;
    _line->close();
    _connected = false;
    channel.on_leaving();
}

void GameLink::drop() {
    _line.reset();
    _connected = false;
}

void GameLink::_lose(Loss loss) {
    drop();
    lost(loss);
}

void GameLink::_begin(std::int64_t now_ms) {
    _connected = true;
    _drop_logged = false;
    _last_frame_ms = now_ms;
    _client.me.id.clear();
    _client.drop_predictions();
    channel.on_open(now_ms);
    say_hello(std::exchange(_join_grant, {}));
}

void GameLink::poll() {
    if (!_line) return;
    _line->poll();
    const std::int64_t now_ms = Clock::now_ms();
    if (channel.state() == GameChannel::LEAVING) {
        if (state() != SocketClient::CLOSED) return;
        drop();
        return channel.on_closed(now_ms, true);
    }
    if (state() == SocketClient::OPEN && !_connected) _begin(now_ms);

    // What came before a hang-up often tells its reason.
    while (_connected) {
        const std::optional<std::string> frame = _line->next();
        if (!frame) break;
        _last_frame_ms = now_ms;
        channel.on_frame(now_ms);
        _hear(*frame);
    }
    if (!_connected) return;
    if (state() == SocketClient::OPEN) return _tend(now_ms);
    if (state() != SocketClient::CLOSED) return;
    channel.on_closed(now_ms, false);
    _lose(Loss::HUNG_UP);
}

void GameLink::_tend(std::int64_t now_ms) {
    switch (channel.tick(now_ms)) {
        case GameChannel::Action::NONE:
            return;
        case GameChannel::Action::PING:
            _ping_sent_ms = now_ms;
            send("ping");
            return;
        case GameChannel::Action::DECLARE_DEAD:
            _client.log("game channel %s for %d ms while open — treating it as dead",
                        channel.last_reason() == "silence" ? "silent" : "unanswered", last_frame_age_ms());
            return _lose(Loss::SILENT);
        case GameChannel::Action::GIVE_UP:
            return out_of_time();
    }
}

std::int64_t GameLink::last_frame_age_ms() const { return _connected ? Clock::now_ms() - _last_frame_ms : -1; }

void GameLink::note_resumed() {
    _last_frame_ms = Clock::now_ms();
    channel.on_resumed(_last_frame_ms);
}

// --- What is said ---

Value GameLink::hello_payload(Value extra) {
    extra.set("placed", true);  // placed things come as a list of their own
    if (!Kinds::hello_fingerprint().empty()) extra.set("kinds", Kinds::hello_fingerprint());
    return extra;
}

void GameLink::say_hello(const std::string& join_grant) {
    send("hello", hello_payload(join_grant.empty() ? Value::object() : Value::object({{"joinGrant", join_grant}})));
}

bool GameLink::send(std::string_view type, const Value& payload) {
    constexpr std::string_view DEAD_MAY_SAY[] = {"hello", "ping", "chest_close", "dialogue_leave"};
    if (_client.me.is_dead &&
        std::find(std::begin(DEAD_MAY_SAY), std::end(DEAD_MAY_SAY), type) == std::end(DEAD_MAY_SAY))
        return false;
    if (!_connected || state() != SocketClient::OPEN) {
        if (!std::exchange(_drop_logged, true))
            _client.log("CLIENT_EVENT type=send_dropped msg=%s reason=%s", type,
                        _line ? Text::format("state_%d", state()) : "no_socket");
        return false;
    }
    const std::int64_t now_ms = Clock::now_ms();
    const Net::Error error = _line->send(Protocol::encode(type, _ids.next(now_ms), payload));
    if (error == Net::Error::NONE) return true;
    _client.log("CLIENT_EVENT type=send_failed msg=%s err=%d — treating the channel as dead", type, error);
    channel.on_send_failed(now_ms);
    _lose(Loss::SEND_REFUSED);
    return false;
}

// --- What is heard ---

void GameLink::_hear(const std::string& frame) {
    const Protocol::Message message = Protocol::decode(frame);
#ifdef QUILLHAVEN_DEV
    static const bool IS_TRACED = !environment("TEV_DEBUG_WS").empty();
    if (IS_TRACED)
        Log::line("DEBUG_WS drained pkt len=%d type=%s payload=%s state=%d", frame.size(), message.type,
                  Json::write(Diagnostics::without_secrets(message.payload)), state());
#endif
    if (!message.ok) {
        if (message.error.code != "UNSUPPORTED_VERSION") return;
        _client.log("the realm speaks a newer protocol than this build");
        return _lose(Loss::NEWER_PROTOCOL);
    }
    if (message.type == "hello_ack" && !_take_welcome(message.payload)) return;
    messages.tell(message.type, message.payload);
}

bool GameLink::_take_welcome(const Value& hello_ack) {
    const std::string* id = Protocol::str_of(hello_ack, "entityId");
    if (!id || id->empty() || !hello_ack["x"].whole() || !hello_ack["y"].whole()) {
        _client.error("hello_ack names no body");
        return false;
    }
    _client.me.id = *id;
    _client.me.cell = {int_of<int>(hello_ack, "x"), int_of<int>(hello_ack, "y"), int_of<int>(hello_ack, "layer")};
    _client.me.slot = int_of<int>(hello_ack, "slot");
    _client.drop_predictions();
    channel.on_hello_ack(Clock::now_ms());
    return true;
}

// Of a refused move, the cell is not told: the body stays where it was.
void GameLink::_take_answer(const Value& answer) {
    OwnBody& me = _client.me;
    if (text_of(answer, "entityId") != me.id) return;
    channel.on_intent_answered(int_of(answer, "seq"), Clock::now_ms());
    const Cell cell{int_of<int>(answer, "x", me.cell.x), int_of<int>(answer, "y", me.cell.y),
                    int_of<int>(answer, "layer", me.cell.layer)};
    me.slot = int_of<int>(answer, "slot", me.slot);
    if (std::exchange(me.cell, cell) != cell) stepped(cell);
}
