#include "client/link/way_in.h"

#include <algorithm>
#include <utility>

#include "client/build_settings.h"
#include "client/client_feature.h"
#include "client/client_main.h"
#include "client/link/arrival_words.h"
#include "client/link/connection_health.h"
#include "client/link/join_rules.h"
#include "client/opening/opening.h"
#include "client/session/account_session.h"
#include "client/session/area_requests.h"
#include "client/things/knocking.h"
#include "client/travel/travel.h"
#include "core/clock.h"
#include "core/files.h"

namespace {

constexpr const char* REALM_STAYED_AWAY = "Connection lost — the realm didn't come back. Try again in a moment.";
constexpr const char* NO_WAY_BACK = "Connection lost — couldn't get back into the realm. Try again in a moment.";

// The places where a player can begin, each for want of the one before.
struct Beginning {
    Task<DirectorAnswer> (AreaRequests::*ask)();
    const char* request;
    const char* why;
    const char* joined;
    const char* otherwise;
};
constexpr Beginning BEGINNINGS[] = {
    {&AreaRequests::join_start_area, "join_start_area", "asking the director where this account starts",
     "joined start Area %s (%s)", "starting at home"},
    {&AreaRequests::join_home_area, "join_home_area", "starting in this account's own home", "joined home Area %s",
     "falling back to the commons"},
    {&AreaRequests::join_public_area, "join_public_area", "no area-id supplied — joining the commons",
     "joined public world %s", nullptr},
};

}  // namespace

WayIn::WayIn(ClientMain& client) : _client(client) {
    client.game.lost.connect([this](GameLink::Loss loss) { _handle_loss(loss); });
    client.game.out_of_time.connect([this] {
        if (_client.words->updating_left_ms() <= 0) _go(_give_up(REALM_STAYED_AWAY));
    });
    client.game.stepped.connect([this](const Cell& cell) { _handle_step(cell); });
    client.game.messages.on("portal_result", [this](const Value& payload) { _handle_portal_result(payload); });
    client.game.messages.on("portal_blocked", [this](const Value& payload) { _handle_portal_blocked(payload); });
    client.game.messages.on("error", [this](const Value& payload) { _handle_error(payload); });
}

void WayIn::first_join() {
    _client.words->note_opening();
    _go(_join_first());
}

void WayIn::leave() {
    _go({});
    _is_over = true;
    _abandon_passage();
    _client.game.close();
    _client.log("CLIENT_EVENT type=left_world world=%s", _client.area.id);
}

void WayIn::_go(Task<> way) {
    _at_door = false;
    if (!_is_over) _way = std::move(way);
}

// --- The ways ---

Task<> WayIn::_join_first() {
    co_await Wait::next_frame();
    _client.opening->mark("join_sent");
    const std::string wished = _client.settings.area_id;
    Task<DirectorAnswer> asked = wished.empty() ? _ask_where_to_start() : _ask_for(wished);
    const DirectorAnswer answer = co_await std::move(asked);
    _client.opening->mark("join_answered");
    if (!answer.is("area_state")) co_return _refuse(answer);
    co_await _go_in(_place_of(answer));
}

// Whoever was let in gets in, as long as there is time.
Task<> WayIn::_go_in(Place place) {
    co_await Wait::next_frame();
    if (!co_await _enter(std::move(place), OPEN_MS + HELLO_MS)) co_await _keep_trying();
}

Task<> WayIn::_rejoin() {
    co_await Wait::next_frame();
    co_await _keep_trying();
}

// The body may have gone through a door, or home after its death. It is still here only when the director says so:
// silence is no answer.
Task<> WayIn::_find_body(std::int64_t after_ms) {
    _since_ms = Clock::now_ms();
    co_await Wait::ms(after_ms);
    for (int refusals = 0;;) {
        if (const std::string wished = _client.settings.portal_dest_area_id; _at_door && !wished.empty()) {
            _client.log("CLIENT_EVENT type=portal_timeout_fallback destAreaId=%s", wished);
            _leave_area();
            _client.area.id = wished;
            co_return co_await _keep_trying();
        }
        const DirectorAnswer answer = co_await _ask_where_the_body_went();
        if (answer.is("portal_resumed")) {
            const Place place = _place_of(answer);
            _begin_passage({place.area_id, _client.me.is_dead, flag_of(answer.payload, "interior")});
            co_return co_await _go_in(place);
        }
        if (JoinRules::tells_nothing(answer)) {
            if (_ms_left() <= 0) co_return _say_goodbye(NO_WAY_BACK);
            co_await _wait_to_ask_again(answer);
            continue;
        }
        if (!_client.game.is_connected() || ++refusals > PORTAL_RESUME_MAX_ATTEMPTS) break;
        _client.log("CLIENT_EVENT type=portal_still_pending attempt=%d", refusals);
        co_await Wait::ms(PORTAL_RESULT_TIMEOUT_MS);
    }
    _client.log("CLIENT_EVENT type=portal_gave_up area=%s — re-joining via the director", _client.area.id);
    co_await _keep_trying();
}

Task<> WayIn::_lose(std::string message) {
    co_await Wait::next_frame();
    _is_over = true;
    _client.events.area_lost(message);
}

Task<> WayIn::_give_up(std::string message) {
    co_await Wait::next_frame();
    _say_goodbye(message);
}

// --- Their steps ---

Task<DirectorAnswer> WayIn::_ask_for(std::string area_id) {
    _client.log("join_area %s", area_id);
    DirectorAnswer answer = co_await _client.session.areas->join_area(area_id);
    if (answer.is("area_state"))
        answer.payload.set("areaId", area_id);
    else
        _client.error("join_area failed: %s", answer.for_log());
    co_return answer;
}

Task<DirectorAnswer> WayIn::_ask_where_to_start() {
    if (BuildSettings::DEBUG) {
        const std::string area_id = Text::trim(PlayerFiles::read("start_area.txt").content);
        if (!area_id.empty()) {
            _client.log("start_area override (the device harness): join_area %s", area_id);
            const DirectorAnswer answer = co_await _client.session.areas->join_area(area_id);
            if (answer.is("area_state")) {
                _client.log("joined the override Area %s", area_id);
                co_return answer;
            }
            _client.log("start_area override refused (%s) — asking the director instead", answer.for_log());
        }
    }
    DirectorAnswer answer;
    for (const Beginning& place : BEGINNINGS) {
        _client.log("%s (%s)", place.request, place.why);
        answer = co_await (*_client.session.areas.*place.ask)();
        if (answer.is("area_state")) {
            _client.log(place.joined, text_of(answer.payload, "areaId"), text_of(answer.payload, "name"));
            break;
        }
        if (!place.otherwise) {
            _client.error("%s failed: %s", place.request, answer.for_log());
        } else if (!JoinRules::join_falls_back(answer)) {
            _client.log("%s refused (%s) — the realm said no", place.request, answer.for_log());
            break;
        } else {
            _client.log("%s failed (%s) — %s", place.request, answer.for_log(), place.otherwise);
        }
    }
    co_return answer;
}

Task<DirectorAnswer> WayIn::_ask_where_the_body_went() {
    _client.log("CLIENT_EVENT type=portal_resume_asked world=%s entity=%s", _client.area.id, _client.me.id);
    const DirectorAnswer answer =
        (co_await Wait::task(_client.session.areas->resume_portal(_client.area.id, _client.me.id), _ms_left()))
            .value_or(DirectorAnswer::timeout());
    if (!answer.is("portal_resumed")) {
        _client.log("CLIENT_EVENT type=portal_resume_failed detail=%s", answer.for_log());
        co_return answer;
    }
    if (_client.me.is_dead) _client.me.wakes_at_home = true;
    _client.log("CLIENT_EVENT type=portal_resumed destAreaId=%s destGamePort=%d", text_of(answer.payload, "areaId"),
                int_of(answer.payload, "gamePort"));
    co_return answer;
}

Task<> WayIn::_wait_to_ask_again(DirectorAnswer last) {
    if (last.is_error("NOT_CONNECTED")) _client.session.hurry();
    co_await Wait::signal(_client.session.director_state_changed, std::min(RETRY_MS, _ms_left()));
}

WayIn::Place WayIn::_place_of(const DirectorAnswer& granted) {
    return {text_of(granted.payload, "areaId"), int_of<int>(granted.payload, "gamePort"),
            text_of(granted.payload, "joinGrant")};
}

// Calls the area and says hello. Once the area has answered, the player is there.
Task<bool> WayIn::_enter(Place place, std::int64_t within_ms) {
    GameLink& game = _client.game;
    const std::int64_t until_ms = Clock::now_ms() + within_ms;
    const std::string url = JoinRules::game_url(_client.session.director.url, place.port, BuildSettings::DEBUG);
    _client.area.id = place.area_id;
    _client.log("connecting to game channel %s", url);
    game.open(url, place.join_grant);
    if (game.state() == SocketClient::CLOSED) {
        _client.error("game connect_to_url failed: %d", game.error());
        co_return false;
    }

    const std::int64_t open_until_ms = std::min(until_ms, Clock::now_ms() + OPEN_MS);
    while (!game.is_connected() && game.state() != SocketClient::CLOSED && Clock::now_ms() <= open_until_ms)
        co_await Wait::next_frame();
    if (!game.is_connected()) {
        _client.error("game channel failed to open (state=%d)", game.state());
        game.drop();
        co_return false;
    }

    const std::int64_t heard_until_ms = std::min(until_ms, Clock::now_ms() + HELLO_MS);
    while (_client.me.id.empty() && game.is_connected() && Clock::now_ms() <= heard_until_ms)
        co_await Wait::next_frame();
    if (!_client.me.id.empty() && game.is_connected()) co_return true;  // and hasn't been hung up on at once
    _client.error("hello_ack never arrived");
    game.drop();
    co_return false;
}

std::int64_t WayIn::_ms_left() const {
    const std::int64_t now_ms = Clock::now_ms();
    const GameChannel& channel = _client.game.channel;
    const std::int64_t left_ms = channel.has_trouble()
                                     ? channel.budget_left_ms(now_ms)
                                     : PATIENCE_MS - (now_ms - std::max(_since_ms, _client.health->woke_ms()));
    return std::max({left_ms, _client.words->updating_left_ms(), std::int64_t{0}});
}

// Back into the area where the player was, for as long as that can make sense.
Task<> WayIn::_keep_trying() {
    _at_door = false;
    _abandon_passage();
    _client.forget_area();
    _since_ms = Clock::now_ms();
    bool was_moved = false;
    for (int attempt = 1;; ++attempt) {
        DirectorAnswer answer =
            (co_await Wait::task(_ask_for(_client.area.id), _ms_left())).value_or(DirectorAnswer::timeout());
        if (_client.session.director.is_outdated()) co_return co_await _lose(JoinRules::outdated_message());
        if (JoinRules::refusal_moves_rejoin(answer)) {
            _client.log(
                "CLIENT_EVENT type=rejoin_moved code=%s area=%s — asking the director where this account starts",
                answer.code(), _client.area.id);
            was_moved = true;
            answer = (co_await Wait::task(_ask_where_to_start(), _ms_left())).value_or(DirectorAnswer::timeout());
            if (!answer.is("area_state") && !JoinRules::tells_nothing(answer)) co_return _refuse(answer);
        }
        if (JoinRules::refusal_ends_rejoin(answer)) {
            _client.log("CLIENT_EVENT type=rejoin_refused code=%s", answer.code());
            co_return _refuse(answer);
        }
        if (answer.is("area_state") && co_await _enter(_place_of(answer), _ms_left())) {
            if (was_moved) _client.knocking->house_notice("You were away a while — back where you belong.");
            co_return;
        }
        const std::int64_t left_ms = _ms_left();
        if (left_ms <= 0) break;
        _client.log("CLIENT_EVENT type=rejoin_retry attempt=%d area=%s left_ms=%d", attempt, _client.area.id, left_ms);
        co_await _wait_to_ask_again(answer);
    }
    _client.log("director re-join failed for %s — giving up on this world", _client.area.id);
    _say_goodbye(NO_WAY_BACK);
}

void WayIn::_begin_passage(const Passage& passage) {
    for (ClientFeature* feature : _client.features) feature->passage_begun(passage);
    _leave_area();
}

void WayIn::_leave_area() {
    _at_door = false;
    _client.game.close();
    _client.forget_area();
    _client.words->forget_live_area();
}

void WayIn::_abandon_passage() {
    for (ClientFeature* feature : _client.features) feature->passage_abandoned();
}

// --- The last words. Whoever hears them may let go of the client. ---

void WayIn::_refuse(const DirectorAnswer& answer) {
    _client.words->clear_opening();
    const JoinRefusal refusal = JoinRules::refusal_info(answer);
    _client.log("CLIENT_EVENT type=join_refused code=%s reason=%s", refusal.code, refusal.reason);
    if (refusal.message.empty()) return;
    _is_over = true;
    _client.events.join_refused(refusal);
    _client.events.area_lost(refusal.message);
}

void WayIn::_say_goodbye(const std::string& message) {
    _client.log("CLIENT_EVENT type=give_up after_ms=%d", _client.game.channel.trouble_ms(Clock::now_ms()));
    _is_over = true;
    _abandon_passage();
    _client.words->say_lost(message);
    _client.health->send_diagnostics("give_up");
    _client.game.close();
    _client.events.area_lost(message);
}

// --- What the area does ---

void WayIn::_handle_loss(GameLink::Loss loss) {
    // First of all: two devices would take one body from each other for ever.
    if (_taken_over) {
        _client.log("CLIENT_EVENT type=game_disconnected reason=taken_over — not auto-rejoining");
        return _go(_lose("Playing on another device"));
    }
    if (loss == GameLink::Loss::NEWER_PROTOCOL) return _go(_lose(JoinRules::outdated_message()));
    if (_at_door && loss == GameLink::Loss::HUNG_UP)
        _client.log(
            "CLIENT_EVENT type=game_disconnected reason=portal_pending — deferring to the portal fallback timer instead "
            "of reconnecting to the origin world");
    if (_is_under_way()) return;  // it sees for itself

    if (_may_have_left()) {
        _client.log("CLIENT_EVENT type=game_disconnected reason=%s — asking the director where the body went",
                    _client.me.is_dead ? "dead" : "near_door");
        return _go(_find_body(0));
    }
    if (loss == GameLink::Loss::HUNG_UP)
        _client.log("CLIENT_EVENT type=game_disconnected reason=unexpected — re-joining via the director");
    _go(_rejoin());
}

// Also through a door whose answer was lost together with that to the last steps.
bool WayIn::_may_have_left() const {
    constexpr int LOST_STEPS = 3;
    return _client.me.is_dead || _client.knocking->is_entering() ||
           _client.travel->has_door_near(_client.me.cell, LOST_STEPS);
}

void WayIn::_handle_step(const Cell& cell) {
    const std::vector<Cell>& also = _client.settings.portal_cells;
    if (!_client.travel->is_door(cell) && std::find(also.begin(), also.end(), cell) == also.end()) return;
    _client.words->note_opening();
    _go(_find_body(PORTAL_RESULT_TIMEOUT_MS));
    _at_door = true;
}

void WayIn::_handle_portal_result(const Value& payload) {
    if (text_of(payload, "entityId") != _client.me.id) return;
    Place place{text_of(payload, "destAreaId"), int_of<int>(payload, "destGamePort"), text_of(payload, "joinGrant")};
    if (place.area_id.empty()) return;
    const std::string& reason = text_of(payload, "reason");
    _client.log("CLIENT_EVENT type=portal_result destAreaId=%s destGamePort=%d reason=%s", place.area_id, place.port,
                reason);
    const Passage passage{place.area_id, reason == "death", flag_of(payload, "interior")};
    if (passage.after_death) _client.me.wakes_at_home = true;
    if (reason == "moved") _client.events.sent_home();
    _begin_passage(passage);
    _client.words->note_opening();
    _go(_go_in(std::move(place)));
}

void WayIn::_handle_portal_blocked(const Value& payload) {
    _go({});
    // We had given up on this area already, and forgotten it.
    if (_client.me.id.empty()) return _say_hello_again();
    _client.words->clear();
    for (ClientFeature* feature : _client.features) feature->passage_refused();
    OwnBody& me = _client.me;
    me.cell = {int_of<int>(payload, "x", me.cell.x), int_of<int>(payload, "y", me.cell.y),
               int_of<int>(payload, "layer", me.cell.layer)};
    me.slot = int_of<int>(payload, "slot");
    _client.drop_predictions();
    _client.game.channel.on_intents_dropped();

    const std::string& reason = text_of(payload, "reason");
    const Value& door = payload["portal"];
    if (reason == "TAG_CONFIRM")
        _client.events.tag_portal_confirm(
            text_of(payload, "name"),
            Cell(int_of<int>(door, "x", -1), int_of<int>(door, "y", -1), int_of<int>(door, "layer")));
    else
        _client.events.portal_blocked(text_of(payload, "message"));
    _client.log("CLIENT_EVENT type=portal_blocked reason=%s x=%d y=%d", reason, me.cell.x, me.cell.y);
}

void WayIn::_handle_error(const Value& payload) {
    const std::string& code = text_of(payload, "code");
    _client.log("CLIENT_EVENT type=error code=%s message=%s", code, text_of(payload, "message"));
    if (code == "TAKEN_OVER") {
        _taken_over = true;  // the area hangs up next
    } else if (code == "NOT_HELLO" || code == "REHELLO") {
        if (_at_door || _taken_over) return;  // this area is about to be left
        _client.log("CLIENT_EVENT type=rehello reason=%s", code);
        _say_hello_again();
    } else if (code == "PORTAL_REJECTED") {
        _say_hello_again();
    } else if (code == "AREA_FULL" || code == "SERVER_BUSY") {
        _client.log("CLIENT_EVENT type=area_full code=%s", code);
        _go(_give_up(std::string(JoinRules::REALM_FULL_MESSAGE)));
    } else if (code == "BAD_GRANT") {
        _client.log("CLIENT_EVENT type=game_disconnected reason=bad_grant — re-joining via the director");
        _client.game.drop();
        if (!_is_under_way()) _go(_rejoin());
    }
}

void WayIn::_say_hello_again() {
    _client.drop_predictions();
    _client.game.say_hello();
}
