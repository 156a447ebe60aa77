#include "screens/runner/offline_runner.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "client/session/account_session.h"
#include "client/session/device_settings.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"
#include "screens/map/sky_ground.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr Colour PAGE = rgb(0xf7f7f7);
constexpr Colour DAY_INK = rgb(0x535353), DAY_INK_SOFT = rgb(0x8a8a8a);
constexpr Colour NIGHT_INK = rgb(0xe8e8e8), NIGHT_INK_SOFT = rgb(0xb9b4c8);
constexpr float PAD = 0.125f, MIN_ASPECT = 2, MAX_ASPECT = 2.5f;
constexpr double MAX_STEP = 0.05;  // a slow device runs slower, and skips nothing

constexpr const char* HINT_AWAY = "Can't reach the realm — tap to run while it comes back";
constexpr const char* HINT_BACK = "The realm is back — tap to run, or go back when you're ready";
constexpr const char* HINT_FULL = "The realm is full — run while a place opens up";
constexpr const char* HINT_ROOM = "A place opened up — go in, or keep running";

const DeviceSettings BEST{"runner.cfg"};

std::string seed_of(const AccountSession* session) { return session ? session->account().character_seed : ""; }

Appearance appearance_of(const AccountSession* session) {
    Appearance look;
    if (session) look.read(session->account().appearance);
    return look;
}

}  // namespace

OfflineRunner::OfflineRunner(const AccountSession* session)
    : Control("OfflineRunner"),
      _sky(make<SkyGround>("night")),
      _page(make<Control>("Page")),
      _band(make<Control>("Band")),
      sim(Random::from_entropy()),
      stage(_band.make<RunnerStage>(sim, seed_of(session), appearance_of(session))),
      _score(stage.make<Label>("", label_settings(pixel_font(), 18, DAY_INK))),
      _over(stage.make<Label>("G A M E   O V E R", label_settings(pixel_font(), 26, DAY_INK))),
      _again(stage.make<Label>("tap to try again", label_settings(nullptr, 14, DAY_INK_SOFT))),
      _hint(_band.make<Label>(HINT_AWAY, label_settings(nullptr, 13, DAY_INK_SOFT))),
      _way_back(_band.make<Button>("The realm is back")),
      _back(_band.make<Button>("Back")),
      _other_realm(_band.make<Button>("Choose another realm")),
      _is_elsewhere(session && session->is_elsewhere()) {
    fill();
    set_pointer(Pointer::STOPS);
    _sky.set_visible(false);
    _page.fill();
    _page.set_box(TevUI::box(PAGE));
    stage.set_edges({PAD, PAD, 1 - PAD, 1 - PAD}, 0);
    stage.set_deaf(true);
    _score.pin({1, 0}, {-6, 4});
    _score.set_pivot({1, 0});
    for (Control* const each : std::initializer_list<Control*>{&_hint, &_way_back, &_other_realm, &_back})
        each->set_pivot({0, 0});
    _hint.set_wraps();

    for (Button* const button : {&_way_back, &_other_realm})
        style_button(*button, TevUI::box(PLUM, GOLD, 2, 12, {24, 8}), pixel_font(), 17, GOLD_LABEL);
    _other_realm.set_least_size({0, 42});
    style_button(_back, TevUI::box({0, 0, 0, 0}, DAY_INK_SOFT, 2, 12, {18, 0}), nullptr, 15, DAY_INK);
    _back.set_least_size({92, 48});
    _way_back.pressed.connect([this] {
        _went_in = _full;
        closed();
    });
    _back.pressed.connect([this] { closed(); });
    _other_realm.pressed.connect([this] { another_realm_asked(); });

    const std::int64_t best = Text::to_int(BEST.get("runner", "high_score")).value_or(0);
    sim.high = static_cast<int>(std::clamp<std::int64_t>(best, 0, RunnerRules::SCORE_CAP));
    sim.body_height = stage.body_height();
    sim.crashed.connect([this](RunnerRules::Kind) { _save_best(); });
    set_full(false);
    set_stepping(true);
    _mirror();
}

void OfflineRunner::_save_best() {
    if (sim.score <= 0 || sim.score < sim.high) return;
    sim.high = sim.score;
    BEST.set_only("runner", "high_score", std::to_string(sim.high));
}

// A run that ends with the screen counts like any other.
void OfflineRunner::on_leave() {
    if (sim.state == RunnerSim::RUNNING) _save_best();
}

// --- Its room ---

Rect OfflineRunner::stage_rect(const glm::vec2& screen) {
    if (screen.y <= 0) return {{0, 0}, screen};
    const float aspect = std::clamp(screen.x / screen.y, MIN_ASPECT, MAX_ASPECT);
    const glm::vec2 size(std::min(screen.x, screen.y * aspect), std::min(screen.y, screen.x / aspect));
    return {(screen - size) / 2.0f, size};
}

Rect OfflineRunner::play_rect(const glm::vec2& screen) {
    const Rect band = stage_rect(screen);
    return {band.at + band.size * PAD, band.size * (1 - 2 * PAD)};
}

// Upright, words and buttons are larger. What the band has no room for then stands on the free page around it.
void OfflineRunner::on_resize() {
    constexpr float FROM_TOP = 10, BESIDE = 104, OFF = 12, LINE_HEIGHT = 20, LINES = 3;
    const float scale = TevForms::upright_scale(size());
    _band.set_rect(stage_rect(size()));
    const glm::vec2 margin = _band.size() * PAD;
    for (Control* const each :
         std::initializer_list<Control*>{&_score, &_over, &_again, &_hint, &_way_back, &_other_realm, &_back})
        each->set_scale(scale);
    _over.pin({0.5f, 0.5f}, glm::vec2(0, -12) * scale);
    _again.pin({0.5f, 0.5f}, glm::vec2(0, 16) * scale);

    const float line = LINE_HEIGHT * scale, wide = _band.size().x / scale;
    const bool has_room = line <= margin.y;
    _hint.set_text_align(TextAlign::CENTRE, has_room ? Align::CENTRE : Align::BEGIN);
    _hint.set_rect({{0, has_room ? _band.size().y - margin.y : _band.size().y + OFF},
                    {wide, has_room ? margin.y / scale : LINES * line / scale}});

    const float height = _way_back.least_size().y * scale;
    const float top = scale > 1 && height > margin.y ? -height - OFF : _full ? FROM_TOP : (margin.y - height) / 2;
    for (Button* const button : {&_back, &_other_realm}) button->set_position({margin.x, top});
    _way_back.set_position({margin.x + (_full ? BESIDE * scale : 0), top});
}

// --- The way in ---

void OfflineRunner::_offer_way_back(bool on) {
    _way_back.set_visible(on);
    _other_realm.set_visible(_is_elsewhere && !_full && !on);
}

void OfflineRunner::set_realm_back(bool on) {
    if (_full) return;
    _offer_way_back(on);
    _hint.set_text(on ? HINT_BACK : HINT_AWAY);
}

void OfflineRunner::set_full(bool on) {
    _full = on;
    _offer_way_back(false);
    _way_back.set_text(on ? "Go in" : "The realm is back");
    _way_back.set_least_size({0, on ? 48.0f : 42.0f});
    _back.set_visible(on);
    _hint.set_text(on ? HINT_FULL : HINT_AWAY);
    on_resize();
}

void OfflineRunner::set_place_open(bool on) {
    if (!_full) return;
    _offer_way_back(on);
    _hint.set_text(on ? HINT_ROOM : HINT_FULL);
}

// --- The run ---

void OfflineRunner::on_enter() {
    screen()->bind_action("jump", {Key::SPACE});  // no area may have done it yet
    screen()->listen(*this, [this](ScreenEvent& event) {
        const bool leaps = event.type == InputEvent::Type::KEY_DOWN && !event.repeat;
        if (!leaps || !shown() || is_covered() || !screen()->is_action(event, "jump")) return;
        event.take();
        sim.tap();
    });
    // Whoever plays by keys alone gets back, too.
    FullPanel::on_key(*this, Key::TAB, [this] {
        for (Button* const way_out : {&_way_back, &_other_realm, &_back})
            if (way_out->visible()) return way_out->focus();
    });
}

void OfflineRunner::on_hear(ScreenEvent& event) {
    if (event.is_key()) return;
    event.take();
    if (event.presses()) sim.tap();
}

void OfflineRunner::on_step(double seconds) {
    if (!paused) advance(std::min(seconds, MAX_STEP));
}

void OfflineRunner::advance(double seconds) {
    const double from = sim.distance;
    sim.step(seconds);
    if (sim.distance > from) stage.scroll(sim.distance - from);
    _turn_to_night(seconds);
    _mirror();
}

void OfflineRunner::debug_advance(double seconds, double step) {
    for (double done = 0; done < seconds; done += step) advance(step);
}

void OfflineRunner::_mirror() {
    stage.mirror();
    _tell_score();
    _over.set_visible(sim.state == RunnerSim::OVER);
    _again.set_visible(sim.state == RunnerSim::OVER);
    _hint.set_visible(sim.state != RunnerSim::RUNNING);
}

void OfflineRunner::_tell_score() {
    const std::array now{sim.high, sim.flashing() ? -1 : sim.shown_score};
    if (std::exchange(_told_score, now) == now) return;
    std::string score = sim.high > 0 ? "HI " + RunnerRules::format_score(sim.high) + "  " : "";
    if (!sim.flashing()) score += RunnerRules::format_score(sim.shown_score);
    _score.set_text(std::move(score));
}

void OfflineRunner::_turn_to_night(double seconds) {
    if (const double to = sim.night ? 1 : 0; to != _night_to) {
        _night_from = _night;
        _night_to = to;
        _night_sec = 0;
    }
    if (_night == _night_to) return;
    _night_sec += seconds;
    const double share = RunnerRules::night_ease(_night_sec / RunnerRules::NIGHT_FADE_SEC);
    _night = _night_sec < RunnerRules::NIGHT_FADE_SEC ? _night_from + (_night_to - _night_from) * share : _night_to;
    _show_night();
}

void OfflineRunner::_show_night() {
    const auto night = static_cast<float>(_night);
    _sky.set_visible(night > 0.001f);
    _page.set_opacity(1 - night);
    for (Label* const label : {&_score, &_over}) label->set_colour(DAY_INK.mixed(NIGHT_INK, night));
    for (Label* const label : {&_again, &_hint}) label->set_colour(DAY_INK_SOFT.mixed(NIGHT_INK_SOFT, night));
}
