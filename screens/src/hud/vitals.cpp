/*
 * Shows health as a heart, a bar and a number in a pill, with a bar for stamina below that comes
 * up only when some is spent. With a player state it follows that state's signals; without one the
 * setters drive it. Setting health remembers the share before, and pulse_health uses that to let
 * the lost part stand in red and then shrink. Both bars are drawn by the same polygon.
 */
#include "screens/hud/vitals.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/effects/hurt_fx.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "screens/elements/model_picture.h"
#include "screens/player_state.h"

using namespace TevUI;

namespace {

constexpr float HEART = 24, TRACK_WIDTH = 80, HEALTH_HEIGHT = 13, STAMINA_HEIGHT = 7, EDGE = 2, GAP = 8;
constexpr Sides PILL_MARGINS{7, 5, 12, 5};
constexpr Colour HEALTH_TOP = rgb(0xa4dd90), HEALTH_FOOT = LEAF_BRIGHT;
constexpr double PULSE_SEC = 0.5, RED_SEC = 0.2, EDGE_SEC = 0.25;

// A share of a bar with round ends, from its left.
void fill_bar(Pen& pen, float share, const Colour& top, const Colour& foot) {
    constexpr int ROUND = 8;
    const Rect bar = Rect{{0, 0}, pen.size()}.grown(-EDGE);
    const float radius = bar.size.y / 2, edge = bar.at.x + bar.size.x * share;
    if (share <= 0) return;
    Pen::Points points;
    std::vector<Colour> colours;
    // Goes down the left end and back up the right one in 18 points. Step 8 is the foot of the
    // left end and step 9 the foot of the right, both at half a turn, which is why the right side
    // counts one less.
    for (int i = 0; i <= 2 * ROUND + 1; ++i) {
        const bool right = i > ROUND;
        const float turn = static_cast<float>(i - (right ? 1 : 0)) * std::acos(-1.0f) / ROUND;
        const glm::vec2 round(-std::sin(turn), -std::cos(turn));
        const float middle = right ? bar.end().x - radius : bar.at.x + radius;
        // Points past the edge are pulled back to it, which cuts the bar straight: one 76 wide
        // from x 2 ends at 40 for a share of 0.5.
        points.push_back({std::min(middle + round.x * radius, edge), bar.centre().y + round.y * radius});
        // Mixed by height, from top at the upper rim to foot at the lower.
        colours.push_back(top.mixed(foot, (round.y + 1) / 2));
    }
    pen.polygon(points, colours);
}

std::unique_ptr<Control> track(float height, std::function<void(Pen&)> fill) {
    auto track = std::make_unique<Control>();
    track->set_least_size({TRACK_WIDTH, height});
    track->set_align(Align::BEGIN, Align::CENTRE);
    track->set_box(box(PLUM, GOLD_OUTLINE, EDGE, 999));
    track->set_drawing(std::move(fill));
    return track;
}

BoxStyle pill_look() {
    BoxStyle look = box(CARD_BG, GOLD_OUTLINE, 3, 999, PILL_MARGINS);
    drop_shadow(look, GOLD_OUTLINE.with_alpha(0.45f), 3);
    return look;
}

}  // namespace

Vitals::Vitals(PlayerState* state)
    : Column(6),
      _pill(make<Panel>(pill_look())),
      _health_line(_pill.make<Row>(GAP)),
      _heart(_health_line.make<ModelPicture>("items/heart", HurtFx::RED, 48)),
      _health_bar(_health_line.add(track(HEALTH_HEIGHT, [this](Pen& pen) { _paint_health(pen); }))),
      _number(_health_line.make<Label>("", label_settings(pixel_font(), 13, GOLD_OUTLINE))),
      _breath(make<Row>()),
      _breath_bar(_breath.add(track(STAMINA_HEIGHT, [this](Pen& pen) { _paint_stamina(pen); }))) {
    set_position(TOP_LEFT_AT);
    _pill.set_align(Align::BEGIN, Align::BEGIN);
    _heart.set_least_size(glm::vec2(HEART));
    _number.set_align(Align::BEGIN, Align::CENTRE);
    // 7 + 24 + 8 = 39, the pill's margin, the heart and the gap.
    _breath.set_margins({PILL_MARGINS.left + HEART + GAP, 0, 0, 0});  // its bar begins below the other
    _breath.set_visible(false);
    // Starts clear as well as hidden, so the first fade comes up from nothing.
    _breath.set_opacity(0);
    if (!state) return;
    state->health_changed.connect(*this, [this](int current, int most) { set_health(current, most); });
    state->stamina_changed.connect(*this, [this](double fraction) { set_stamina(fraction); });
    // The signals tell only of changes, so the present values are read once here.
    set_health(state->health(), state->health_max());
    set_stamina(state->stamina());
}

// --- Health ---

void Vitals::set_health(int current, int most) {
    _number.set_text(Text::format("%d/%d", current, most));
    // Keeps the share before this call in _was. pulse_health reads it, so it has to come after the
    // set_health it belongs to.
    _was = std::exchange(_health, std::clamp(static_cast<float>(current) / static_cast<float>(most), 0.f, 1.f));
    _health_bar.redraw();
}

void Vitals::_paint_health(Pen& pen) const {
    // The red goes below and the health over it, so only the part between the two shows.
    if (_lost > _health) fill_bar(pen, _lost, HurtFx::RED, HurtFx::RED);
    fill_bar(pen, _health, HEALTH_TOP, HEALTH_FOOT);
}

void Vitals::pulse_health(bool again) {
    const auto pulse = tween("pulse");
    // The longer one stays when a second blow lands while the first is still shrinking.
    _lost = std::max(_lost, _was);
    _heart.set_scale(1.4f);
    _heart.set_tint({1, 0.55f, 0.5f});

    const float from = _lost;
    // The red stands for 0.2 s, then shrinks for 0.3 s. From 1 down to a health of 0.7, half way
    // is 0.85. Health is read at each step, so a later change is still met at the end.
    pulse->run(
        [this, from](float share) {
            _lost = from + (_health - from) * share;
            _health_bar.redraw();
        },
        PULSE_SEC - RED_SEC, Curve::QUAD_IN, RED_SEC);
    const auto edge = [this](float share) {
        BoxStyle look = pill_look();
        look.border = HurtFx::RED.mixed(GOLD_OUTLINE, share);
        _pill.set_box(look);
    };
    // Red at once, since the run below begins only after 0.1 s; it then takes 0.15 s to turn back
    // to gold.
    edge(0);
    pulse->run(edge, 0.6 * EDGE_SEC, Curve::LINEAR, 0.4 * EDGE_SEC)
        .to(Drive::scale(_heart), glm::vec2(1), 0.3, Curve::BACK_OUT)
        .to(Drive::tint(_heart), Colour(), PULSE_SEC);

    // A shake cut short could leave the panel aside, so it goes home first, even when no new shake
    // follows.
    set_position(TOP_LEFT_AT);
    if (again) return;
    // Ends on 0, so the last of the four steps brings the panel home after 0.12 s.
    constexpr float SHAKE[] = {2, -2, 1, 0};
    constexpr double STEP_SEC = 0.03;
    double begins = 0;
    for (const float by : SHAKE) {
        pulse->to(Drive::position(*this), TOP_LEFT_AT + glm::vec2(by, 0), STEP_SEC, Curve::LINEAR, begins);
        begins += STEP_SEC;
    }
}

// --- Breath ---

Colour Vitals::stamina_colour(double fraction) {
    const auto spent = static_cast<float>(std::clamp(1 - fraction, 0.0, 1.0));
    // The square holds the green longer: at half the stamina it is a quarter of the way to orange,
    // at a tenth 0.81.
    return rgb(0x6fbf5c).mixed(rgb(0xe8a33a), spent * spent);
}

void Vitals::set_stamina(double fraction) {
    _stamina = std::clamp(fraction, 0.0, 1.0);
    _breath_bar.redraw();
    _show_stamina();
}

void Vitals::_paint_stamina(Pen& pen) const {
    const Colour colour = stamina_colour(_stamina);
    fill_bar(pen, static_cast<float>(_stamina), colour, colour);
}

void Vitals::_show_stamina() {
    constexpr double FULL = 0.999, FADE_SEC = 0.25;
    const bool wanted = _stamina < FULL;
    // Only a change starts a fade, so the many small steps of stamina don't begin it anew.
    if (std::exchange(_breath_wanted, wanted) == wanted) return;
    // Must be visible before the fade in; hiding has to wait until the fade out is done.
    if (wanted) _breath.set_visible(true);
    _breath.tween("fade")->to(Drive::opacity(_breath), wanted ? 1.f : 0.f, FADE_SEC).then().call([this] {
        // Reads the wish as it is when the fade ends, not as it was at the start.
        _breath.set_visible(_breath_wanted);
    });
}
