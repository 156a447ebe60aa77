#include "client/session/director_link.h"

#include <utility>
#include <vector>

#include "client/link/diagnostics.h"
#include "core/clock.h"
#include "core/json.h"
#include "core/log.h"
#include "rules/wire/build_id.h"

std::string DirectorAnswer::code() const {
    const std::string& code = text_of(payload, "code");
    return code.empty() ? type : code;
}

std::string DirectorAnswer::for_log() const {
    return Json::write(Value::object({{"type", type}, {"payload", Diagnostics::without_secrets(payload)}}));
}

DirectorAnswer DirectorAnswer::error(std::string_view code, std::string_view message) {
    return {"error", Value::object({{"code", code}, {"message", message}})};
}

struct DirectorLink::Question {
    Question(std::string what, std::int64_t patience_ms) : type(std::move(what)), timeout_ms(patience_ms) {}

    std::string type;
    std::int64_t timeout_ms;
    std::int64_t sent_ms = Clock::now_ms();
    Signal<const std::shared_ptr<DirectorAnswer>&> answered;  // shared, since a copy of all islands takes a while
};

namespace {

DirectorAnswer lost() { return DirectorAnswer::error("NOT_CONNECTED", "connection lost mid-request"); }

}  // namespace

DirectorLink::DirectorLink(OpenLine open_line) : _open_line(std::move(open_line)) {}
DirectorLink::~DirectorLink() = default;

void DirectorLink::connect() {
    drop();
    ++_connection;
    _line = _open_line(url);
    if (_line->state() == SocketClient::CLOSED)
        Log::warning("[%s] director connect_to_url failed: %d", label, _line->error());
}

void DirectorLink::close() {
    if (_line) _line->close();
}

void DirectorLink::drop() {
    _line.reset();
    for (const auto& [id, question] : std::exchange(_questions, {}))
        question->answered(std::make_shared<DirectorAnswer>(lost()));
}

void DirectorLink::poll() {
    if (!_line) return;
    _line->poll();
    while (_line) {
        const std::optional<std::string> frame = _line->next();
        if (!frame) break;
        _hear(*frame);
    }

    std::vector<std::string> overdue;
    for (const auto& [id, question] : _questions)
        if (Clock::now_ms() - question->sent_ms > question->timeout_ms) overdue.push_back(id);
    for (const std::string& id : overdue) {
        Log::error("[%s] director request '%s' timed out", label, _questions[id]->type);
        _answer(id, DirectorAnswer::timeout());
        close();
    }
    if (_line && !is_open() && state() != SocketClient::CONNECTING) drop();
}

Task<DirectorAnswer> DirectorLink::ask(std::string type, Value payload, std::int64_t timeout_ms) {
    if (!is_open()) co_return DirectorAnswer::error("NOT_CONNECTED", "no live director connection");
    const std::string id = Text::format("%s-%d-%d", label, Clock::now_ms(), ++_count);
    if (_line->send(Protocol::encode_from(BuildId::VERSION, type, id, payload)) != Net::Error::NONE) co_return lost();
    const auto& question = _questions[id] = std::make_unique<Question>(std::move(type), timeout_ms);
    const std::shared_ptr<DirectorAnswer> answer = co_await Wait::signal(question->answered);
    co_return std::move(*answer);
}

bool DirectorLink::tell(std::string_view type, const Value& payload) {
    if (!is_open()) return false;
    const std::string id = Text::format("%s-%d-%d", label, Clock::now_ms(), ++_count);
    return _line->send(Protocol::encode_from(BuildId::VERSION, type, id, payload)) == Net::Error::NONE;
}

void DirectorLink::on(const std::string& type, std::function<void(const Value&)> handler) {
    _news[type] = std::move(handler);
}

void DirectorLink::_hear(const std::string& frame) {
    Protocol::Message message = Protocol::decode(frame);
    if (!message.ok) {
        if (message.error.code != "UNSUPPORTED_VERSION") return;
        _note_outdated();
        return _answer(message.id, DirectorAnswer::error("OUTDATED_CLIENT", "this build is out of date"));
    }
    if (const auto news = _news.find(message.type); news != _news.end()) return news->second(message.payload);

    DirectorAnswer answer{std::move(message.type), std::move(message.payload)};
    if (answer.is_error("UNSUPPORTED_VERSION")) _note_outdated();
    _answer(message.id, std::move(answer));
}

// An answer that nobody waits for any more is passed over.
void DirectorLink::_answer(const std::string& id, DirectorAnswer answer) {
    if (const auto asked = _questions.extract(id))
        asked.mapped()->answered(std::make_shared<DirectorAnswer>(std::move(answer)));
}

void DirectorLink::_note_outdated() {
    if (std::exchange(_outdated, true)) return;
    Log::error("[%s] this build speaks protocol v%d; the director does not", label, Protocol::VERSION);
    outdated();
}
