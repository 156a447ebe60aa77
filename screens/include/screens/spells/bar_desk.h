// Where the spell bar is arranged: its slots stand where the HUD has them, and signs are carried from the open page or
// from slot to slot. A press that goes nowhere is a tap.
#pragma once

#include <optional>
#include <string>

#include "client/spells/spell_bar_rules.h"
#include "ui/control.h"

class BarDesk final : public Control {
public:
    static constexpr float GHOST_LIFT = 28;  // over a finger, so that it doesn't cover what is carried

    BarDesk();

    void show(const SpellBarRules::Bar& bar, const std::string& open);  // and the spell whose page is open, or ""
    void place();                                                       // again, when the screen has changed
    Rect on_screen() const;                                             // around all slots
    Rect slot_rect(int slot) const;                                     // on the screen

    // What happens on the page, which is one large handle of its spell.
    void hear_page(ScreenEvent& event, const std::string& spell) { _hear(event, spell, true); }
    void cancel();
    bool carries_from_page() const { return _is_lifted && _press && _press->from < 0; }

    Signal<const SpellBarRules::Bar&> changed;  // by the player: it is not shown before it is so
    Signal<const std::string&> chosen;          // a slot was tapped
    Signal<const glm::vec2&> page_tapped;       // at this point of the screen
    Signal<> lifted;                            // something is carried from now on, or not any more
    Signal<> moved;                             // and goes somewhere

protected:
    void on_hear(ScreenEvent& event) override;

private:
    struct Press {
        std::string spell;  // "": of an empty slot
        int from = -1;      // the slot; -1: the page
        glm::vec2 at{0};
        bool by_finger = false;
    };

    void _hear(ScreenEvent& event, const std::string& spell, bool on_page);
    void _move(const glm::vec2& at);
    void _let_go(const glm::vec2& at);
    void _lift(const glm::vec2& at);
    float _scale() const;  // upright the bar is larger
    int _slot_at(const glm::vec2& at, float slack = 0) const;
    glm::vec2 _aim(const glm::vec2& at) const;
    void _paint(Pen& pen) const;
    void _paint_ghost(Pen& pen) const;

    SpellBarRules::Bar _bar;
    std::string _open;
    std::optional<Press> _press;
    bool _is_lifted = false, _has_moved = false;
    int _over = -1;  // the slot that is pointed at
    Handle<Control> _ghost;
};
