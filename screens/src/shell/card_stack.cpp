#include "screens/shell/card_stack.h"

#include <algorithm>

#include "client/theme/element_db.h"
#include "client/theme/tev_ui.h"
#include "core/text.h"
#include "scene/platform.h"
#include "screens/elements/element_card.h"
#include "screens/forms/tev_forms.h"
#include "screens/hud/touch_look.h"
#include "screens/player_state.h"
#include "screens/spells/spell_book.h"
#include "screens/spells/spell_card.h"
#include "screens/spells/spell_fill_chooser.h"

using namespace TevUI;

namespace {

constexpr float ROUND_SIDE = 44, GLYPH_WIDTH = 2.5f;

void make_round(Button& button, const char* tip) {
    constexpr float ROUND = 999;
    button.set_least_size(glm::vec2(ROUND_SIDE));
    button.set_box(TevUI::box(PLUM.with_alpha(0.85f), GOLD, 2, ROUND));
    button.set_box(Button::State::OVER, TevUI::box(PLUM.with_alpha(0.95f), GOLD_LABEL, 2, ROUND));
    button.set_box(Button::State::DOWN, TevUI::box(PLUM, GOLD_LABEL, 2, ROUND));
    button.set_tip(tip);
    button.set_focusable(false);
}

void paint_back(Pen& pen, bool leads_to_card) {
    const glm::vec2 middle = pen.size() / 2.0f;
    if (leads_to_card)
        return pen.polyline({middle + glm::vec2(5, -8), middle + glm::vec2(-4, 0), middle + glm::vec2(5, 8)},
                            GOLD_LABEL, GLYPH_WIDTH);
    pen.line(middle - 7.0f, middle + 7.0f, GOLD_LABEL, GLYPH_WIDTH);
    pen.line(middle + glm::vec2(-7, 7), middle + glm::vec2(7, -7), GOLD_LABEL, GLYPH_WIDTH);
}

void paint_turn(Pen& pen) {
    constexpr float RADIUS = 11, FROM = glm::radians(-60.0f), TO = glm::radians(220.0f);
    const glm::vec2 middle = pen.size() / 2.0f;
    pen.arc(middle, RADIUS, FROM, TO, GOLD_LABEL, GLYPH_WIDTH);
    const glm::vec2 head = middle + RADIUS * glm::vec2(std::cos(FROM), std::sin(FROM));
    pen.polygon({head + glm::vec2(-6, -1), head + glm::vec2(1, -7), head + glm::vec2(3, 2)}, GOLD_LABEL);
}

}  // namespace

CardStack::CardStack(PlayerState& state)
    : FullPanel("CardStack"),
      _state(state),
      _board(make<Control>()),
      _back(_board.make<Button>()),
      _turn(_board.make<Button>()) {
    set_box(TevUI::box(SCRIM));
    set_visible(false);
    make_round(_back, "Back");
    make_round(_turn, "Turn the card");
    _back.marks.set("census", "card_back");
    _back.add(std::make_unique<Control>()).set_drawing([this](Pen& pen) { paint_back(pen, _cards.size() > 1); });
    _turn.add(std::make_unique<Control>()).set_drawing(paint_turn);
    _back.pin({1, 0}, {-CARD_MARGIN, CARD_MARGIN});
    _turn.pin({0, 0}, {CARD_MARGIN, CARD_MARGIN});
    _back.pressed.connect([this] { go_back(); });
    _turn.pressed.connect([this] {
        _is_turned = !_is_turned;
        _scroll = 0;
        _arrange();
    });
}

// --- What lies on it ---

void CardStack::show_element(int kw, const std::optional<glm::vec2>& from) {
    const std::string key = Text::format("element:%d", kw);
    const Element* const element = ElementDB::by_kw(kw);
    if (!element || _is_on_top(key)) return;
    Card made{key, true, &_board.make<ElementCard>(*element, !element->placeholder)};
    if (_state.knows(kw)) made.holding = &_board.add(_holding_panel(kw, element->name));
    _push(made, from);
}

std::unique_ptr<Control> CardStack::_holding_panel(int kw, const std::string& name) const {
    constexpr float WIDTH = 120;
    const int count = _state.inventory_count(kw);
    auto panel = std::make_unique<Panel>(TevUI::box(PLUM, GOLD, 2, 12, 14));
    panel->set_least_size({WIDTH, 0});
    Column& lines = panel->make<Column>(4);
    const auto add = [&lines](std::string words, const TextStyle& style) {
        Label& line = lines.make<Label>(std::move(words), style);
        line.set_text_align(TextAlign::CENTRE);
        line.set_wraps();
    };
    add("You have", label_settings(nullptr, 12, GOLD_LABEL));
    if (count > 0)
        add(std::to_string(count), label_settings(pixel_font(), 26, PANEL_TEXT));
    else
        add("no", label_settings(nullptr, 12, PANEL_TEXT));
    add(name, label_settings(nullptr, 13, PANEL_TEXT));
    return panel;
}

void CardStack::show_spell(const std::string& spell) {
    const std::string key = "spell:" + spell;
    if (_is_on_top(key)) return;
    SpellCard& card = _board.make<SpellCard>();
    card.cast_room = SpellBook::CAST_SIZE;
    card.laid_out.connect([this, &card, spell] {
        _add_cast(card, spell);
        if (!_cards.empty()) _arrange();
    });
    card.ingredient_requested.connect([this](int kw, const glm::vec2& at) { show_element(kw, at); });
    card.fill_requested.connect([this, &card, spell](int place) {
        SpellFillChooser& chooser = SpellFillChooser::open(*this, _state, spell, place, card.tile_rect(place));
        _chooser = chooser;
        chooser.chosen.connect(card, [this, spell, place](int kw) { _state.request_spell_fill(spell, place, kw); });
    });
    card.set_spell(spell, &_state);
    _state.inventory_changed.connect(card, [this, &card, spell] { card.set_spell(spell, &_state); });
    _push({key, false, &card}, {});
}

// On the card, so that it goes wherever that goes.
void CardStack::_add_cast(SpellCard& card, const std::string& spell) {
    Button& cast = card.add(TevForms::cast_button(
        _state.can_cast(spell), [this, spell] { cast_requested(std::string(spell)); }, SpellBook::CAST_SIZE,
        SpellBook::CAST_PX));
    cast.set_focusable(false);
    cast.set_rect(card.cast_rect());
}

void CardStack::_push(Card card, const std::optional<glm::vec2>& from) {
    if (_cards.empty()) {
        _is_turned = false;
        move_to_place(parent()->children().size() - 1);
        set_visible(true);
    }
    pass_through(*card.card);
    if (card.holding) pass_through(*card.holding);
    for (Button* const button : {&_turn, &_back}) button->move_to_place(_board.children().size() - 1);
    for (Card& below : _cards) below.from = _now(below);
    const std::size_t below = _cards.size();
    _cards.push_back(std::move(card));
    _scroll = 0;
    _risen = 0;
    _arrange();

    Card& top = _cards[below];
    constexpr float FROM_SCALE = 0.2f;
    top.from = from ? Place{_board.from_screen(*from), top.to.scale * FROM_SCALE} : top.to;
    _show_cards();
    tween("rise")->run(
        [this](float share) {
            _risen = share;
            _show_cards();
        },
        CARD_RISE_SEC, Curve::CUBIC_OUT);
}

void CardStack::go_back() {
    if (_cards.size() < 2) return close();
    _end_rise();
    for (Control* const part : {_cards.back().card, _cards.back().holding})
        if (part) part->set_visible(false), part->free_later();
    _cards.pop_back();
    _scroll = 0;
    _arrange();
}

void CardStack::close() {
    _end_rise();
    for (const Card& card : std::exchange(_cards, {}))
        for (Control* const part : {card.card, card.holding})
            if (part) part->free_later();
    if (_chooser) _chooser->free_later();
    _finger.reset();
    set_visible(false);
    closed();
}

// --- Where the cards lie ---

void CardStack::lay_out(const Rect& clear, float scale) {
    put(_board, clear, scale);
    _arrange();
}

void CardStack::_arrange() {
    if (_cards.empty()) return;
    const glm::vec2 room = _board.size(), inside = room - 2 * CARD_MARGIN;
    Card& top = _cards.back();
    const glm::vec2 size = top.card->least_size();
    bool fits = true;
    if (_is_turned) {
        top.to = {room / 2.0f, std::min(inside.y / size.x, inside.x / size.y)};
        _farthest = 0;
    } else {
        const std::size_t peeking = std::min(CARD_PEEK_LEVELS, _cards.size() - 1);
        const float above = -CARD_PEEK.y * static_cast<float>(peeking);
        const float scale = top.is_element ? ElementCard::shown_scale(inside.y - above) : CARD_SCALE;
        const float height = above + size.y * scale;
        fits = top.is_element || height + CARD_BOTTOM_PAD <= inside.y;
        _farthest = fits ? 0 : height + CARD_BOTTOM_PAD - inside.y;
        _scroll = std::clamp(_scroll, 0.0f, _farthest);
        const float begin = fits ? (room.y - height) / 2 : CARD_MARGIN - _scroll;
        top.to = {{room.x / 2, begin + above + size.y * scale / 2}, scale};
    }
    _place_under(top);
    _place_holding(top);
    _turn.set_visible(_is_turned || (!fits && Platform::current().touch_screen()));
    _back.inside()[0]->redraw();
    _show_cards();
}

// Their upper left corners are what peeks out.
void CardStack::_place_under(const Card& top) {
    const auto half = [this, &top](const Card& card) {
        const glm::vec2 size = card.card->least_size() * top.to.scale / 2.0f;
        return _is_turned ? glm::vec2(size.y, size.x) : size;
    };
    const glm::vec2 corner = top.to.centre - half(top);
    for (std::size_t level = 1; level < _cards.size(); ++level) {
        Card& card = _cards[_cards.size() - 1 - level];
        card.to = {corner + CARD_PEEK * static_cast<float>(level) + half(card), top.to.scale};
        card.card->set_visible(level <= CARD_PEEK_LEVELS);
        if (card.holding) card.holding->set_visible(false);
    }
    top.card->set_visible(true);
}

// Beside the card, or below it on a narrow screen.
void CardStack::_place_holding(const Card& top) const {
    if (!top.holding) return;
    top.holding->set_visible(!_is_turned);
    const glm::vec2 own = top.holding->least_size(), half = top.card->least_size() * top.to.scale / 2.0f;
    const glm::vec2& centre = top.to.centre;
    const float left = centre.x - half.x - HOLDING_GAP - own.x;
    top.holding->set_rect({left >= CARD_MARGIN ? glm::vec2(left, centre.y - own.y / 2)
                                               : glm::vec2(centre.x - own.x / 2, centre.y + half.y + HOLDING_GAP),
                           own});
}

CardStack::Place CardStack::_now(const Card& card) const {
    return {glm::mix(card.from.centre, card.to.centre, _risen), glm::mix(card.from.scale, card.to.scale, _risen)};
}

void CardStack::_show_cards() {
    for (const Card& card : _cards) {
        const Place at = _now(card);
        const glm::vec2 size = card.card->least_size();
        card.card->set_rect({at.centre - size / 2.0f, size});
        card.card->set_scale(at.scale);
        card.card->set_turn(_is_turned ? -PI / 2 : 0);
    }
}

void CardStack::_end_rise() {
    tween("rise")->stop();
    _risen = 1;
    _show_cards();
}

Rect CardStack::card_rect(std::size_t from_top) const {
    return _cards[_cards.size() - 1 - from_top].card->screen_rect();
}

// --- Taps and drags ---

void CardStack::on_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    constexpr float SLOP = 6;
    if (event.is_key()) return;
    event.take();
    if (event.echo) return;
    const int finger = TouchLook::finger_of(event);
    if (event.presses() && !_finger) {
        _end_rise();
        _finger = finger;
        _pressed_at = event.at;
        _pressed_scroll = _scroll;
        _is_dragged = false;
    }
    if (finger != _finger) return;
    if (event.type == TOUCH_MOVE || event.type == POINTER_MOVE) {
        const float down = event.at.y - _pressed_at.y;
        _is_dragged |= _farthest > 0 && std::abs(down) > SLOP;
        if (!_is_dragged) return;
        _scroll = _pressed_scroll - down / _board.scale().y;
        _arrange();
    }
    if (event.type != TOUCH_UP && event.type != POINTER_UP && event.type != TOUCH_CANCEL) return;
    _finger.reset();
    if (!_is_dragged && event.type != TOUCH_CANCEL) close();
}
