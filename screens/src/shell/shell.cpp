/*
 * Wires the client together and drives it frame by frame. Construction connects the signals first
 * and then starts the work that fires them: the fetch, the sign-in, the realms and the film check.
 * Sign-in and the world's files may arrive in either order; both lead to _follow, which goes on
 * only when it has the two. From then on each frame advances the session, the warm-up and the area
 * in turn.
 */
#include "screens/shell/shell.h"

#include "client/models/models.h"
#include "client/session/stand_alone.h"
#include "client/site/world_files.h"
#include "client/spells/spell_signs.h"
#include "core/clock.h"
#include "scene/platform.h"
#include "screens/forms/text_entry_sheet.h"
#include "screens/shell/e2e_probe.h"
#include "screens/shell/film_check.h"
#include "screens/shell/top_row.h"

namespace {

constexpr int UI_LAYER = 10;

// Hands back the session it was given, so that the initialiser list can configure it before
// TitleWarmup takes the reference.
AccountSession& configured(AccountSession& session, const Arguments& arguments) {
    session.configure(arguments, "app");
    return session;
}

}  // namespace

Shell::Shell(App& app, const Arguments& arguments)
    : _app(app),
      _settings(ClientSettings::read(arguments)),
      _layer(app.scene.root().make<Layer>(UI_LAYER, "UILayer")),
      _warmup(configured(_session, arguments), _settings.area_id, app.scene.root()),
      _area(_session, _state, _warmup, _layer, _settings),
      _flow(_session, _state, _people, _layer, _area, &_area.films.store) {
    app.scene.sockets_due.connect(_life, [this] { _frame(); });
    _area.top_row.set_menu({{"Quests", [this] { _area.papers()->open_quests(); }},
                            {"World Map", [this] { _area.papers()->open_map(); }},
                            {"Main Menu", [this] { _flow.back_to_title(); }}});

    _flow.film_requested.connect(_life, [this](const std::string& slug) { _area.films.show_again(slug); });
    _fetch.told.connect(_life, [this](const std::string& words, float share) { _flow.set_preparing(words, share); });
    _fetch.world_came.connect(_life, [this] {
        Models::make_ahead(_app.scene.root());
        SpellSigns::make_ahead(_app.scene.root());
        // Sign-in may have come first and been turned away by _follow while the files were
        // lacking, so the present state is put to it again.
        _follow(_session.state());
    });
    _fetch.begin();
    _session.state_changed.connect(_life, [this](AccountSession::SessionState state) { _follow(state); });
    _session.display_name_changed.connect(_life, [this](const std::string&) { _name_window(); });
    if (E2eProbe::enabled()) _arm_probe();

    // On phones and in browsers it is the way back; elsewhere the window is closed.
    app.asks_before_closing = Platform::current().has_feature("mobile") || Platform::current().has_feature("web");
    Platform::current().back_asked.connect(_life, [this] { _go_back(); });

    _begin_session(arguments);
    _flow.realms.boot();
    _tasks.start(check_film(_area.films));
}

// Whoever walks by itself needs nobody who signs in: it is who it was told to be, or where there is no account, it gets
// one for this run.
void Shell::_begin_session(const Arguments& arguments) {
    const std::string handed_over = arguments.get("session-token");
    // A token handed over goes before the stored record: with a script and a token, StandAlone
    // signs in even if an account is remembered.
    const bool is_remembered = handed_over.empty() && _session.records().session().is_object();
    if (_settings.script.empty() || is_remembered) return _session.start_session(handed_over);
    _tasks.start(StandAlone::sign_in(_session, arguments));
}

// The screens go first: they read what lies here.
Shell::~Shell() {
    _area.close();
    _layer.free_now();
}

void Shell::_arm_probe() {
    TextEntrySheet::names_steps = true;
    // The client is asked for at each call, as there may be none yet; the list is then empty.
    _app.scene.root().make<E2eProbe>(&_session).landmarks = [this] {
        const ClientMain* const client = _area.client();
        return client ? landmarks_in_view(*client) : std::vector<Landmark>();
    };
}

// Several may stand on one screen.
void Shell::_name_window() {
    const std::string& who = _session.account().display_name;
    if (_app.has_window()) _app.window().set_title(who.empty() ? "Quillhaven" : who + " — Quillhaven");
}

void Shell::_follow(AccountSession::SessionState state) {
    _name_window();
    if (state != AccountSession::SIGNED_IN || _area.client() || !WorldFiles::are_here()) return;
    _warmup.signed_in();
    if (!_settings.script.empty()) _flow.start();  // whoever walks by itself goes in by itself
}

void Shell::_go_back() {
    // Back undoes the nearest thing first: what the area can close, then the client, then a
    // runner. Only with none of these left does it quit, and in a browser not even then.
    if (!_app.asks_before_closing || _area.go_back()) return;
    if (_area.client())
        _flow.back_to_title();
    else if (!_flow.close_runner() && !Platform::current().has_feature("web"))
        _app.loop.quit();
}

void Shell::_frame() {
    const double now = _app.scene.time();
    _session.frame();
    _warmup.frame();
    _area.frame(now - _last_time);
    Platform::current().take_back(_area.client() || _flow.runner() || _area.films.player());
    _last_time = now;
    _quit_in_time();
}

void Shell::_quit_in_time() {
    const ClientMain* const client = _area.client();
    const std::int64_t after_ms = _settings.auto_quit_after_ms;
    if (!client || after_ms < 0) return;
    // The count starts with the first frame that has a client, not with the program: with 5000 ms
    // set and a client first seen at 12000, it quits in the first frame from 17000 on. A negative
    // setting turns this off.
    if (_started_ms < 0) _started_ms = Clock::now_ms();
    if (Clock::now_ms() - _started_ms < after_ms) return;
    client->log("auto-quit after %dms", after_ms);
    _app.loop.quit();
}
