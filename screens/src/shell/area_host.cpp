#include "screens/shell/area_host.h"

#include "client/area/world_scene.h"
#include "client/control/controls.h"
#include "client/control/covers.h"
#include "client/link/arrival_words.h"
#include "client/opening/opening.h"
#include "client/session/area_requests.h"
#include "client/sky/sky_look.h"
#include "client/travel/travel.h"
#include "core/text.h"
#include "scene/input.h"
#include "scene/platform.h"
#include "screens/player_state.h"
#include "screens/shell/title_warmup.h"
#include "screens/shell/top_row.h"
#include "ui/screen.h"

namespace {

// By the letters that stand there on this keyboard. The arrows are on every one.
std::string how_to_walk() {
    std::vector<std::string> letters;
    bool small = false;
    for (const Key key : {Key::W, Key::A, Key::S, Key::D}) {
        const Key letter = Platform::current().letter_on(key);
        if (letter == Key::NONE) return "Walk with the arrow keys";
        small = small || letter == Key::Z;  // a capital one looks like a 2 there
        letters.emplace_back(1, static_cast<char>('A' + static_cast<int>(letter) - static_cast<int>(Key::A)));
    }
    const std::string all = Text::join(letters, ", ");
    return "Walk with " + (small ? Text::lower(all) : all);
}

}  // namespace

AreaHost::AreaHost(AccountSession& session, PlayerState& state, TitleWarmup& warmup, Layer& layer,
                   ClientSettings settings, OpenLine open_line)
    : quests(session, state, news_gate),
      films(session, state, quests, hud_gate, *layer.parent()),
      top_row(layer.make<TopRow>(session)),
      _session(session),
      _state(state),
      _warmup(warmup),
      _layer(layer),
      _settings(std::move(settings)),
      _open_line(std::move(open_line)) {
    top_row.set_visible(false);
    hud_gate.changed.connect(_life, [this](bool shown, HudGate::Why why) { _show_hud(shown, why); });
    films.showing_changed.connect(_life, [this](bool on) { _cover_with_film(on); });
    films.is_quiet = [this] { return !_client || _client->opening->quiet_for_film(); };
    session.state_changed.connect(_life, [this](AccountSession::SessionState now) {
        if (!_client) return;
        // A word about a lost realm is seen though all else over the world is away.
        if (now == AccountSession::OFFLINE) top_row.fade(true, 0);
        if (now == AccountSession::SIGNED_IN && !hud_gate.shows()) top_row.fade(false, 0);
    });
    session.server_updating.connect(_life, [this](const std::string& words, int expected_sec) {
        if (_client) _client->words->note_server_updating(words, expected_sec);
    });
}

AreaHost::~AreaHost() = default;

AreaHost::OverArea::OverArea(AreaHost& host, Hud& hud)
    : hud_binding(*host._client, host._state, hud),
      arena_ui(*host._client, host._state, hud, host.hud_gate, host.news_gate),
      casts(*host._client, host._state, hud),
      book(*host._client, host._state, host._book_place, host._layer, hud, casts),
      reveals(host._layer, hud, host._state, host.news_gate),
      brews(*host._client, host._state, host._layer, hud, host.hud_gate, reveals),
      chests(*host._client, host._state, host._layer),
      doors(*host._client, host._layer),
      binding(*host._client, host._state, reveals, host.quests),
      papers(*host._client, host._state, host._layer),
      talk(*host._client, host._state, host._layer, host.hud_gate, host.news_gate) {
    reveals.cast_requested.connect([this](const std::string& spell) { casts.cast_pressed(spell); });
    reveals.told.connect([this](const std::string& spell) { hud_binding.learned(spell); });
    reveals.ingredient_requested.connect(
        [this](const std::string& spell, int kw, const glm::vec2& at) { book.show_ingredient(spell, kw, at); });
    binding.found_no_slot.connect(
        [this](const std::string& spell) { reveals.queue({.open = [this, spell] { book.explain_bar(spell); }}); });
}

void AreaHost::open() {
    films.show_opening();
    _warmup.start_pressed();
    _client.emplace(_session, _settings, _open_line);
    Scene& scene = *_layer.scene();
    _client->scene->show_in(scene.root());
    _client->controls->listen_to(*_layer.screen());
    _client->sky->atmosphere().set_clock(_warmup.sky_now());

    _arriving = hud_gate.hide(HudGate::OPENING);
    top_row.set_visible(true);
    top_row.fade(false, 0);
    _client->opening->hud_wanted.connect(_life, [this] { _arriving.let_go(); });
    _client->events.area_changed.connect(_life, [this](const std::string& name) { top_row.set_area_name(name); });
    _client->travel->flying_changed.connect(_life, [this](bool flies) {
        _flying = flies ? hud_gate.hide(HudGate::DOOR) : Hold();
        _flies_quietly = flies ? news_gate.hold_back() : Hold();  // a card would hide the way
    });

    Covers& covers = *_client->covers;
    covers.changed.connect(_life, [this, &covers] {
        _covered = covers.any() ? news_gate.hold_back(NewsGate::QUESTS) : Hold();  // or they would play behind it
    });

    Hud& hud = _layer.make<Hud>(&_state);
    _hud = hud;
    quests.show_in(hud);
    _over.emplace(*this, hud);
    hud.quest_line.pressed.connect(_life, [this, &hud] {
        if (const std::string& quest = hud.quest_line.main_quest_id(); !quest.empty()) _over->papers.open_quests(quest);
    });
    _client->events.arrived.connect(_life, [this] { films.arrived(_client->area.slug); });
    if (films.player()) _cover_with_film(true);
    hud.hide_stages();
    _client->opening->begin();
    _client->start();
}

void AreaHost::close() {
    if (!_client) return;
    _warmup.keep_sky(_client->sky->atmosphere().clock());
    const Hold nothing_comes_up = news_gate.hold_back();  // else the end of a talk would let it
    _over.reset();
    _client.reset();
    if (_hud) {
        // In its last frame there is no area to ask.
        _hud->set_frozen(true);
        _hud->set_visible(false);
        _hud->free_later();
    }
    _hud = nullptr;
    _arriving.let_go();
    _flying.let_go();
    _flies_quietly.let_go();
    _covered.let_go();
    films.left();
    _state.set_free_casting(false);
    top_row.set_area_name("");
    top_row.set_visible(false);
}

void AreaHost::leave() {
    if (!_client) return;
    const std::string area = _client->area.id;
    _client->close_for_exit();
    close();
    if (!area.empty()) _farewells.start(_session.areas->leave_area(area));
}

void AreaHost::say(const std::string& words, double seconds) {
    if (_hud) _hud->sayings.say(words, seconds);
}

void AreaHost::frame(double seconds) {
    if (!_client) return;
    _client->frame(seconds);
    if (_hud) top_row.give_way(_hud->top_taken_until());
}

bool AreaHost::go_back() { return _over && _over->brews.go_back(); }

void AreaHost::_cover_with_film(bool on) {
    if (!_client) return;
    _client->controls->hold_back(Controls::FILM, on);
    on ? _client->opening->hold_descent() : _client->opening->release_descent();
}

// Until somebody has given them a quest, they may never have moved.
void AreaHost::_teach_to_walk() {
    constexpr double SECONDS = 7;
    const bool touch = Platform::current().touch_screen();
    _hud->after(OpeningRules::hud_stage_delay(Hud::READOUT), [this, touch] {
        const bool upright = _hud->size().y > _hud->size().x;  // else its last word would stand alone there
        const std::string walk =
            touch ? "Walk with your left thumb, push further to run" : how_to_walk() + ", run with Shift";
        const std::string look =
            touch ? "Drag on the right to look around" : "Drag on the left to walk, on the right to look around";
        const std::string talk = touch ? "tap on people to talk" : "scroll to come closer, click on people to talk";
        _hud->toast.show(walk, SECONDS, look + (upright ? ",\n" : ", ") + talk);
    });
}

void AreaHost::_show_hud(bool shown, HudGate::Why why) {
    using namespace OpeningRules;
    const bool quick = why != HudGate::OPENING;
    const double out_sec = seconds(HUD_OUT, quick);
    if (shown && !quick) _warmup.release_body();
    if (shown)
        top_row.fade(true, seconds(HUD_FADE, quick), hud_stage_delay(Hud::READOUT, quick));
    else
        top_row.fade(false, out_sec);
    if (!_hud) return;
    if (shown && !quick && _state.quests().empty()) _teach_to_walk();
    if (shown) films.look();
    shown ? _hud->reveal_stages(quick) : _hud->hide_stages(out_sec, why == HudGate::DOOR);
}
