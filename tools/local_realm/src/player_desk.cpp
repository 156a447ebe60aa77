#include "local_realm/player_desk.h"

#include <algorithm>
#include <utility>

#include "core/clock.h"
#include "local_realm/accounts.h"
#include "local_realm/gate.h"
#include "local_realm/local_realm.h"

PlayerDesk::PlayerDesk(LocalRealm& realm) : _realm(realm) {
    realm.gate.gone.connect([this](PeerId peer) { _members.erase(peer); });
}

bool PlayerDesk::hears(const AccountId& account) const {
    return std::ranges::any_of(_members, [&](const auto& entry) { return entry.second == account; });
}

void PlayerDesk::tell(const AccountId& account, std::string_view type, const Value& payload) {
    for (const auto& [peer, member] : _members)
        if (member == account) _realm.gate.send(peer, Protocol::encode(type, _ids.next(Clock::now_ms()), payload));
}

void PlayerDesk::tell_all(std::string_view type, const Value& payload) {
    for (const auto& [peer, member] : _members)
        _realm.gate.send(peer, Protocol::encode(type, _ids.next(Clock::now_ms()), payload));
}

void PlayerDesk::warn_all(std::string_view words) {
    const Value notice = Value::object({{"kind", "warning"}, {"message", words}, {"graceSec", 0}});
    for (const auto& [peer, member] : _members)
        _realm.gate.send_ahead(peer, Protocol::encode("realm_notice", _ids.next(Clock::now_ms()), notice));
}

void PlayerDesk::on(std::string_view type, std::function<Answer(const Value&)> answer) {
    _handlers[std::string(type)] = [this, answer = std::move(answer)](PeerId peer, const Protocol::Message& question) {
        _answer(peer, question.id, answer(question.payload));
    };
}

void PlayerDesk::on(std::string_view type, std::function<Answer(Account&, const Value&)> answer) {
    _handlers[std::string(type)] = [this, answer = std::move(answer)](PeerId peer, const Protocol::Message& question) {
        if (Account* account = _member(peer, question)) _answer(peer, question.id, answer(*account, question.payload));
    };
}

void PlayerDesk::on(std::string_view type, std::function<Task<Answer>(AccountId, Value)> answer) {
    _handlers[std::string(type)] = [this, answer = std::move(answer)](PeerId peer, const Protocol::Message& question) {
        if (const Account* account = _member(peer, question))
            _tasks.start(_answer_later(peer, question.id, answer(account->id, question.payload)));
    };
}

void PlayerDesk::hear(PeerId peer, const Protocol::Message& message) {
    if (!message.ok) return _answer(peer, message.id, Answer::refusal(message.error.code, message.error.message));
    if (_realm.settings.is_newer)
        return _answer(peer, message.id, Answer::refusal("UNSUPPORTED_VERSION", "this realm speaks a newer protocol"));
    const auto handler = _handlers.find(message.type);
    if (handler == _handlers.end())
        return _answer(peer, message.id, Answer::refusal("UNKNOWN_TYPE", "this realm doesn't know " + message.type));
    handler->second(peer, message);
    if (message.type == "logout") _members.erase(peer);
}

Account* PlayerDesk::_member(PeerId peer, const Protocol::Message& question) {
    Account* account = _realm.accounts->of_session(text_of(question.payload, "sessionToken"));
    if (!account) _answer(peer, question.id, Answer::refusal("UNAUTHENTICATED", "this session is not valid here"));
    if (account) _members[peer] = account->id;
    return account;
}

Task<> PlayerDesk::_answer_later(PeerId peer, std::string id, Task<Answer> answer) {
    _answer(peer, id, co_await std::move(answer));
}

void PlayerDesk::_answer(PeerId peer, const std::string& id, const Answer& answer) {
    if (answer.type == "session_created") _members[peer] = text_of(answer.payload, "accountId");
    if (!answer.type.empty()) _realm.gate.send(peer, Protocol::encode(answer.type, id, answer.payload));
}
