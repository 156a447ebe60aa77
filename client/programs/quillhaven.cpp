// The game: it signs in by itself, and opens on the area where the player is.
//   quillhaven --director=ws://127.0.0.1:8081 --session-token=…
#include <optional>

#include "app/app.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/controls.h"
#include "client/session/account_session.h"
#include "client/session/stand_alone.h"
#include "core/arguments.h"
#include "core/deferred.h"
#include "core/log.h"
#include "rules/wire/content.h"

namespace {

class Game {
public:
    Game(App& app, const Arguments& arguments) : _app(app), _arguments(arguments) {
        app.scene.sockets_due.connect([this] { _frame(); });
        _tasks.start(_open());
    }

private:
    Task<> _open() {
        if (!co_await StandAlone::sign_in(_session, _arguments)) co_return _app.loop.quit(1);
        _client.emplace(_session, ClientSettings::read(_arguments));
        _client->scene->show_in(_app.scene.root());
        _client->controls->listen_to(_app.screen);
        _client->events.area_lost.connect([this](const std::string& words) {
            Log::line("%s", words);
            _app.loop.quit();
        });
        _client->start();
    }

    void _frame() {
        const double now = _app.scene.time();
        _session.frame();
        if (_client) _client->frame(now - _last_time);
        _last_time = now;
    }

    App& _app;
    const Arguments _arguments;
    AccountSession _session;
    std::optional<ClientMain> _client;
    double _last_time = 0;
    TaskOwner _tasks;
};

}  // namespace

int main(int count, char** texts) {
    Content::load();
    static App app({});
    if (!app.has_window()) return 1;
    static Game game(app, Arguments(count, texts));
    return app.run();
}
