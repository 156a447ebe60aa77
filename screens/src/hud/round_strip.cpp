/*
 * Shows how a round stands: words, the guard's name, a health bar and a number. show hides the
 * strip for an empty record, otherwise lets the hollow's or the boss's view set the parts, and
 * then fits the words into the width the visible parts leave. Once a boss is beaten, the bar gives
 * way to a countdown that runs by itself between records, steered by _wakes_ms.
 */
#include "screens/hud/round_strip.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "client/rounds/boss_round.h"
#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/text.h"
#include "wrap_within.h"

using namespace TevUI;

namespace {

constexpr float PARTS_APART = 12;
constexpr Colour BAR_FILL = LEAF_BRIGHT, BAR_LOW{0.83f, 0.33f, 0.24f};

// Takes the name the round gives, else the element's own name, else the plain word "reward", so an
// unknown rewardKw still makes a sentence.
std::string reward_of(const Value& round) {
    const Element* const element = ElementDB::by_kw(int_of(round, "rewardKw"));
    return round["rewardName"].as_text(element ? element->name : "reward");
}

}  // namespace

RoundStrip::RoundStrip()
    : Panel(TevUI::box(PLUM, GOLD, 2, 10, {16, 8})),
      _row(make<Row>(PARTS_APART)),
      _words(_row.make<Label>("", label_settings(pixel_font(), 15, GOLD_LABEL))),
      _guard(_row.make<Label>("Tree", label_settings(nullptr, 12, PANEL_TEXT))),
      _track(_row.make<Control>()),
      _number(_row.make<Label>("", label_settings(pixel_font(), 12, GOLD_LABEL))) {
    set_name("RoundStrip");
    for (Control* const part :
         {static_cast<Control*>(&_words), static_cast<Control*>(&_guard), &_track, static_cast<Control*>(&_number)})
        part->set_align(Align::BEGIN, Align::CENTRE);
    _track.set_least_size({84, 11});
    _track.set_box(TevUI::box({0.1f, 0.08f, 0.14f}, GOLD_OUTLINE, 1, 999));
    _track.set_drawing([this](Pen& pen) {
        const Rect bar = Rect{{0, 0}, pen.size()}.grown(-1);
        // The fill is at least as wide as it is high, which leaves room for its round ends. In a
        // bar 82 by 9 a share of 0.05 would be 4.1 wide and is drawn 9 wide; a share of 0 draws
        // nothing.
        if (_share > 0)
            pen.box({bar.at, {std::max(bar.size.y, bar.size.x * _share), bar.size.y}},
                    TevUI::box(_fill, {0, 0, 0, 0}, 0, 999));
    });
    set_deaf(true);
    set_visible(false);
}

std::string RoundStrip::count_words(const Value& round) {
    const std::string brood = Text::first_upper(round["brood"].as_text("golems"));
    const std::int64_t stopped = int_of(round, "golemsStopped"), goal = int_of(round, "stopToWin");
    // Without a goal above zero only the count is told, as in "Stop Golems · 3" instead of "Stop
    // Golems · 3 / 10".
    if (goal <= 0) return Text::format("Stop %s · %d", brood.empty() ? "Golems" : brood, stopped);
    return Text::format("Stop %s · %d / %d", brood.empty() ? "Golems" : brood, stopped, goal);
}

void RoundStrip::show(const Value& round) {
    set_visible(round.size() > 0);
    if (!visible()) {
        // A negative time ends the countdown: the next _show_clock returns without starting
        // another wait.
        _wakes_ms = -1;
        return;
    }
    const bool is_boss = round["boss"].size() > 0;
    const glm::vec2& view = above()->size();
    const bool is_named = view.y > view.x && flag_of(round, "won");  // in the words, which need its room
    _guard.set_visible(!is_boss && !is_named);
    is_boss ? _show_boss(round) : _show_hollow(round);
    // Comes last, since it counts the parts that are visible now and the two views above switch
    // the track on or off.
    _fit();
}

void RoundStrip::set_room(float width) {
    _room = width;
    _fit();
}

void RoundStrip::_fit() {
    // Each visible part costs its least width and one gap. With 300 inside the margins, a track of
    // 84 and a number of 40 leave 300 - 96 - 52 = 152 for the words.
    float most = _room - box().margins.across();
    for (const Control* const part : {static_cast<const Control*>(&_guard), static_cast<const Control*>(&_track),
                                      static_cast<const Control*>(&_number)})
        if (part->visible()) most -= PARTS_APART + part->least_size().x;
    wrap_within(most, _words);
}

void RoundStrip::_show_hollow(const Value& round) {
    _wakes_ms = -1;
    // Only the last word is kept, so "Grove Tree" becomes "Tree", and "tree" within the sentence
    // for a won round.
    const std::string guard = Text::split(round["guard"].as_text("Grove Tree"), " ").back();
    _guard.set_text(guard);
    _words.set_text(flag_of(round, "won") ? Text::format("The hollow is safe · take the %s by the %s", reward_of(round),
                                                         Text::lower(guard))
                                          : count_words(round));
    _set_bar(int_of(round, "treeHp"), int_of(round, "treeHpMax", 1), BAR_FILL);
    // Has to follow _set_bar, which writes its own text into _number.
    if (flag_of(round, "resetting")) _number.set_text("fallen");
}

void RoundStrip::_show_boss(const Value& round) {
    const Value& boss = round["boss"];
    if (!BossRound::is_won(round)) {
        constexpr double LOW = 0.34;
        _wakes_ms = -1;
        _words.set_text(BossRound::name_of(boss));
        const std::int64_t hp = int_of(boss, "hp"), most = std::max<std::int64_t>(1, int_of(boss, "hpMax"));
        // Below 34 percent the bar changes colour: 33 of 100 is low, 35 of 100 isn't.
        return _set_bar(hp, most, static_cast<double>(hp) < LOW * static_cast<double>(most) ? BAR_LOW : BAR_FILL);
    }
    _words.set_text(BossRound::dead_line(boss));
    _track.set_visible(false);
    if (!round["resetInSec"].is_number()) return;
    constexpr std::int64_t JUMP_MS = 1500;  // it is told ten times a second, and never quite right
    const std::int64_t wakes_ms = Clock::now_ms() + Clock::ms_of(real_of(round, "resetInSec"));
    // Small differences are ignored so that the clock doesn't jitter. An estimate 400 ms off the
    // kept one changes nothing, one 2000 ms off replaces it.
    if (_wakes_ms < 0 || std::abs(wakes_ms - _wakes_ms) > JUMP_MS) _wakes_ms = wakes_ms;
    _show_clock();
}

void RoundStrip::_show_clock() {
    if (_wakes_ms < 0) return;
    _number.set_text(BossRound::clock(static_cast<double>(_wakes_ms - Clock::now_ms()) / 1000));
    // Asks for itself again after a second, so the clock goes on without a new record.
    tween("clock")->wait(1).then().call([this] { _show_clock(); });
}

void RoundStrip::_set_bar(std::int64_t now, std::int64_t most, const Colour& colour) {
    // Avoids a division by zero. Only the bar's share is clamped: 120 of 100 fills the bar but
    // still reads "120/100".
    most = std::max<std::int64_t>(1, most);
    _track.set_visible(true);
    _number.set_text(Text::format("%d/%d", now, most));
    const float share = std::clamp(static_cast<float>(now) / static_cast<float>(most), 0.0f, 1.0f);
    // The text is set each time, but the bar is drawn again only when its share or colour has
    // changed.
    if (share == _share && colour == _fill) return;
    _share = share;
    _fill = colour;
    _track.redraw();
}
