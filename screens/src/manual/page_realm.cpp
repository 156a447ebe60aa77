#include "page_realm.h"

#include <deque>

class PageRealm::Line final : public RealmLine {
public:
    explicit Line(const PageRealm& realm) : _realm(realm) {}
    void poll() override {}
    SocketClient::State state() const override { return SocketClient::OPEN; }
    std::optional<std::string> next() override {
        if (_coming.empty()) return std::nullopt;
        std::string frame = std::move(_coming.front());
        _coming.pop_front();
        return frame;
    }
    Net::Error send(std::string frame) override {
        const Protocol::Message asked = Protocol::decode(frame);
        const auto answer = _realm.answers.find(asked.type);
        if (answer != _realm.answers.end())
            _coming.push_back(Protocol::encode(answer->second.type, asked.id, answer->second.payload));
        return Net::Error::NONE;
    }
    void close() override {}
    Net::Error error() const override { return Net::Error::NONE; }

private:
    const PageRealm& _realm;
    std::deque<std::string> _coming;
};

PageRealm::PageRealm() : session([this](const std::string&) { return std::make_unique<Line>(*this); }) {
    session.director.connect();
    set_stepping(true);
}

PlayerAccount PageRealm::player(const std::string& name) {
    PlayerAccount account;
    account.id = "page-" + name;
    account.session_token = "page";
    account.display_name = name;
    account.character_seed = "5eed0fa11e11f005";
    account.under_13 = false;
    account.login_provider = "email";
    account.login_identity_email = "the.little.hedgewitch.of.the.valley@post.tev.example";
    return account;
}
