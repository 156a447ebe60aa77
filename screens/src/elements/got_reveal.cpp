#include "screens/elements/got_reveal.h"

#include <algorithm>
#include <cmath>

#include "client/theme/tev_ui.h"
#include "screens/elements/element_card.h"
#include "screens/forms/tev_forms.h"
#include "screens/full_panel.h"

using namespace TevUI;

namespace {

constexpr int NOBODY = -2, POINTER = -1;

float ease_out(float t) { return 1 - (1 - t) * (1 - t) * (1 - t); }
float share(float age, float from, float seconds) { return std::clamp((age - from) / seconds, 0.0f, 1.0f); }

}  // namespace

GotReveal::GotReveal(std::unique_ptr<Control> card, std::string title, std::unique_ptr<Control> beside)
    : _room(make<Control>()),
      _title(_room.make<Label>(std::move(title), label_settings(pixel_font(), 26, GOLD_LABEL))),
      _sparks(_room.make<Control>()),
      _card(_room.add(std::move(card))),
      _finger(NOBODY) {
    fill();
    set_box(TevUI::box(SCRIM));
    set_pointer(Pointer::STOPS);
    _room.set_pivot({0, 0});
    _title.set_text_align(TextAlign::CENTRE);
    _title.set_wraps();
    shrink_to_fit(_title, 13);
    _sparks.fill();
    _sparks.set_drawing([this](Pen& pen) { _paint_sparks(pen); });
    pass_through(_card);
    _card.set_pivot({0, 0});
    if (beside) _beside = &_room.add(std::move(beside));
    set_stepping(true);
    _arrange();
}

GotReveal::Places GotReveal::places(const Sizes& sizes, float risen, float scrolled) {
    constexpr float ABOVE_AND_BELOW = 70, LEAST_SCALE = 0.5f, EDGE = 8, LOWERED = 12, HIDDEN = 20;
    const glm::vec2& screen = sizes.screen;
    Places made;
    made.scale = sizes.is_element
                     ? ElementCard::shown_scale(screen.y - UNDER_TITLE - MARGIN)
                     : std::min(CARD_SCALE, std::max(LEAST_SCALE, (screen.y - ABOVE_AND_BELOW) / sizes.card.y));
    made.card.size = sizes.card * made.scale;
    made.beside.size = sizes.beside;
    const bool is_below =
        sizes.beside.x > 0 && (screen.x + made.card.size.x) / 2 + SIDE_GAP + sizes.beside.x > screen.x - EDGE;
    const float height = made.card.size.y + (is_below ? sizes.beside.y + SIDE_GAP : 0);
    if (!sizes.is_element) made.overflow = std::max(0.0f, height + TOP_ROOM + BOTTOM_PAD - screen.y);
    const float rest = sizes.is_element ? UNDER_TITLE : (screen.y - height + made.overflow) / 2 + LOWERED;
    const float top = rest - std::clamp(scrolled, 0.0f, made.overflow);
    made.card.at = {(screen.x - made.card.size.x) / 2, glm::mix(screen.y + HIDDEN, top, ease_out(risen))};
    const glm::vec2 end = made.card.end();
    made.beside.at = is_below ? glm::vec2((screen.x - sizes.beside.x) / 2, end.y + SIDE_GAP)
                              : glm::vec2(end.x + SIDE_GAP, made.card.centre().y - sizes.beside.y / 2);
    return made;
}

void GotReveal::_arrange() {
    constexpr float EDGES = 16, TITLE_TOP = 28, TITLE_HEIGHT = 34;
    const glm::vec2 card = _card.least_size();
    const float widest = size().x / (card.x * CARD_SCALE + EDGES);
    const float scale = std::clamp(widest, 1.0f, TevForms::upright_scale(size()));
    _room.set_rect({{0, 0}, size() / scale});
    _room.set_scale(scale);
    const float risen = share(_age, 0, RISE_SECONDS);
    const Sizes sizes{_room.size(), card, _beside ? _beside->least_size() : glm::vec2(0),
                      dynamic_cast<ElementCard*>(&_card) != nullptr};
    const Places made = places(sizes, risen, _scrolled);
    _scrolled = std::clamp(_scrolled, 0.0f, made.overflow);
    _card.set_rect({made.card.at, sizes.card});
    _card.set_scale(made.scale);
    _title.set_rect({{0, TITLE_TOP}, {_room.size().x, TITLE_HEIGHT}});
    _title.set_opacity(share(_age, 0.2f, 0.3f));
    if (!_beside) return;
    _beside->set_rect(made.beside);
    _beside->set_opacity(ease_out(risen));
}

void GotReveal::on_enter() {
    for (const Key key : {Key::ESCAPE, Key::ENTER}) FullPanel::on_key(*this, key, [this] { _dismiss(); });
}

void GotReveal::on_step(double seconds) {
    _age += static_cast<float>(seconds);
    _arrange();
    _sparks.redraw();
    if (_age > RISE_SECONDS + SPARK_SECONDS) set_stepping(false);
}

void GotReveal::_paint_sparks(Pen& pen) const {
    constexpr float FROM = 60, WAY = 150, REACH = 7 * 0.7071f;
    const float gone = share(_age, RISE_SECONDS * 0.6f, SPARK_SECONDS);
    if (gone <= 0 || gone >= 1) return;
    const float reach = REACH * (1.2f - gone);
    for (int i = 0; i < SPARK_COUNT; ++i) {
        const float angle = 2 * PI * static_cast<float>(i) / SPARK_COUNT;
        const glm::vec2 at = pen.size() / 2.0f + glm::vec2(std::cos(angle), std::sin(angle)) * (FROM + WAY * gone);
        pen.polygon(
            {at - glm::vec2(0, reach), at + glm::vec2(reach, 0), at + glm::vec2(0, reach), at - glm::vec2(reach, 0)},
            GOLD.with_alpha(1 - gone));
    }
}

void GotReveal::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    constexpr float SLOP = 12;
    if (event.is_key()) return;
    event.take();
    if (event.echo) return;
    const int finger = event.is_touch() ? event.finger : POINTER;
    if (event.presses() && _finger == NOBODY) {
        _finger = finger;
        _at = event.at.y;
        _dragged = 0;
    }
    if (finger != _finger) return;
    if (event.type == TOUCH_MOVE || event.type == POINTER_MOVE) {
        const float by = event.at.y - std::exchange(_at, event.at.y);
        _dragged += std::abs(by);
        _scrolled -= by / _room.scale().y;
        if (_age >= RISE_SECONDS && !_is_dismissed) _arrange();
    }
    if (event.type != TOUCH_UP && event.type != TOUCH_CANCEL && event.type != POINTER_UP) return;
    _finger = NOBODY;
    if (event.type != TOUCH_CANCEL && _dragged < SLOP) _dismiss();
}

void GotReveal::_dismiss() {
    constexpr float DEAF_SECONDS = 0.35f;
    if (_age <= DEAF_SECONDS || std::exchange(_is_dismissed, true)) return;
    set_stepping(false);
    dismissed();
}
