// The bag, the spell book and the cauldron, at the left edge: each comes once the player has something for it. Held, a
// button says its name.
#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "screens/hud/long_press.h"
#include "ui/button.h"

class PlayerState;

class ActionButtons final : public Control {
public:
    static constexpr float ACTION_LEFT = 14, ACTION_SIZE = 52;
    static constexpr double HOLD_SECONDS = 0.26;

    explicit ActionButtons(PlayerState* state);

    Signal<std::string_view> pressed;  // "ingredients", "spells" or "cauldron"
    void set_swimming(bool on);

    Control* button(std::string_view key) const;  // also while it is hidden
    void bump(std::string_view key);              // something has come into it
    void shake_button(std::string_view key);      // there is no room in it

    // The pictures on them, which panels show, too. In a circle of that width.
    static std::unique_ptr<Control> make_icon(std::string_view key, float scale = 1);
    static void paint_sack(Pen& pen, const Rect& room);
    static void paint_cauldron(Pen& pen, const Rect& room);

protected:
    void on_resize() override;

private:
    struct Place {
        std::string_view key;
        Button* button;
        Control* name;
        LongPress presses{};
        bool was_shown = false;  // since the player has it
    };
    void _build(Place& place, const char* label);
    void _show_unlocked();

    PlayerState* _state;
    std::array<Place, 3> _places{
        {{"ingredients", nullptr, nullptr}, {"spells", nullptr, nullptr}, {"cauldron", nullptr, nullptr}}};
    bool _swims = false;
};
