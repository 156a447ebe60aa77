/*
 * Shows the player's spells as buttons and turns taps, holds and number keys into requests to cast
 * or to open a card. Changes in the player's state lead to _refresh, which dresses each slot with
 * its spell and lights it by what can be afforded. Taps and keys both end in _press, which refuses
 * with a shake while the bar rests. Casting starts no rest here: rest has to be called for that.
 */
#include "screens/hud/spell_bar.h"

#include <utility>

#include "client/spells/spell_signs.h"
#include "client/theme/tev_ui.h"
#include "core/clock.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "screens/player_state.h"
#include "ui/screen.h"

using namespace TevUI;

namespace {

constexpr float SIGN_INSET = 4, MARK = 18;
constexpr double NAME_SEC = 1;

BoxStyle slot_look(const Colour& kind, bool lit, bool placing) {
    // Placing goes before lit and dim: such a slot turns gold whether or not it can be afforded.
    BoxStyle look = placing ? TevUI::box(GOLD, CREAM, 3, 14)
                            : TevUI::box(PLUM.with_alpha(lit ? 0.88f : 0.7f), kind.with_alpha(lit ? 1 : 0.38f), 2, 8);
    if (lit || placing) drop_shadow(look, GOLD_OUTLINE.with_alpha(0.9f), 3);
    return look;
}

}  // namespace

SpellBar::SpellBar(PlayerState* state)
    : Control("SpellBar"),
      _state(state),
      _buttons(make<Control>()),
      _name(make<Panel>(TevUI::box(PLUM, GOLD, 2, 999, {12, 5, 12, 6}))),
      _name_words(_name.make<Label>("", label_settings(nullptr, 13, PANEL_TEXT))) {
    fill();
    _buttons.fill();
    _name.set_deaf(true);
    _name.set_visible(false);
    // Done even without a state, since on_resize and begins_beside use the button of every slot.
    for (Slot& slot : _slots) _build(slot);
    if (!state) return;
    for (Signal<>* const signal : {&state->spells_changed, &state->inventory_changed, &state->spell_bar_changed})
        signal->connect(*this, [this] { _refresh(); });
    state->spell_fills_changed.connect(*this, [this](const std::string&) { _refresh(); });
    // The signals tell only of later changes, so the present state is read once here.
    _refresh();
}

void SpellBar::_build(Slot& slot) {
    Button& button = _buttons.make<Button>();
    slot.button = &button;
    button.set_visible(false);
    slot.sign = &button.make<Image>();
    slot.sign->fill(SIGN_INSET);
    slot.rest = &button.make<Control>();
    slot.rest->fill(2);
    slot.rest->set_drawing([this](Pen& pen) {
        const glm::vec2 size = pen.size();
        // The shade is drawn off from the top as _rested grows: at 0.25 the upper quarter is clear
        // and the rest still dark.
        pen.rect({{0, size.y * _rested}, {size.x, size.y * (1 - _rested)}}, PLUM.with_alpha(0.5f));
    });
    slot.mark = &button.make<Image>();
    slot.mark->set_rect({glm::vec2(-3), glm::vec2(MARK)});
    slot.badge = &button.make<Panel>(TevUI::box(CARD_BG.with_alpha(0.95f), GOLD_OUTLINE, 1, 5, {5, 1}));
    slot.badge->pin({1, 1}, {2, 2});
    slot.count = &slot.badge->make<Label>("", label_settings(nullptr, 11, INK));
    slot.catalyst = &button.make<Image>(SpellSigns::catalyst_mark());
    // Sticks out 3 beyond the slot's lower right corner, as the other mark does at the upper left.
    slot.catalyst->set_rect({glm::vec2(SpellBarRules::SLOT + 3 - MARK), glm::vec2(MARK)});
    slot.catalyst->set_opacity(0.75f);

    slot.presses.listen_to(button, QUICK_HOLD_SECONDS);
    // The handlers keep a reference to the slot, so the elements of _slots must stay where they
    // are in memory.
    slot.presses.tapped.connect([this, &slot] { _press(slot); });
    slot.presses.held.connect([this, &slot] {
        if (!slot.spell.empty()) card_requested(std::string(slot.spell));
    });
}

void SpellBar::on_enter() {
    screen()->listen(*this, [this](ScreenEvent& event) { _hear_key(event); });
}

void SpellBar::on_resize() {
    // Empty slots are placed too, so a spell that arrives later needs no new layout.
    for (int place = 0; const Slot& slot : _slots) slot.button->set_rect(SpellBarRules::slot_rect(place++, size()));
}

// --- What the slots show ---

void SpellBar::_refresh() {
    bool any = false;
    for (std::size_t i = 0; i < _slots.size(); ++i) {
        Slot& slot = _slots[i];
        // Relies on the state's bar having a place for each slot.
        const std::string& wanted = _state->spell_bar()[i];
        // A spell that stands in the bar but isn't owned leaves its slot empty; the state's bar
        // itself isn't changed.
        _dress(slot, static_cast<int>(i), _state->has_spell(wanted) ? wanted : "");
        if (slot.spell.empty()) continue;
        any = true;
        const bool free = _state->free_casting();
        const int casts =
            free ? 0 : SpellBarRules::casts_affordable(slot.spell, _state->inventory(), _state->fills_of(slot.spell));
        // Has to come before the badge and the census mark, which read slot.lit. Free casting
        // lights the slot though casts is 0, and hides the badge so that this 0 isn't seen.
        _light(slot, free || casts > 0);
        slot.count->set_text(SpellBarRules::count_text(casts));
        slot.badge->set_visible(slot.lit && !free);
        slot.catalyst->set_visible(!_state->catalyst_line(slot.spell).empty());
        slot.button->marks.set("census", Text::format("bar:%s:%s:%s", slot.spell, slot.lit ? "lit" : "dim",
                                                      free ? "free" : std::to_string(casts)));
    }
    // _hear_key looks at whether the buttons are shown, so hiding them for swimming silences the
    // keys as well.
    _buttons.set_visible(any && !_swims);
    if (_swims) _name.set_visible(false);
}

void SpellBar::_dress(Slot& slot, int place, const std::string& spell) {
    // Stores the new spell and compares the old one in one go; an unchanged slot keeps its
    // textures and tip.
    if (std::exchange(slot.spell, spell) == spell) return;
    // Forces _light to style the slot anew, since its colour depends on the spell even when lit
    // and placing stay the same.
    slot.styled = false;
    slot.button->set_visible(!spell.empty());
    if (spell.empty()) return;
    slot.button->set_tip(Text::format("%s (%d)", Spells::name_of(spell), place + 1));
    slot.sign->set_texture(SpellSigns::small_sign_of(spell));
    const auto mark = SpellSigns::mark_of(spell);
    slot.mark->set_texture(mark);
    slot.mark->set_visible(mark != nullptr);
    // A spell that arrives in the middle of a rest gets the shade as well.
    slot.rest->set_visible(is_resting());
}

void SpellBar::_light(Slot& slot, bool lit) {
    const bool placing = slot.spell == _placing;
    // _refresh runs at each change of the inventory, so the box and shader are touched only when
    // something differs.
    if (slot.styled && slot.lit == lit && slot.placing == placing) return;
    slot.styled = true;
    slot.lit = lit;
    slot.placing = placing;
    slot.button->set_box(slot_look(SpellSigns::colour_of(slot.spell), lit, placing));
    slot.sign->set_shader(lit ? nullptr : greyed());
    slot.sign->set_opacity(lit ? 1 : 0.55f);
    slot.mark->set_opacity(lit ? 1 : 0.55f);
}

void SpellBar::set_swimming(bool on) {
    _swims = on;
    if (_state) _refresh();
}

void SpellBar::set_placing(const std::string& spell) {
    _placing = spell;
    if (_state) _refresh();
}

bool SpellBar::is_lit(std::string_view spell) const {
    // Empty slots hold an empty name, so an empty question has to be kept from matching them.
    for (const Slot& slot : _slots)
        if (!spell.empty() && slot.spell == spell) return slot.lit;
    return false;
}

Button* SpellBar::button(std::string_view spell) const {
    for (const Slot& slot : _slots)
        if (!spell.empty() && slot.spell == spell) return slot.button;
    return nullptr;
}

float SpellBar::begins_beside(const Rect& what) const {
    // Stays at the bar's right edge if no filled slot shares any height with the given rect. Slots
    // that merely touch it don't count: one beginning at 150 isn't beside a rect that ends at 150.
    float left = screen_rect().end().x;
    for (const Slot& slot : _slots) {
        const Rect rect = slot.button->screen_rect();
        if (!slot.spell.empty() && rect.at.y < what.end().y && rect.end().y > what.at.y)
            left = std::min(left, rect.at.x);
    }
    return left;
}

// --- Presses ---

void SpellBar::_press(Slot& slot) {
    if (slot.spell.empty()) return;
    Button& button = *slot.button;
    const auto move = button.tween("press");
    // A refused press shows no name and sends no request. Whether the slot is lit isn't looked at,
    // so a dim one still asks for the cast.
    if (is_resting()) {
        // Four turns of 0.05 seconds follow one another, and the last brings the button upright
        // again.
        for (const float turn : {-0.12f, 0.1f, -0.06f, 0.0f}) move->to(Drive::turn(button), turn, 0.05).then();
        return;
    }
    button.set_scale(0.88f);
    move->to(Drive::scale(button), glm::vec2(1), 0.16, Curve::BACK_OUT);
    _show_name(slot);
    // Sends a copy, because whoever answers may cause a _refresh that changes slot.spell during
    // the call. The card request does the same.
    cast_requested(std::string(slot.spell));
}

// Not behind a question, a card or the dark: who types there doesn't mean the bar.
void SpellBar::_hear_key(ScreenEvent& event) {
    if (event.type != InputEvent::Type::KEY_DOWN || event.repeat || !_buttons.shown()) return;
    const int place = SpellBarRules::key_slot(event.key);
    if (place < 0) return;
    Slot& slot = _slots[static_cast<std::size_t>(place)];
    if (slot.spell.empty() || slot.button->is_covered()) return;
    // Taken only once the slot is known to answer; a key for an empty or covered slot is left to
    // others.
    event.take();
    _press(slot);
}

void SpellBar::_show_name(const Slot& slot) {
    constexpr float APART = 10;
    // The name goes left of the leftmost filled slot, at the height of the pressed one. With that
    // slot at 600 and a name 90 wide, it begins at 600 - 10 - 90 = 500.
    float left = size().x;
    for (const Slot& other : _slots)
        if (!other.spell.empty()) left = std::min(left, other.button->rect().at.x);
    _name_words.set_text(std::string(Spells::name_of(slot.spell)));
    const glm::vec2 own = _name.least_size();
    glm::vec2 at{left - APART - own.x, slot.button->rect().centre().y - own.y / 2};
    if (_neighbour && _neighbour->shown()) {
        const glm::vec2 end = from_screen(_neighbour->screen_rect().end());
        // Moved down only if it would begin left of the neighbour's right edge, and then to at
        // least APART below it.
        if (at.x < end.x) at.y = std::max(at.y, end.y + APART);
    }
    _name.set_position(at);
    _name.set_visible(true);
    // An earlier name may have been caught halfway through its fade.
    _name.set_opacity(1);
    _name.tween("name")->wait(NAME_SEC).then().to(Drive::opacity(_name), 0.f, 0.25).then().call([this] {
        _name.set_visible(false);
    });
}

void SpellBar::pulse(const std::string& spell) {
    Button* const which = button(spell);
    // An empty name, or a spell that isn't in the bar, has no button to pulse.
    if (!which) return;
    which->tween("pulse")
        ->to(Drive::scale(*which), glm::vec2(1.2f), 0.3, Curve::SINE_OUT)
        .then()
        .to(Drive::scale(*which), glm::vec2(1), 0.3, Curve::SINE_IN)
        .loop(4);
}

// --- Rest ---

bool SpellBar::is_resting() const { return Clock::now_ms() < _rests_until_ms; }

void SpellBar::rest(double seconds) {
    // Zero or less leaves a rest that is already running as it is; any other value replaces it,
    // even with a shorter one.
    if (seconds <= 0) return;
    // The clock decides whether presses are refused. The tween below only draws the shade, so the
    // two are kept apart but get the same length.
    _rests_until_ms = Clock::now_ms() + Clock::ms_of(seconds);
    _rested = 0;
    for (const Slot& slot : _slots) slot.rest->set_visible(true);
    tween("rest")
        ->run(
            [this](float share) {
                _rested = share;
                for (const Slot& slot : _slots) slot.rest->redraw();
            },
            seconds)
        .then()
        .call([this] {
            for (const Slot& slot : _slots) slot.rest->set_visible(false);
        });
}
