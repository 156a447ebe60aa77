/*
 * Keeps one DialogueView on the screen while a talk goes on. The first line opens it, an end is
 * shown in it without closing it, and a cancel or the view's own closing takes it away. What the
 * player picks in it goes straight to Talks. While it stands, the talk cover is open, the HUD is
 * hidden, news is held back and names are off; _close undoes all four.
 */
#include "screens/shell/talk_host.h"

#include "client/area/talks.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/covers.h"

TalkHost::TalkHost(ClientMain& client, const PlayerState& state, Control& over, HudGate& gate, NewsGate& news)
    : _client(client), _state(state), _over(over), _gate(gate), _news(news) {
    client.talks->dialogue_line.connect(_life, [this](const Value& line) {
        if (!_view) _open();
        _view->show_line(line);
    });
    client.talks->dialogue_end.connect(_life, [this](const Value& end) {
        if (_view) _view->show_end(end);
    });
    client.talks->dialogue_cancelled.connect(_life, [this] { _close(); });
}

TalkHost::~TalkHost() { _close(); }

void TalkHost::_open() {
    _client.covers->open(Covers::TALK);
    _is_quiet = _news.hold_back();
    _hides_hud = _gate.hide(HudGate::TALK);
    _client.scene->show_names(false);
    DialogueView& view = _over.make<DialogueView>(&_state);
    _view = view;
    Talks& talks = *_client.talks;
    view.choice_made.connect(_life, [&talks](int reply) { talks.send_dialogue_choose(reply); });
    view.choice_picked.connect(_life, [&talks](int reply, int kw) { talks.send_dialogue_choose(reply, kw); });
    view.advance_requested.connect(_life, [&talks] { talks.send_dialogue_advance(); });
    view.leave_requested.connect(_life, [&talks] { talks.send_dialogue_leave(); });
    view.closed.connect(_life, [this] { _close(); });
}

void TalkHost::_close() {
    // Several ways lead here, the destructor among them, so a second call must do nothing.
    if (!_view) return;
    // Freed later, since the view's own closed signal can be what called this.
    _view->free_later();
    _view = nullptr;
    _client.covers->closed(Covers::TALK);
    _hides_hud.let_go();
    _client.scene->show_names(true);
    _is_quiet.let_go();
}
