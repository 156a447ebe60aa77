// The spells at hand, at the right edge: a tap or a number key casts one, a long press shows its card. Each slot says
// whether the bag pays for its spell, and how often.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "client/spells/spell_bar_rules.h"
#include "screens/hud/long_press.h"
#include "ui/button.h"
#include "ui/images.h"
#include "ui/label.h"

class PlayerState;

class SpellBar final : public Control {
public:
    static constexpr double QUICK_HOLD_SECONDS = 0.45;

    explicit SpellBar(PlayerState* state);

    Signal<const std::string&> cast_requested;
    Signal<const std::string&> card_requested;

    void set_swimming(bool on);
    void set_placing(const std::string& spell);  // "": none is placed
    void rest(double seconds);                   // nothing can be cast until then
    bool is_resting() const;
    void pulse(const std::string& spell);  // so that the eye finds it

    bool is_lit(std::string_view spell) const;
    Button* button(std::string_view spell) const;  // nothing for one that is not on the bar
    float begins_beside(const Rect& what) const;   // both on the screen, whose edge it is where no spell stands
    void set_neighbour(const Control& above) { _neighbour = &above; }  // below which names stand

protected:
    void on_enter() override;
    void on_resize() override;

private:
    struct Slot {
        Button* button = nullptr;
        Image *sign = nullptr, *mark = nullptr, *catalyst = nullptr;
        Panel* badge = nullptr;
        Label* count = nullptr;
        Control* rest = nullptr;
        std::string spell;
        bool lit = false, placing = false, styled = false;
        LongPress presses;
    };
    void _build(Slot& slot);
    void _refresh();
    void _dress(Slot& slot, int place, const std::string& spell);
    void _light(Slot& slot, bool lit);
    void _press(Slot& slot);
    void _hear_key(ScreenEvent& event);
    void _show_name(const Slot& slot);

    PlayerState* _state;
    std::array<Slot, SpellBarRules::SLOTS> _slots;
    Control& _buttons;
    Panel& _name;
    Label& _name_words;
    const Control* _neighbour = nullptr;
    std::string _placing;
    bool _swims = false;
    std::int64_t _rests_until_ms = 0;
    float _rested = 1;  // how much of the rest is over
};
