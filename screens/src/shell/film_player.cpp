/*
 * Plays one film on a layer of its own, over a ground that takes the pointer and the keys. play()
 * hands it to the web page's player if there is a page, and otherwise opens the held file in its
 * own Video. Every end, be it the last frame, a skip, a close or a failure, passes through
 * _ends(), which lets only the first one through; then one of finished, closed or failed goes out.
 * The world is not drawn meanwhile, and _let_go() puts that back.
 */
#include "screens/shell/film_player.h"

#include <utility>

#include "client/site/film_rules.h"
#include "client/theme/tev_ui.h"
#include "core/log.h"
#include "core/page.h"
#include "scene/platform.h"
#include "screens/forms/tev_forms.h"

using namespace TevUI;

namespace {

constexpr const char* PAGE = "tevFilm";  // what plays films there
constexpr float LINE_UP = 36, CLOSE_IN = 16, CLOSE_HEIGHT = 48;

void style_skip(Button& skip) {
    constexpr Colour WORDS = PANEL_TEXT.with_alpha(0.72f), EDGE = rgb(0x1c1426, 0.55f);
    TextStyle letters = label_settings(pixel_font(), FilmPlayer::SKIP_FONT_PX, WORDS);
    letters.outline = 4;
    letters.outline_colour = EDGE;
    skip.set_text_style(letters);
    for (const Button::State state : {Button::State::OVER, Button::State::DOWN})
        skip.set_text_colour(state, PANEL_TEXT);
    skip.set_box(TevUI::box({0, 0, 0, 0}, {0, 0, 0, 0}, 0, 0, {18, 22, 14, 8}));
    skip.set_least_size({0, FilmPlayer::SKIP_TAP_H});
}

}  // namespace

// _skippable is worked out from the member slug, since film has been moved from by then. The class
// must therefore declare slug before it.
FilmPlayer::FilmPlayer(const FilmStore& store, std::string film, bool closable)
    : Layer(LAYER, "Film"),
      slug(std::move(film)),
      _store(store),
      _closable(closable),
      _skippable(FilmRules::skip_offered(slug, closable)),
      _ground(make<Control>()),
      _video(_ground.make<Video>()),
      _line(_ground.make<Label>("", label_settings(nullptr, 15, TAB_INACTIVE))),
      _close_button(_ground.make<Button>("Close")),
      _skip(_ground.make<Button>(std::string(FilmRules::SKIP_WORDS))),
      _hides_close(timer([this] { _close_button.set_visible(false); })) {
    _ground.fill();
    _ground.set_box(TevUI::box({0, 0, 0, 1}));
    _ground.set_pointer(Pointer::STOPS);
    _ground.set_focusable(true);
    _ground.heard().connect([this](ScreenEvent& event) { _hear(event); });
    _video.fill();
    _video.ended.connect([this](bool whole) { whole ? _finish() : give_up("it breaks off"); });
    _line.set_visible(false);

    style_button(_close_button, TevUI::box(PLUM.with_alpha(0.85f), GOLD, 2, 10, {20, 0}), nullptr, 16, GOLD_LABEL);
    _close_button.set_least_size({0, CLOSE_HEIGHT});
    _close_button.set_visible(false);
    _close_button.pressed.connect([this] { _close(); });

    style_skip(_skip);
    _skip.set_visible(_skippable);
    _skip.pressed.connect([this] { _finish(); });
    // Focus has to stay on the ground, whose handler hears the keys.
    for (Button* const button : {&_close_button, &_skip}) button->set_focusable(false);
}

void FilmPlayer::on_enter() {
    screen()->resized.connect(*this, [this] { _fit(); });
    Platform::current().window_changed.connect(*this, [this] { _fit(); });
    _fit();
    // The earlier setting is kept rather than taken to be true, so that leaving restores what was
    // really there.
    _drew_world = std::exchange(scene()->root().draws_world, false);
}

void FilmPlayer::on_build() { _ground.focus(); }  // or keys would press what lies below

void FilmPlayer::on_leave() { _let_go(); }

// Each control is scaled about the very corner or edge it is pinned to, so it grows into the
// screen and not out of it. Runs again whenever the screen or window changes, as scale and notches
// may change with it.
void FilmPlayer::_fit() {
    const glm::vec2 room = screen()->size();
    const Sides notches = screen()->safe_insets();
    const float scale = TevForms::upright_scale(room);
    const auto stand = [scale](Control& control, const glm::vec2& corner, const glm::vec2& offset) {
        control.set_pivot(corner);
        control.set_scale(scale);
        control.pin(corner, offset);
    };
    stand(_line, {0.5f, 1}, {0, -LINE_UP * scale});
    stand(_close_button, {1, 0}, {-CLOSE_IN * scale - notches.right, CLOSE_IN * scale + notches.top});
    // The way in from the corner is the larger notch's doing, but at most a fifth of the room: on
    // 800 by 400, a right notch of 200 moves the button by 160 only.
    stand(_skip, {1, 1}, -glm::min({notches.right, notches.bottom}, 0.2f * room));
}

void FilmPlayer::set_line(const std::string& words) {
    _line.set_text(words);
    _line.set_visible(!words.empty());
}

void FilmPlayer::_hear(ScreenEvent& event) {
    // Taken whether or not it means anything here, so that no key reaches what lies below.
    if (event.is_key()) event.take();
    if (event.key_pressed(Key::ESCAPE)) {  // as a browser's way back
        // If the film is both skippable and closable, finishing wins: _close() then finds it
        // already ended.
        if (_skippable) _finish();
        if (_closable) _close();
        return;
    }
    if (!event.presses() || !_closable || _has_ended) return;
    _close_button.set_visible(true);
    // Another press starts the time anew, so the button stays while the player keeps pressing.
    _hides_close->start(CLOSE_SHOWN_SEC);
}

// Nothing is fetched here: without a page, the film must already be held on the device. Each way
// that cannot start ends in give_up(), which also frees this player.
void FilmPlayer::play() {
    if (_has_ended) return;
    set_line("");
    if (Page::exists()) return _play_on_page();
    const std::string path = FilmStore::held_path(slug);
    if (path.empty()) return give_up("not on this device");
    if (!_video.open(path)) return give_up("it did not start");
    _video.play();
}

void FilmPlayer::_play_on_page() {
    if (Page::member("window", PAGE).is_null()) return give_up("no film on this page");
    const FilmStore::Film* const film = _store.film(slug);
    if (!film || film->mp4.empty()) return give_up("not in the films list");
    // The page keeps this for as long as it lives.
    Page::bind(PAGE, "bind", [player = Handle<FilmPlayer>(*this)](const Value::Array& told) {
        // The handle is empty once the player is gone, and its words are then dropped. Empty
        // messages must stop here too, as _hear_page() reads the first entry unasked.
        if (player && !told.empty()) player->_hear_page(told);
    });
    // Set before the call, so that if the page refuses, _let_go() still tells it to stop.
    _is_on_page = true;
    const Value answer = Page::call(PAGE, "play",
                                    {_store.url_of(film->mp4), film->poster.empty() ? "" : _store.url_of(film->poster),
                                     _closable ? "yes" : "no", _skippable ? std::string(FilmRules::SKIP_WORDS) : ""});
    if (answer.as_text() != "playing") return give_up("the page did not start it");
    _skip.set_visible(false);  // the page has its own
}

void FilmPlayer::_hear_page(const Value::Array& told) {
    const std::string& word = told[0].as_text();
    // A skip from the page counts only where one was offered.
    if (word == "ended" || (word == "skipped" && _skippable)) _finish();
    if (word == "closed") _close();
    if (word == "failed")
        give_up(told.size() > 1 ? told[1].as_text("the page could not play it") : "the page could not play it");
}

// --- The end ---

bool FilmPlayer::_ends() {
    // Later callers get false and send no signal, so a film that is skipped just as it ends
    // reports one end only.
    if (std::exchange(_has_ended, true)) return false;
    _let_go();
    free_later();
    return true;
}

void FilmPlayer::_finish() {
    if (_ends()) finished();
}

void FilmPlayer::_close() {
    if (_ends()) closed();
}

void FilmPlayer::give_up(const std::string& reason) {
    if (!_ends()) return;
    Log::warning("film_player: %s could not play: %s", slug, reason);
    failed(reason);
}

// At once, since another film may follow in the same frame.
void FilmPlayer::_let_go() {
    // Runs from _ends() and again from on_leave(). The second time the page flag is down and
    // _drew_world is empty, so it neither stops a following film on the page nor undoes that
    // film's hold on the world.
    _video.pause();
    if (std::exchange(_is_on_page, false)) Page::call(PAGE, "stop");
    if (_drew_world) scene()->root().draws_world = *_drew_world;
    _drew_world.reset();
}
