// The title in each state, with its longest words.
#include "client/session/account_session.h"
#include "core/clock.h"
#include "core/log.h"
#include "rules/wire/protocol.h"
#include "screens/front/title_screen.h"
#include "screens/manual/page.h"

namespace {

// A director who picks up and knows nobody; one that speaks a newer protocol says so.
class Pretended final : public RealmLine {
public:
    explicit Pretended(bool is_newer) : _is_newer(is_newer) {}
    void poll() override {}
    SocketClient::State state() const override { return SocketClient::OPEN; }
    std::optional<std::string> next() override {
        if (!std::exchange(_is_newer, false)) return std::nullopt;
        return Protocol::encode_at(Protocol::VERSION + 1, "news", "news", Value::object());
    }
    Net::Error send(std::string) override { return Net::Error::NONE; }
    void close() override {}
    Net::Error error() const override { return Net::Error::NONE; }

private:
    bool _is_newer;
};

struct Stranger final : Node {
    explicit Stranger(bool is_newer)
        : session([is_newer](const std::string&) { return std::make_unique<Pretended>(is_newer); }) {
        session.director.url = "wss://manual.quillhaven.example/director/";
        const Log::Catch expected([](Log::Level, std::string_view) {});  // complaints of being old
        session.start_session();
        session.frame();
    }
    AccountSession session;
};

TitleScreen& title_for_a_stranger(Panel& ground, bool is_newer = false) {
    return ground.make<TitleScreen>(nullptr, &ground.make<Stranger>(is_newer).session);
}

}  // namespace

void title_page(Panel& ground, const std::string& player) {
    ground.make<TitleScreen>().set_realm_name(player + "'s Hill");
}

void title_new_page(Panel& ground, const std::string&) {
    title_for_a_stranger(ground).show_notice("Connection lost — the realm didn't come back. Try again in a moment.");
}

void title_full_page(Panel& ground, const std::string&) {
    ground.make<TitleScreen>().show_realm_notice({"REALM_FULL", "players", "", 60, {}}, Clock::now_ms() + 42'000);
}

void title_closed_page(Panel& ground, const std::string& player) {
    ground.make<TitleScreen>().show_realm_notice(
        {"REALM_OFFLINE",
         "",
         "The realm of " + player +
             " sleeps until the first frost is over. What you have made there is kept, and your friends are welcome in "
             "every other realm meanwhile.",
         0,
         {}});
}

void title_wait_page(Panel& ground, const std::string&) {
    TitleScreen& title = ground.make<TitleScreen>();
    title.set_preparing("Fetching the people… 18 MB of 42 MB");
    title.set_progress(0.43f);
}

void title_old_page(Panel& ground, const std::string&) { title_for_a_stranger(ground, true); }
