// What clients ask of the realm: each question gets one answer.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "core/task.h"
#include "core/value.h"
#include "local_realm/answer.h"
#include "local_realm/records.h"
#include "net/socket_server.h"
#include "rules/wire/protocol.h"

class LocalRealm;

class PlayerDesk {
public:
    explicit PlayerDesk(LocalRealm& realm);

    void hear(PeerId peer, const Protocol::Message& message);

    // Each feature answers its own questions: from anybody, from accounts, and from accounts that may have to wait.
    void on(std::string_view type, std::function<Answer(const Value& payload)> answer);
    void on(std::string_view type, std::function<Answer(Account& account, const Value& payload)> answer);
    void on(std::string_view type, std::function<Task<Answer>(AccountId account, Value payload)> answer);

    bool hears(const AccountId& account) const;
    // What nobody asked for, on every link of theirs.
    void tell(const AccountId& account, std::string_view type, const Value& payload);
    void tell_all(std::string_view type, const Value& payload);
    void warn_all(std::string_view words);  // at once, though nothing can be saved

private:
    using Handler = std::function<void(PeerId peer, const Protocol::Message& question)>;

    void _answer(PeerId peer, const std::string& id, const Answer& answer);
    Account* _member(PeerId peer, const Protocol::Message& question);
    Task<> _answer_later(PeerId peer, std::string id, Task<Answer> answer);

    LocalRealm& _realm;
    std::map<std::string, Handler, std::less<>> _handlers;
    std::map<PeerId, AccountId> _members;  // who last signed in or asked on each link
    Protocol::MessageIds _ids{"realm-news"};
    TaskOwner _tasks;
};
