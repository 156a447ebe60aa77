#include "server/realm/control_link.h"

#include <utility>

#include "core/log.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"
#include "server/feature.h"
#include "server/realm/closing.h"
#include "server/realm/snapshots.h"

ControlLink::ControlLink(AreaServer& area) : _area(area) {}

void ControlLink::open() {
    _open = _registered = false;
    _line = _area.lines.to_director(_area.settings.control_url);
    if (_line->error() != Net::Error::NONE)
        Log::warning("[world %s] control connect_to_url failed: %d", _area.settings.area_id, _line->error());
}

void ControlLink::poll(std::int64_t elapsed_us) {
    if (!_line) return;
    _line->poll();
    const SocketClient::State state = _line->state();
    if (state == SocketClient::CONNECTING) return;
    if (state == SocketClient::OPEN && !_open) {
        _open = true;
        _retries = 0;
        _area.outbox.to_director("area_register");
    }
    // What came before a hang-up still counts.
    while (_open && _line && !_area.is_finished()) {
        const std::optional<std::string> frame = _line->next();
        if (!frame) break;
        _hear(*frame);
    }
    if (state != SocketClient::OPEN && !_area.is_finished()) _try_again(elapsed_us);
}

void ControlLink::_try_again(std::int64_t elapsed_us) {
    if (_open) Log::line("[world %s] control channel disconnected", _area.settings.area_id);
    _open = _registered = false;
    if (!_retry.beats(elapsed_us)) return;
    if (++_retries <= MAX_RETRIES) return open();
    Log::error("[world %s] control channel unreachable after %d retries — exiting", _area.settings.area_id,
               MAX_RETRIES);
    _line.reset();
    _area.closing->announce("director_lost");
    _area.closing->end_after_grace(1, "director_lost");
}

void ControlLink::_hear(const std::string& frame) {
    const Protocol::Message message = Protocol::decode(frame);
    if (!message.ok)
        return Log::warning("[world %s] control channel sent an undecodable message: %s", _area.settings.area_id,
                            message.error.message);
    if (message.type == "area_registered") return _welcome(message.payload);
    if (message.type == "error") return _hear_error(message.payload);
    if (!_registered) return;
    _area.from_director.tell(message.type, message.payload);
    if (_area.is_sealed()) _area.snapshots->keep_final_true();
}

void ControlLink::_welcome(const Value& payload) {
    const std::string* token = Protocol::str_of(payload, "spawnToken");
    if (token && *token != _area.settings.spawn_token) {
        Log::error("[world %s] area_registered carried a different spawn token — refusing this director",
                   _area.settings.area_id);
        return _area.finish(1, "token");
    }
    _registered = true;
    _retries = 0;
    Log::line("[world %s] registered with director", _area.settings.area_id);
    for (Feature* feature : _area.features) feature->registered_again();
    for (const auto& requests : _requests)
        for (const auto& [key, request] : requests) _send(request);
}

void ControlLink::_hear_error(const Value& payload) {
    const std::string& code = text_of(payload, "code");
    Log::warning("[world %s] control channel error: %s %s", _area.settings.area_id, code, text_of(payload, "message"));
    if (_registered || (code != "INVALID_REGISTRATION" && code != "UNKNOWN_WORLD" && code != "BAD_SPAWN_TOKEN")) return;
    Log::error("[world %s] registration rejected — exiting", _area.settings.area_id);
    _area.closing->announce("director_lost");
    _area.closing->end_after_grace(1, "rejected");
}

bool ControlLink::send(std::string frame) {
    return _open && _line && _line->send(std::move(frame)) == Net::Error::NONE;
}

void ControlLink::_send(const Request& request) {
    send(Protocol::encode(request.type, _area.outbox.next_id(), request.payload));
}

void ControlLink::ask(Asked what, const std::string& key, std::string_view type, Value payload) {
    const Request& request = _of(what).set(key, {std::string(type), _area.outbox.signed_by_area(std::move(payload))});
    if (_registered) _send(request);
}

void ControlLink::ask_again(Asked what, const std::string& key) {
    if (const Request* request = _of(what).find(key); request && _registered) _send(*request);
}

void ControlLink::answered(Asked what, const std::string& key) { _of(what).erase(key); }

const Value* ControlLink::asked(Asked what, const std::string& key) const {
    const Request* request = _requests[static_cast<std::size_t>(what)].find(key);
    return request ? &request->payload : nullptr;
}

std::unique_ptr<DirectorLine> ControlLink::detach() {
    _open = _registered = false;
    return std::move(_line);
}
