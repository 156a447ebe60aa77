/*
 * Runs what the fight cards share: slabs with the fighters' portraits, big words, a dimmed ground
 * and passing streaks. On entering, the card lays itself out and asks each slab for its picture;
 * its motion begins when the slabs have reported, or after a short wait without them. From then on
 * each step poses the parts by the time passed, through the _lay_out and _pose of the concrete
 * card, until the card has faded and frees itself.
 */
#include "screens/arena/fight_card.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/stage/portrait.h"
#include "client/theme/tev_ui.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr double PICTURE_WAIT_SEC = 0.35, DIM_SEC = 0.18, LIFT_SEC = 0.3;
constexpr float DIM_ALPHA = 0.86f;
constexpr Colour SLAB_TINT_LEFT = PINK, SLAB_TINT_RIGHT = SKY;  // the player's own side, and the other's
constexpr std::size_t NAME_CHARS = 18;
constexpr Colour ROSE = rgb(0xed93b1);

// A negative speed runs to the left. Speeds are crossings per second, and the phase is the share
// of a crossing already done at the start.
struct Streak {
    float at, length;  // shares of the band's height and of the width
    float thick, speed, phase;
    Colour colour;
};
constexpr Streak STREAKS[] = {
    {0.08f, 0.34f, 3, 0.62f, 0.10f, GOLD.with_alpha(0.75f)}, {0.20f, 0.22f, 2, -0.48f, 0.55f, CREAM.with_alpha(0.6f)},
    {0.33f, 0.46f, 5, 0.40f, 0.72f, ROSE.with_alpha(0.55f)}, {0.45f, 0.28f, 2, -0.74f, 0.24f, GOLD.with_alpha(0.8f)},
    {0.57f, 0.38f, 4, 0.83f, 0.38f, CREAM.with_alpha(0.5f)}, {0.70f, 0.30f, 3, -0.56f, 0.86f, ROSE.with_alpha(0.7f)},
    {0.82f, 0.42f, 2, 0.52f, 0.05f, GOLD.with_alpha(0.65f)}, {0.94f, 0.24f, 4, -0.66f, 0.47f, CREAM.with_alpha(0.45f)},
};

const Colour& tint_of(bool left) { return left ? SLAB_TINT_LEFT : SLAB_TINT_RIGHT; }
Colour ground_of(bool left) { return PLUM.mixed(tint_of(left), 0.1f); }

void paint_slab(Pen& pen, bool left, float foot) {
    const float w = pen.size().x, h = pen.size().y - foot, lean = 0.14f * w;
    const Pen::Points outer = left ? Pen::Points{{lean, 0}, {w, 0}, {w - lean, h}, {0, h}}
                                   : Pen::Points{{0, 0}, {w - lean, 0}, {w, h}, {lean, h}};
    Pen::Points inner = outer;
    // Each corner moves a tenth of the way to the middle, which leaves the plum rim between the
    // gold and the tinted line.
    for (glm::vec2& point : inner) point = glm::mix(point, glm::vec2(w, h) / 2.0f, 0.1f);
    pen.polygon(outer, PLUM);
    pen.polygon(inner, ground_of(left));
    pen.polyline(inner, tint_of(left), 2, true);
    pen.polyline(outer, GOLD, 3, true);
}

void paint_outline(Pen& pen) {
    constexpr int POINTS = 25;
    const glm::vec2& size = pen.size();
    const Colour shade = PANEL_TEXT.with_alpha(0.2f);
    pen.disc({0.5f * size.x, 0.36f * size.y}, 0.16f * size.x, shade);
    Pen::Points shoulders;
    for (int i = 0; i < POINTS; ++i) {
        // From PI to 2 * PI the sine is zero or below, so the arc rises from the foot of the
        // picture to 0.58 of its height and comes down again; the polygon closes along the foot.
        const float angle = PI + PI * static_cast<float>(i) / (POINTS - 1);
        shoulders.push_back({(0.5f + 0.34f * std::cos(angle)) * size.x, (1 + 0.42f * std::sin(angle)) * size.y});
    }
    pen.polygon(shoulders, shade);
}

}  // namespace

float FightMotion::ease_out_back(float share) {
    const float left = share - 1;
    // Starts at 1 - 2.4 + 1.4 = 0 and ends at 1, but runs past it on the way, to about 1.07 at a
    // share of 0.61. Whatever is placed by it overshoots and settles back.
    return 1 + 2.4f * left * left * left + 1.4f * left * left;
}

float FightMotion::ease_out(float share) { return 1 - (1 - share) * (1 - share); }

// --- A fighter ---

FighterSlab::FighterSlab(const Fighter& fighter, bool left, float foot)
    : Control("Slab"),
      name(TevUI::truncate(fighter.name, NAME_CHARS)),
      _look(fighter.look),
      _is_known(fighter.is_known),
      _left(left),
      _picture(make<Image>()),
      _outline(make<Control>("Outline")) {
    set_drawing([left, foot](Pen& pen) { paint_slab(pen, left, foot); });
    _outline.set_drawing(paint_outline);
    _picture.set_visible(false);
}

void FighterSlab::place_picture(float side, float top) {
    const Rect box{{(size().x - side) / 2, top}, glm::vec2(side)};
    _picture.set_rect(box);
    _outline.set_rect(box);
}

Colour FighterSlab::ground() const { return ground_of(_left); }

void FighterSlab::ask_picture(float box) {
    // An unknown fighter reports at once, so that the card doesn't wait for a picture nobody asked
    // for.
    if (!_is_known) return _take(nullptr, _eyes);
    // The picture is rendered for the screen's real pixels, within limits: a box of 150 at a
    // screen scale of 3 counts as 2.5 and asks for 375.
    const float finest = std::clamp(screen()->scale(), 1.0f, 2.5f);
    const int px = std::clamp(static_cast<int>(std::lround(box * finest)), 128, 512);
    // The picture may come after the card has gone, so the slab is held by a handle and looked up
    // again.
    Portrait::render(*this, _look, px, _left, [slab = Handle<FighterSlab>(*this)](const Portrait::Picture& told) {
        if (slab) slab->_take(told.texture, told.eyes);
    });
}

// Without a texture the outline stays and the old eye height is kept, but the slab still reports,
// as the card counts reports and not pictures.
void FighterSlab::_take(const std::shared_ptr<Texture>& texture, float eyes) {
    if (texture) {
        _eyes = eyes;
        _picture.set_texture(texture);
    }
    _picture.set_visible(texture != nullptr);
    _outline.set_visible(!texture);
    reported();
}

// --- The card ---

FightCard::FightCard(const char* name, std::int64_t ms)
    : Control(name),
      _lasts_sec(static_cast<double>(ms) / 1000),
      _dim(make<Control>("Dim")),
      _streaks(make<Control>("Streaks")) {
    fill();
    set_pointer(Pointer::STOPS);
    _dim.fill();
    _dim.set_box(TevUI::box(PLUM));
    _dim.set_opacity(0);
    _streaks.fill();
    _streaks.set_drawing([this](Pen& pen) { _paint_streaks(pen); });
    set_stepping(true);
}

FighterSlab& FightCard::_add_slab(const Fighter& fighter, bool left, float foot) {
    FighterSlab& slab = make<FighterSlab>(fighter, left, foot);
    _slabs.push_back(&slab);
    slab.reported.connect(*this, [this] {
        ++_reported;
        // The eye height comes with the picture, so the parts are laid out once more; before the
        // card is in the scene, on_enter does that.
        if (in_scene()) on_resize();
    });
    return slab;
}

Label& FightCard::_add_words(std::string text) {
    TextStyle style = label_settings(pixel_font(), 40, GOLD);
    style.outline_colour = GOLD_OUTLINE;
    style.shadow = {0, 0, 0, 0.5f};
    style.shadow_offset = {0, 5};
    Label& words = make<Label>(std::move(text), style);
    words.set_text_align(TextAlign::CENTRE, Align::CENTRE);
    words.set_opacity(0);
    return words;
}

void FightCard::on_enter() {
    // Must come before the pictures are asked for, since _lay_out sets _picture_px.
    on_resize();
    for (FighterSlab* const slab : _slabs) slab->ask_picture(_picture_px);
}

void FightCard::on_resize() {
    _lay_out(size().x > 0 ? size() : Screen::DESIGN_SIZE);
    // Posing again at the last time shown keeps a resized card from jumping.
    _pose(_now);
}

void FightCard::lift() {
    // Runs once, whether a caller or the end of the time comes first, so finished is sent a single
    // time.
    if (std::exchange(_is_lifted, true)) return;
    _has_begun = true;
    // Leaves just the fade: lifted at 1.0 s of 3 s, the card ends at 1.3 s. A card still waiting
    // for its pictures begins now and fades from zero.
    _lasts_sec = std::min(_lasts_sec, _since + LIFT_SEC);
    set_deaf(true);
    finished();
}

void FightCard::freeze_at(double seconds) {
    _is_frozen = _has_begun = true;
    _now = _since = seconds;
    _dim.set_opacity(DIM_ALPHA);
    _pose(seconds);
    _streaks.redraw();
}

void FightCard::on_step(double seconds) {
    if (_is_frozen) return;
    _age += seconds;
    _dim.set_opacity(DIM_ALPHA * static_cast<float>(std::min(_age / DIM_SEC, 1.0)));
    // Counted before _has_begun is settled below, so the first frame of the motion is posed at
    // zero and no waiting time slips in. The dimming runs on _age and doesn't wait.
    if (_has_begun) _since += seconds;
    _has_begun = _has_begun || _reported == _slabs.size() || _age >= PICTURE_WAIT_SEC;
    if (!_has_begun) return;
    _now = _since;
    _pose(_since);
    _streaks.redraw();
    const double left_sec = _lasts_sec - _since;
    set_opacity(static_cast<float>(std::clamp(left_sec / LIFT_SEC, 0.0, 1.0)));
    if (left_sec > 0) return;
    set_stepping(false);
    lift();
    free_later();
}

void FightCard::_land(Label& words, double seconds, double seconds_long, float from_scale) {
    // Times before the start clamp to 0, which keeps the words invisible. Halfway from a scale of
    // 1.7, ease_out gives 0.75 and the scale is 1.7 - 0.7 * 0.75 = 1.175.
    const float share = static_cast<float>(std::clamp(seconds / seconds_long, 0.0, 1.0));
    words.set_opacity(share);
    words.set_scale(from_scale - (from_scale - 1) * FightMotion::ease_out(share));
}

void FightCard::_paint_streaks(Pen& pen) const {
    if (!_has_begun) return;
    const float width = pen.size().x;
    for (const Streak& streak : STREAKS) {
        const float length = streak.length * width;
        const double turns = _since * streak.speed + streak.phase;
        // The part after floor lies from 0 up to 1 for negative turns too: -0.3 gives 0.7. The
        // path is longer than the band by the streak's own length, so a streak enters and leaves
        // whole.
        const float x = static_cast<float>(turns - std::floor(turns)) * (width + length) - length;
        const float y = _band.top + streak.at * _band.height;
        const Colour& clear = streak.colour.with_alpha(0);
        const bool right = streak.speed > 0;  // the bright end runs ahead
        pen.rect({{x, y}, {length, streak.thick}}, right ? clear : streak.colour, right ? streak.colour : clear,
                 right ? streak.colour : clear, right ? clear : streak.colour);
    }
}
