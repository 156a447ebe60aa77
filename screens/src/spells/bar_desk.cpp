/*
 * Draws the spell bar at its place on the screen and lets signs be carried onto it, off it and
 * between its slots. A press is kept in _press, counts as a move after 8 px and ends in _let_go,
 * which reports a tap or the bar that a drop would give. _bar itself changes only in show, so
 * whoever hears changed has to hand the new bar back. Presses from the page come in through _hear
 * with on_page set. lifted fires both when a sign is taken up and when it is put down.
 */
#include "screens/spells/bar_desk.h"

#include "client/spells/spell_book_rules.h"
#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "screens/forms/tev_forms.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr int SLOTS = static_cast<int>(SpellBarRules::SLOTS);
constexpr float AROUND = 8, GHOST = 55, GHOST_ROOM = GHOST * 1.8f;

// Solid at the corners, whatever the sides are.
void outline(Pen& pen, const Rect& rect, const Colour& colour, float width, float dash) {
    constexpr float ROUND = 9;
    const glm::vec2 low = rect.at, high = rect.end();
    const auto side = [&](const glm::vec2& from, const glm::vec2& to) {
        dash > 0 ? pen.dashes(from, to, colour, width, dash) : pen.line(from, to, colour, width);
    };
    side({low.x + ROUND, low.y}, {high.x - ROUND, low.y});
    side({high.x, low.y + ROUND}, {high.x, high.y - ROUND});
    side({high.x - ROUND, high.y}, {low.x + ROUND, high.y});
    side({low.x, high.y - ROUND}, {low.x, low.y + ROUND});
    // The order matters: each arc begins a quarter turn after the one before, starting from the
    // right, with y growing downwards. So the lower right corner runs from 0 to 90 degrees and the
    // lower left from 90 to 180.
    const glm::vec2 corners[] = {
        high - ROUND, {low.x + ROUND, high.y - ROUND}, low + ROUND, {high.x - ROUND, low.y + ROUND}};
    for (int i = 0; const glm::vec2& corner : corners) {
        const float from = PI / 2 * static_cast<float>(i++);
        pen.arc(corner, ROUND, from, from + PI / 2, colour, width);
    }
}

}  // namespace

BarDesk::BarDesk() : Control("BarDesk") {
    set_pointer(Pointer::STOPS);
    set_drawing([this](Pen& pen) { _paint(pen); });
}

void BarDesk::show(const SpellBarRules::Bar& bar, const std::string& open) {
    if (bar == _bar && open == _open) return;
    _bar = bar;
    _open = open;
    redraw();
}

Rect BarDesk::slot_rect(int slot) const {
    const glm::vec2 view = screen() ? screen()->size() : Screen::DESIGN_SIZE;
    const Sides notches = screen() ? screen()->safe_insets() : Sides();
    const float scale = TevForms::upright_scale(view);
    // Laid out in unscaled units on the width that the notch leaves, then scaled back: 1000 wide
    // with 40 covered at scale 1.5 gives 640, and a slot at 500 there stands at 750.
    const Rect own = SpellBarRules::slot_rect(slot, (view - glm::vec2(notches.right, 0)) / scale);
    return {own.at * scale + glm::vec2(0, notches.top), own.size * scale};
}

Rect BarDesk::on_screen() const {
    // The first slot of the last column gives the upper left corner, slot 3 the lower right.
    const glm::vec2 low = slot_rect(SLOTS - SpellBarRules::SLOTS_PER_COLUMN).at, high = slot_rect(3).end();
    return {low, high - low};
}

void BarDesk::place() {
    const float scale = _scale();
    const Rect around = on_screen().grown(AROUND * scale);
    set_pivot({0, 0});
    set_scale(scale);
    // The size is divided by the scale because set_scale multiplies it again.
    set_rect({above()->from_screen(around.at), around.size / scale});
    redraw();
}

float BarDesk::_scale() const { return slot_rect(0).size.x / SpellBarRules::SLOT; }

int BarDesk::_slot_at(const glm::vec2& at, float slack) const {
    for (int slot = 0; slot < SLOTS; ++slot)
        if (slot_rect(slot).grown(slack).holds(at)) return slot;
    return -1;
}

// --- Carrying signs ---

void BarDesk::on_hear(ScreenEvent& event) {
    const int slot = event.is_key() ? -1 : _slot_at(event.at);
    _hear(event, slot < 0 ? "" : _bar[static_cast<std::size_t>(slot)], false);
}

// The first finger is heard as the pointer that it is too.
void BarDesk::_hear(ScreenEvent& event, const std::string& spell, bool on_page) {
    using enum InputEvent::Type;
    // Keys and the wheel are left for others; all else is taken, even if nothing comes of it.
    if (event.is_key() || event.type == WHEEL) return;
    event.take();
    if (event.type == TOUCH_CANCEL) return cancel();
    if (event.is_touch()) return;
    if (event.type == POINTER_DOWN && event.button == PointerButton::LEFT) {
        cancel();
        const int from = on_page ? -1 : _slot_at(event.at);
        // An empty slot may be pressed, though nothing can be carried from it; a press on the page
        // needs a spell.
        if (spell.empty() && from < 0) return;
        _press = Press{spell, from, event.at, event.echo};
        // From the page a sign lifts at once; from the bar it waits for the first real move.
        if (on_page) _lift(event.at);
    } else if (event.type == POINTER_MOVE) {
        _move(event.at);
    } else if (event.type == POINTER_UP && event.button == PointerButton::LEFT) {
        _let_go(event.at);
    }
}

glm::vec2 BarDesk::_aim(const glm::vec2& at) const {
    // For a finger the ghost is drawn higher up, and the slot under the ghost counts, not the one
    // under the finger.
    return at - glm::vec2(0, _press && _press->by_finger ? GHOST_LIFT * _scale() : 0);
}

void BarDesk::_lift(const glm::vec2& at) {
    _is_lifted = true;
    Control& ghost = above()->make<Control>("ghost");
    _ghost = ghost;
    ghost.set_drawing([this](Pen& pen) { _paint_ghost(pen); });
    ghost.set_rect({above()->from_screen(at) - GHOST_ROOM / 2, glm::vec2(GHOST_ROOM)});
    ghost.set_scale(_scale());
    redraw();
    lifted();
}

void BarDesk::_move(const glm::vec2& at) {
    constexpr float LIFT_PX = 8, DROP_SLACK = 5;
    if (!_press || _press->spell.empty()) return;
    if (!_has_moved) {
        // A tremble stays a tap: from (100, 100) to (105, 104) is about 6.4 px, below the 8
        // needed.
        if (glm::distance(at, _press->at) < LIFT_PX) return;
        _has_moved = true;
        moved();
    }
    if (!_is_lifted) _lift(at);
    if (_ghost) _ghost->set_position(above()->from_screen(at) - GHOST_ROOM / 2);
    if (const int over = _slot_at(_aim(at), DROP_SLACK); std::exchange(_over, over) != over) redraw();
}

void BarDesk::_let_go(const glm::vec2& at) {
    if (!_press) return;
    // The release may lie beyond the last move that was heard.
    _move(at);
    // Copied first, since cancel clears them; cancelled before the signals, so that their
    // listeners find nothing in hand.
    const Press press = *_press;
    const bool has_moved = _has_moved;
    const int over = _over;
    cancel();
    if (!has_moved) {
        if (press.from < 0)
            page_tapped(at);
        else if (!press.spell.empty())
            chosen(press.spell);
        return;
    }
    const SpellBarRules::Bar then = SpellBookRules::drop(_bar, press.spell, press.from, over);
    if (then != _bar) changed(then);
}

void BarDesk::cancel() {
    const bool was_lifted = std::exchange(_is_lifted, false);
    _press.reset();
    _has_moved = false;
    _over = -1;
    if (_ghost) _ghost->free_later();
    _ghost = nullptr;
    redraw();
    if (was_lifted) lifted();
}

// --- How it looks ---

void BarDesk::_paint(Pen& pen) const {
    constexpr float SIGN_INSET = 5, MARK = 20, RADIUS = 10;
    const float scale = _scale();
    // The desk's own corner in unscaled units: at scale 2 with the slots starting at 600 it is 300
    // - 8 = 292, so a slot at 600 is painted at 300 - 292 = 8.
    const glm::vec2 from = on_screen().at / scale - AROUND;
    for (int slot = 0; slot < SLOTS; ++slot) {
        const Rect held = slot_rect(slot), place{held.at / scale - from, held.size / scale};
        const std::string& spell = _bar[static_cast<std::size_t>(slot)];
        // The slot a sign was taken from shows it faintly until it is put down.
        const bool is_away = _is_lifted && _press && _press->from == slot;
        if (spell.empty()) {
            if (_is_lifted) pen.box(place, TevUI::box(GOLD.with_alpha(0.08f), {}, 0, RADIUS));
            outline(pen, place, TAB_INACTIVE.with_alpha(0.7f), 2, 6);
        } else {
            const Colour kind = SpellSigns::colour_of(spell), ground = PLUM.mixed({1, 1, 1, 1}, 0.06f);
            pen.box(place,
                    TevUI::box(ground.with_alpha(is_away ? 0.6f : 1), kind.with_alpha(is_away ? 0.35f : 1), 3, RADIUS));
            pen.picture(SpellSigns::small_sign_of(spell), place.grown(-SIGN_INSET),
                        Colour{1, 1, 1, is_away ? 0.3f : 1});
            if (const auto mark = is_away ? nullptr : SpellSigns::mark_of(spell))
                pen.picture(mark, {place.end() - MARK, glm::vec2(MARK)});
            if (!is_away && spell == _open) outline(pen, place.grown(4), GOLD, 2, 0);
        }
        if (slot != _over) continue;
        pen.box(place, TevUI::box(GOLD.with_alpha(0.18f), {}, 0, RADIUS));
        outline(pen, place.grown(1), GOLD, 3, 7);
    }
}

void BarDesk::_paint_ghost(Pen& pen) const {
    // The ghost is freed later, so it can still be painted after cancel has cleared the press.
    if (!_press) return;
    const glm::vec2 held = pen.size() / 2.0f;
    // The control's middle is where the pointer is; the sign hangs above it.
    const glm::vec2 middle = held - (_press->by_finger ? glm::vec2(0, GHOST_LIFT) : glm::vec2(8, 16));
    pen.circle(held, 14, GOLD.with_alpha(0.7f), 3);
    pen.disc(middle + glm::vec2(3, 6), GHOST / 2, {0, 0, 0, 0.28f});
    pen.turn_about(middle, glm::radians(-8.0f));
    pen.picture(SpellSigns::small_sign_of(_press->spell), {middle - GHOST / 2, glm::vec2(GHOST)});
    pen.turn_back();
}
