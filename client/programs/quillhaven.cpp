// The game: it signs in by itself, and opens on the area where the player is.
//   quillhaven --director=ws://127.0.0.1:8081 --session-token=…
#include <optional>

#include "app/app.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/link/arrival_words.h"
#include "client/models/models.h"
#include "client/session/account_session.h"
#include "client/session/device_choices.h"
#include "client/session/device_text.h"
#include "client/session/stand_alone.h"
#include "client/site/character_pack.h"
#include "core/arguments.h"
#include "core/clock.h"
#include "core/log.h"
#include "rules/wire/content.h"
#include "ui/label.h"
#include "ui/layouts.h"

namespace {

// One line over the world, as long as there is something to say.
class Words {
public:
    explicit Words(View& view) : _card(view.make<Layer>(1).make<Panel>(LOOK)), _line(_card.make<Label>("", LETTERS)) {
        _card.pin({0.5F, 0.4F});
        _card.set_deaf(true);
    }
    // Empty words hide the card, so say("") is how the line is cleared.
    void say(const std::string& words) {
        _line.set_text(words);
        _card.set_visible(!words.empty());
    }

private:
    static inline const BoxStyle LOOK{.fill = {0.11F, 0.08F, 0.15F, 0.85F}, .radius = 12, .margins = {18, 10}};
    static inline const TextStyle LETTERS{.size = 16, .colour = {0.98F, 0.94F, 0.84F}};

    // Must stay declared before _line: members are initialised in this order, and the label is
    // made inside this card.
    Panel& _card;
    Label& _line;
};

class Game {
public:
    Game(App& app, const Arguments& arguments) : _app(app), _arguments(arguments), _words(app.scene.root()) {
        app.scene.sockets_due.connect([this] { _frame(); });
        _session.state_changed.connect([this](AccountSession::SessionState state) { _follow(state); });
        // Such a notice is dropped while there is no client, because only the client has a place
        // to show it.
        _session.server_updating.connect([this](const std::string& words, int expected_sec) {
            if (_client) _client->words->note_server_updating(words, expected_sec);
        });
        Models::make_ahead(app.scene.root());
        _tasks.start(_open());
    }

private:
    // Before anybody comes in, so that they are seen as they are.
    Task<> _fetch_bodies() {
        // Mounting is tried first, so a cached pack is used whatever the graphics tier; only the
        // download is left out on the lower tiers.
        if (_bodies.mount_if_cached() || !GraphicsTier::detailed()) co_return;
        // There is no last attempt: _open() waits here, so on a detailed tier without a cached
        // pack nobody signs in until the download has worked.
        for (int attempt = 1;; ++attempt) {
            _words.say("Fetching the people…");
            const CharacterPack::Fetched fetched = co_await _bodies.download();
            if (fetched.ok) co_return;
            const int delay_sec = CharacterPack::retry_delay(attempt);
            Log::warning("character pack: %s (try %d; again in %d s)", fetched.error, attempt, delay_sec);
            _words.say(Text::format("The people could not be fetched — trying again in %d s…", delay_sec));
            co_await Wait::ms(delay_sec * 1000);
        }
    }

    Task<> _open() {
        _session.configure(_arguments);  // the site's address depends on it
        co_await _fetch_bodies();
        _words.say("Opening the way…");
        // An empty refusal means there is nothing to tell. The way into the area does not start
        // here but in _follow(), when the session reports SIGNED_IN.
        const std::string refusal = co_await StandAlone::sign_in(_session, _arguments);
        if (!refusal.empty()) _words.say(refusal);
    }

    void _follow(AccountSession::SessionState state) {
        // The flag keeps a repeated SIGNED_IN from building a second client over the one that is
        // running.
        if (state == AccountSession::SIGNED_IN && _may_enter) _enter();
        if (state == AccountSession::NO_ACCOUNT) _leave("Signed out");
    }

    void _enter() {
        _may_enter = false;
        _session.set_eager_reconnect(false);
        _entered_ms = Clock::now_ms();
        _client.emplace(_session, ClientSettings::read(_arguments));
        _client->scene->show_in(_app.scene.root());
        _client->controls->listen_to(_app.screen);
        // Each change sets the flag anew, so only a connection whose latest state is LOST may be
        // entered again; _leave() reads this.
        _client->events.connection_changed.connect([this](const std::string& state, const std::string& words) {
            _may_enter = state == "LOST";
            _words.say(words);
        });
        _client->events.area_lost.connect([this](const std::string& words) { _leave(words); });
        _client->start();
    }

    // A realm that was lost may come back: then the player stands where they stood.
    void _leave(std::string words) {
        Log::line("%s", words);
        _words.say(words);
        _client.reset();
        // Without a lost connection the client just ends. Otherwise the session tries again
        // eagerly, and its next SIGNED_IN leads through _follow() back to _enter().
        if (!_may_enter) return;
        _session.note_realm_unreachable();
        _session.set_eager_reconnect(true);
    }

    // A negative setting turns this off, and 0 quits on the first check. With 5000 the loop ends
    // on the first frame at least 5 s after the latest _enter(), which sets the starting time
    // again.
    void _quit_in_time(const ClientMain& client) {
        const std::int64_t after_ms = client.settings.auto_quit_after_ms;
        if (after_ms < 0 || Clock::now_ms() - _entered_ms < after_ms) return;
        client.log("auto-quit after %dms", after_ms);
        _app.loop.quit();
    }

    void _frame() {
        const double now = _app.scene.time();
        // The session goes first, since its change of state may create or drop the client; the
        // client's own frame may drop it too, so it is checked again before the quitting test.
        _session.frame();
        if (_client) _client->frame(now - _last_time);
        // Kept up to date without a client as well, so that a new client's first step is one frame
        // long and not the whole time spent waiting.
        _last_time = now;
        if (_client) _quit_in_time(*_client);
    }

    App& _app;
    const Arguments _arguments;
    Words _words;
    AccountSession _session;
    // Bound to a member of _session, which therefore has to be declared earlier.
    CharacterPack _bodies{_session.director};
    std::optional<ClientMain> _client;
    bool _may_enter = true;  // as soon as the realm knows the player
    std::int64_t _entered_ms = 0;
    double _last_time = 0;
    // Declared last and so destroyed first, before the members that the coroutine in _open() uses.
    TaskOwner _tasks;
};

}  // namespace

int main(int count, char** texts) {
    Content::load();
    const Arguments arguments(count, texts);
    // A missing or unreadable number counts as player 1.
    DeviceText::set_player(static_cast<int>(Text::to_int(arguments.get("player")).value_or(1)));
    static App app({});
    if (!app.has_window()) return 1;
    // Made after app and so destroyed before it, which matters because the game keeps a reference
    // to it.
    static Game game(app, arguments);
    return app.run();
}
