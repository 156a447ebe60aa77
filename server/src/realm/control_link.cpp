#include "server/realm/control_link.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/clock.h"
#include "core/log.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"
#include "server/feature.h"
#include "server/realm/closing.h"
#include "server/realm/snapshots.h"

namespace {

// What is asked again goes out in this order; all else follows.
constexpr int LAST_TURN = 7;
int turn_of(std::string_view type) {
    constexpr std::array<std::pair<std::string_view, int>, 8> TURNS = {{{"carry_destroy", 1},
                                                                        {"form_set", 2},
                                                                        {"portal_transfer_request", 3},
                                                                        {"carry_pick_up", 4},
                                                                        {"carry_put_down", 4},
                                                                        {"carry_burn", 4},
                                                                        {"carry_new", 5},
                                                                        {"inventory_spill", 6}}};
    const auto* turn = std::ranges::find(TURNS, type, &std::pair<std::string_view, int>::first);
    return turn == TURNS.end() ? LAST_TURN : turn->second;
}

}  // namespace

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
        _trouble_told = false;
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
    const std::string trouble = _line->trouble();
    if (!trouble.empty() && !std::exchange(_trouble_told, true))
        Log::warning("[world %s] The director can't be reached at %s. %s", _area.settings.area_id,
                     _area.settings.control_url, trouble);
    if (++_retries <= MAX_RETRIES) return open();
    Log::error("[world %s] control channel unreachable after %d retries — exiting. %s", _area.settings.area_id,
               MAX_RETRIES, trouble);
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
    _id_heard = message.id;
    if (const auto answered = _answers.find(message.type); answered != _answers.end())
        _settle(answered->second, message.id, message.payload);
    else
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
    ++_links;
    Log::line("[world %s] registered with director", _area.settings.area_id);
    for (Feature* feature : _area.features) feature->registered_again();
    _ask_all_again();
    for (std::string& frame : std::exchange(_untold, {})) send(std::move(frame));
}

// An answer that has not come by then won't.
void ControlLink::_forget_unanswered() {
    for (const auto& [id, question] : _questions.open())
        if (!question.repeats && Clock::now_ms() - question.sent_ms > LATEST_ANSWER_MS) _questions.close(id);
}

void ControlLink::_ask_all_again() {
    for (int turn = 1; turn <= LAST_TURN; ++turn)
        for (auto& [id, question] : _questions.open())
            if (question.repeats && turn_of(question.type) == turn) _send(question);
}

void ControlLink::_hear_error(const Value& payload) {
    const std::string& code = text_of(payload, "code");
    Log::warning("[world %s] control channel error: %s %s", _area.settings.area_id, code, text_of(payload, "message"));
    if (_registered || (code != "INVALID_REGISTRATION" && code != "UNKNOWN_WORLD" && code != "BAD_SPAWN_TOKEN")) return;
    Log::error("[world %s] registration rejected — exiting. Are --area-id and the spawn token the director's?",
               _area.settings.area_id);
    _area.closing->announce("director_lost");
    _area.closing->end_after_grace(1, "rejected");
}

bool ControlLink::send(std::string frame) {
    return _open && _line && _line->send(std::move(frame)) == Net::Error::NONE;
}

bool ControlLink::_send(Question& question) {
    question.link = _links;
    question.sent_ms = Clock::now_ms();
    return send(Protocol::encode(question.type, question.id, question.payload));
}

void ControlLink::tell(std::string_view type, Value payload) {
    if (_area.settings.standalone()) return;
    std::string frame = Protocol::encode(type, _area.outbox.next_id(), _area.outbox.signed_by_area(std::move(payload)));
    if (!_registered || !send(frame)) _untold.push_back(std::move(frame));
}

std::string ControlLink::ask(std::string_view type, Value payload) {
    Question& question = _questions.add({.id = _area.outbox.next_id(),
                                         .type = std::string(type),
                                         .payload = _area.outbox.signed_by_area(std::move(payload))});
    if (_registered) _send(question);
    return question.id;
}

std::string ControlLink::ask_once(std::string_view type, Value payload) {
    Question question{.id = _area.outbox.next_id(),
                      .type = std::string(type),
                      .payload = _area.outbox.signed_by_area(std::move(payload)),
                      .repeats = false};
    _forget_unanswered();
    if (!_registered || !_send(question)) return {};
    return _questions.add(std::move(question)).id;
}

void ControlLink::ask_again(const std::string& id) {
    if (Question* question = _questions.find(id); question && question->repeats && _registered) _send(*question);
}

void ControlLink::ask_anew(const Question& refused) {
    _questions.add({.id = _area.outbox.next_id(), .type = refused.type, .payload = refused.payload});
}

bool ControlLink::take_back(const std::string& id) {
    const Question* question = _questions.find(id);
    if (!question || question->link > 0) return false;
    _questions.close(id);
    return true;
}

void ControlLink::give_up(const std::string& id) {
    if (take_back(id)) return;
    if (Question* question = _questions.find(id)) question->repeats = false;
    _forget_unanswered();
}

void ControlLink::on_answer(std::string_view type, std::string_view question, Hear hear) {
    _answers[std::string(type)] = {std::string(question), std::move(hear)};
}

void ControlLink::_settle(const Answered& by, const std::string& id, const Value& answer) {
    const bool is_named = id.starts_with(_area.settings.area_id + "-");
    const Question* open = is_named ? _questions.find(id) : _questions.oldest(by.question, answer, _links);
    if (!open || open->type != by.question) {
        // To a question that was heard twice, the second answer is nothing new.
        if (!is_named) by.hear(nullptr, answer);
        return;
    }
    const Question question = *open;
    _questions.close(question.id);
    by.hear(&question, answer);
}

std::unique_ptr<DirectorLine> ControlLink::detach() {
    _open = _registered = false;
    return std::move(_line);
}
