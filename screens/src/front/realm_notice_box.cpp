/*
 * Shows why a join was refused, counts down to the next try, and offers the ways on. tell() fills
 * the box and starts a timer of one second; each tick works out the time left from the clock, so
 * late ticks add no error. When the time is up it sends retry once and stops counting.
 */
#include "realm_notice_box.h"

#include <algorithm>

#include "client/link/realm_notice.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"

using namespace TevUI;

namespace {

BoxStyle look() {
    BoxStyle made = box(PLUM, GOLD, 2, 14, {16, 12});
    return drop_shadow(made, SCRIM.with_alpha(0.5f), 3);
}

void style_way(Button& button, bool leads) {
    BoxStyle made = leads ? box(PLUM, GOLD, 3, 12, {18, 0}) : box(PLUM_VEIL, GOLD, 2, 12, {16, 0});
    if (leads) drop_shadow(made, GOLD_OUTLINE, 3);
    style_button(button, made, leads ? pixel_font() : Font::standard(), leads ? 17 : 15,
                 leads ? GOLD_LABEL : PANEL_TEXT);
}

}  // namespace

RealmNoticeBox::RealmNoticeBox()
    : Panel(look()),
      _rows(make<Column>(8)),
      _words(_rows.make<Label>("", label_settings(nullptr, 15, PANEL_TEXT))),
      _countdown(_rows.make<Label>("", label_settings(nullptr, 12, GOLD_LABEL))),
      _ways(_rows.make<Grid>(3, glm::vec2(8, 8))),
      _again(_ways.make<Button>("Try again")),
      _other(_ways.make<Button>("Choose another realm")),
      _offline(_ways.make<Button>("Play offline")),
      _seconds(timer([this] { _tick(); })) {
    _words.set_wraps();
    for (Button* const way : {&_again, &_other, &_offline}) way->set_least_size({0, 48});
    _again.pressed.connect([this] { retry(); });
    _other.pressed.connect([this] { choose(); });
    _offline.pressed.connect([this] { run(); });
    // The other two get their looks in tell(), where the kind of refusal decides which one leads.
    style_way(_offline, false);
    set_visible(false);
}

void RealmNoticeBox::tell(const JoinRefusal& refusal, std::int64_t retry_at_ms) {
    _kind = RealmNotice::kind_of(refusal);
    _retry_at_ms = retry_at_ms;
    _words.set_text(RealmNotice::words_for(refusal));
    style_way(_again, _kind != "closed");
    style_way(_other, _kind == "closed");
    set_visible(true);
    // Ticks at once, or the old countdown would stand for a second.
    _tick();
    retry_at_ms < 0 ? _seconds->stop() : _seconds->start(1, true);
}

void RealmNoticeBox::set_columns(int count) {
    _ways.set_columns(count);
    for (Button* const way : {&_again, &_other, &_offline}) way->set_stretch(count == 1 ? 1 : 0);
}

void RealmNoticeBox::clear() {
    _kind.clear();
    stop_counting();
    set_visible(false);
}

void RealmNoticeBox::stop_counting() {
    _retry_at_ms = -1;
    _seconds->stop();
}

void RealmNoticeBox::_tick() {
    const std::int64_t left_ms = std::max<std::int64_t>(_retry_at_ms - Clock::now_ms(), 0);
    // Rounded up, so 0 comes only when the time is really over: 2001 ms shows 3, 1 ms shows 1. -1
    // means no countdown, and hides the line.
    const int left = _retry_at_ms < 0 ? -1 : static_cast<int>((left_ms + 999) / 1000);
    _countdown.set_text(RealmNotice::countdown_line(left));
    _countdown.set_visible(left >= 0);
    if (left == 0) later([this] { _try_in_time(); });
}

// Nobody is taken away from a screen that lies over this one: the next second asks again.
void RealmNoticeBox::_try_in_time() {
    // The call was put off, so the count may have been stopped in between.
    if (_retry_at_ms < 0 || is_covered()) return;
    // Stopped before the signal: a listener may call tell() with a new time, which stopping
    // afterwards would wipe out.
    stop_counting();
    retry();
}
