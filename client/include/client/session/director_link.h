// The one connection to the director: questions and their answers, and what it tells unasked.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "client/build_settings.h"
#include "client/line.h"
#include "client/session/director_answer.h"
#include "core/signal.h"
#include "core/task.h"
#include "rules/wire/protocol.h"

class DirectorLink {
public:
    static constexpr std::int64_t ANSWER_MS = 20'000;

    explicit DirectorLink(OpenLine open_line);
    ~DirectorLink();

    std::string url{BuildSettings::LOCAL_DIRECTOR_URL};
    std::string label = "session";  // in the log, and first in every question's id

    void connect();  // anew: an earlier connection ends
    void close();    // its loss is seen like any other
    void drop();
    void poll();

    SocketClient::State state() const { return _line ? _line->state() : SocketClient::CLOSED; }
    bool is_open() const { return state() == SocketClient::OPEN; }
    int connection() const { return _connection; }  // counts them

    // A question that isn't answered in time closes the connection.
    Task<DirectorAnswer> ask(std::string type, Value payload, std::int64_t timeout_ms = ANSWER_MS);
    // Waits for nothing; false when it didn't go out.
    bool tell(std::string_view type, const Value& payload);

    // What the director tells unasked. Such a message answers no question.
    void on(const std::string& type, std::function<void(const Value& payload)> handler);

    // The director speaks a newer protocol than this build. That stays so.
    bool is_outdated() const { return _outdated; }
    Signal<> outdated;

private:
    struct Question;

    void _hear(const std::string& frame);
    void _answer(const std::string& id, DirectorAnswer answer);
    void _note_outdated();

    OpenLine _open_line;
    std::unique_ptr<RealmLine> _line;
    int _connection = 0;
    std::int64_t _count = 0;
    std::map<std::string, std::unique_ptr<Question>> _questions;
    std::map<std::string, std::function<void(const Value&)>, std::less<>> _news;
    bool _outdated = false;
};
