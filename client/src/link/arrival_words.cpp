#include "client/link/arrival_words.h"

#include <algorithm>

#include "client/client_feature.h"
#include "client/client_main.h"
#include "client/link/way_in.h"
#include "client/opening/opening_rules.h"
#include "core/clock.h"

ArrivalWords::ArrivalWords(ClientMain& client) : _client(client) {
    client.game.messages.on("area_closing", [this](const Value& payload) { _handle_area_closing(payload); });
}

std::string ArrivalWords::notice_for(bool updating, const std::string& updating_message, bool ever_live_here,
                                     bool crossing) {
    if (updating) return updating_message;
    return ever_live_here && !crossing ? "Reconnecting…" : "Opening the way…";
}

std::string ArrivalWords::notice_word(bool updating, bool ever_live_here, bool crossing) {
    if (updating) return "updating";
    return ever_live_here && !crossing ? "reconnecting" : "opening";
}

void ArrivalWords::_say(const std::string& state, const std::string& notice) {
    if (_is_over) return;
    _notice = notice;
    _client.events.connection_changed(state, notice);
}

void ArrivalWords::note_opening() {
    _opening_since_ms = Clock::now_ms();
    _opening_said = false;
}

void ArrivalWords::clear_opening() { _opening_since_ms = -1; }

void ArrivalWords::say_opening() {
    if (_opening_since_ms < 0 || _opening_said) return;
    const bool hidden = std::any_of(_client.features.begin(), _client.features.end(),
                                    [](const ClientFeature* feature) { return feature->hides_world(); });
    if (Clock::now_ms() - _opening_since_ms < OpeningRules::word_after_ms(hidden, OPENING_NOTICE_MS)) return;
    _opening_said = true;
    const bool updating = updating_left_ms() > 0;
    _client.log("CLIENT_EVENT type=notice word=%s area=%s", notice_word(updating, false), _client.area.id);
    _say("OPENING", notice_for(updating, _updating_message, false));
}

void ArrivalWords::_handle_area_closing(const Value& payload) {
    constexpr int EXPECTED_SEC = 15;
    const std::string &reason = text_of(payload, "reason"), &why = text_of(payload, "why");
    if (reason == "shutdown" && why != "closed") note_server_updating(text_of(payload, "message"), EXPECTED_SEC);
    _client.log("CLIENT_EVENT type=area_closing reason=%s why=%s", reason, why);
}

void ArrivalWords::note_server_updating(const std::string& message, int expected_sec) {
    _updating_until_ms = Clock::now_ms() + std::max(UPDATING_PATIENCE_MS, std::int64_t{expected_sec} * 2000);
    if (!message.empty()) _updating_message = message;
    _say("UPDATING", _updating_message);
    _client.log("CLIENT_EVENT type=server_updating expected_sec=%d", expected_sec);
}

std::int64_t ArrivalWords::updating_left_ms() const { return _updating_until_ms - Clock::now_ms(); }

std::string ArrivalWords::_reconnect_notice() const {
    const bool updating = updating_left_ms() > 0;
    const bool live_here = !_client.area.id.empty() && _client.area.id == _live_area_id;
    const bool crossing = _opening_since_ms >= 0 || _client.way_in->awaits_portal_result();
    _client.log("CLIENT_EVENT type=notice word=%s area=%s crossing=%s", notice_word(updating, live_here, crossing),
                _client.area.id, crossing);
    return notice_for(updating, _updating_message, live_here, crossing);
}

void ArrivalWords::say_channel(GameChannel::State state) {
    const std::string name = GameChannel::name_of(state);
    switch (state) {
        case GameChannel::LIVE:
            _live_area_id = _client.area.id;
            // The area speaks again, but the door still says nothing.
            if (_client.way_in->awaits_portal_result()) return _say(name, _notice);
            clear_opening();
            return _say(name, "");
        case GameChannel::CONNECTING:
        case GameChannel::HELLO_SENT:
            if (_client.game.channel.has_trouble()) _say(name, _reconnect_notice());
            return;
        case GameChannel::STALLED:
        case GameChannel::DEAD:
            return _say(name, _reconnect_notice());
        case GameChannel::IDLE:
        case GameChannel::LEAVING:
            return _say(name, "");
    }
}

void ArrivalWords::say_lost(const std::string& message) {
    clear_opening();
    _say("LOST", message);
    _is_over = true;
}

void ArrivalWords::clear() {
    clear_opening();
    _say(GameChannel::name_of(_client.game.channel.state()), "");
}
