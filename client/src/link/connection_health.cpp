#include "client/link/connection_health.h"

#include "client/client_main.h"
#include "client/link/arrival_words.h"
#include "client/session/account_session.h"
#include "core/clock.h"
#include "scene/platform.h"

ConnectionHealth::ConnectionHealth(ClientMain& client) : _client(client) {
    client.game.channel.changed.connect([this](GameChannel::State from, GameChannel::State to,
                                               const std::string& reason) { _handle_change(from, to, reason); });
    Platform::current().resumed.connect(_life, [this] { _handle_return(); });
    Platform::current().focused.connect(_life, [this](bool in_front) {
        if (in_front) _handle_return();
    });
}

ConnectionStatus ConnectionHealth::connection_status() const {
    const GameChannel& channel = _client.game.channel;
    const std::int64_t now_ms = Clock::now_ms();
    return {
        .state = GameChannel::name_of(channel.state()),
        .stall_seconds = channel.stall_seconds(now_ms),
        .last_frame_age_ms = _client.game.last_frame_age_ms(),
        .unacked = static_cast<std::int64_t>(channel.unacked()),
        .unacked_age_ms = channel.oldest_unacked_age(now_ms),
        .rtt_ms = _client.game.rtt_ms(),
        .director = _client.session.director.is_open() ? "ONLINE" : "OFFLINE",
        .area = _client.area.name.empty() ? _client.area.id : _client.area.name,
        .build = Diagnostics::build(),
        .platform = Diagnostics::platform(),
    };
}

bool ConnectionHealth::send_diagnostics(std::string_view trigger) {
    const bool sent = _client.session.send_client_report(Diagnostics::report_payload(
        trigger,
        Value::object({{"areaId", _client.area.id}, {"state", GameChannel::name_of(_client.game.channel.state())}})));
    _client.log("CLIENT_EVENT type=client_report trigger=%s sent=%s lines=%d", trigger, sent,
                Diagnostics::lines().size());
    return sent;
}

void ConnectionHealth::note_alive() {
    const std::int64_t asleep_ms = _client.game.channel.note_alive(Clock::now_ms());
    if (!asleep_ms) return;
    _woke_ms = Clock::now_ms();
    _client.log("CLIENT_EVENT type=woke asleep_ms=%d state=%s", asleep_ms,
                GameChannel::name_of(_client.game.channel.state()));
}

void ConnectionHealth::_handle_change(GameChannel::State from, GameChannel::State to, const std::string& reason) {
    _client.log("CLIENT_EVENT type=connection from=%s to=%s reason=%s", GameChannel::name_of(from),
                GameChannel::name_of(to), reason);
    if (to == GameChannel::STALLED) {
        _client.drop_predictions();
        _client.session.probe_director();  // when both lines are gone, the way back is asked for over a new one
    }
    _client.words->say_channel(to);
    if (to == GameChannel::DEAD) send_diagnostics("dead");
}

// The app was away: whoever fell silent meanwhile is asked first.
void ConnectionHealth::_handle_return() {
    _client.session.probe_director();
    if (_client.game.is_connected()) _client.game.note_resumed();
}
