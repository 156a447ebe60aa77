// The links to the areas that run: each has its own, and everything that they ask of the realm comes over it.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/ordered_map.h"
#include "core/task.h"
#include "core/value.h"
#include "local_realm/answer.h"
#include "local_realm/records.h"
#include "net/socket_server.h"
#include "rules/wire/protocol.h"

class LocalRealm;

class AreaDesk {
public:
    explicit AreaDesk(LocalRealm& realm);

    // Each feature answers its own messages: at once, or when it knows. What speaks for an account that nobody has is
    // passed over.
    using Handler = std::function<Answer(const std::string& area_id, const Value& payload)>;
    using AccountHandler = std::function<Answer(const std::string& area_id, Account& account, const Value& payload)>;
    void on(std::string_view type, Handler answer) { _handlers[std::string(type)] = std::move(answer); }
    void on(std::string_view type, AccountHandler answer);
    void on(std::string_view type, std::function<Task<Answer>(std::string area_id, Value payload)> answer);

    bool is_area(PeerId peer) const { return _areas.contains(peer); }
    void hear(PeerId peer, const Protocol::Message& message);

    bool is_linked(std::string_view area_id) const { return _links.contains(area_id); }
    std::vector<std::string> linked() const;
    void forget(const std::string& area_id);  // it runs no more, whatever its link still says
    // The message's id; "" when the area has no link now.
    std::string tell(std::string_view area_id, std::string_view type, const Value& payload = Value::object());
    // Of the message that is being heard.
    const std::string& id_heard() const { return _heard.id; }

private:
    void _register(PeerId peer, const Value& payload);
    void _lose(PeerId peer);

    LocalRealm& _realm;
    // Ids are an area's own for as long as its process runs: the next one may use them again.
    struct Question {
        std::string area_id, token, id;
        std::string key() const { return token + id; }
    };
    void _answer(const Question& question, const Answer& answer);
    Task<> _answer_later(Question question, Task<Answer> answer);

    static constexpr std::size_t MOST_ANSWERS = 2000;  // kept for areas that ask again

    std::map<std::string, Handler, std::less<>> _handlers;
    std::map<std::string, PeerId, std::less<>> _links;
    std::map<PeerId, std::string> _areas;
    Protocol::MessageIds _ids{"realm"};
    Question _heard;
    OrderedMap<std::string, Answer> _answers;  // by question; empty while it is thought about
    TaskOwner _tasks;
};
