// "How old are you?", answered on keys of its own, so that no device brings up a keyboard. All that is kept of the
// answer is whether the player is under 13; no text says so.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/signal.h"
#include "ui/button.h"
#include "ui/label.h"
#include "ui/screen_event.h"

class AgeQuestion final : public Column {
public:
    static constexpr int UNDER_13_BELOW = 13;
    static constexpr int AGE_MIN = 1, AGE_MAX = 120;
    static constexpr std::size_t MAX_DIGITS = 3;
    static constexpr float KEY_WIDTH = 54, KEY_HEIGHT = 44, KEY_GAP = 6;

    AgeQuestion();

    Signal<bool> answered;  // whether under 13; it can be asked again at once

    const std::string& entered() const { return _entered; }
    void press_digit(int digit);
    void press_back();
    void show_error(const std::string& words);

    static int parse_age(std::string_view text);  // -1: it holds none
    static constexpr bool under_13(int age) { return age < UNDER_13_BELOW; }

protected:
    void on_enter() override;

private:
    void _build_keys();
    void _hear_key(ScreenEvent& event);
    void _ask(bool again);
    void _show_entered();
    void _next();
    void _confirm();

    Column& _ask_step;
    Column& _confirm_step;
    Label* _number = nullptr;
    Button* _next_button = nullptr;
    Label* _error = nullptr;
    Label* _repeated = nullptr;
    std::string _entered;  // digits
    int _age = -1;         // that waits for a yes
};
