#include "screens/hud/carry_menu.h"

#include "client/theme/tev_ui.h"

using namespace TevUI;

CarryMenu::CarryMenu() : Row(12) {
    set_name("CarryMenu");
    pin({0.5f, 1}, {0, -104});
    set_visible(false);
}

void CarryMenu::show(const Choices& choices) {
    for (const auto& button : children()) button->free_later();
    if (!choices.rest.empty()) _add(choices.rest == "sleep" ? "Lie down" : "Sit down", choices.rest);
    if (choices.go_through) _add("Go through", "go_through");
    if (choices.pick_up) _add(choices.afloat ? "Pick up before it sinks" : "Pick up", "pick_up");
    if (choices.open) _add("Open", "open");
    if (choices.remove) _add(choices.remove_label.empty() ? "Remove" : choices.remove_label, "remove");
    set_visible(true);
}

void CarryMenu::_add(const std::string& label, std::string word) {
    Button& button = make<Button>(label);
    BoxStyle look = TevUI::box(PLUM, GOLD, 3, 14, {18, 8});
    drop_shadow(look, GOLD_OUTLINE, 3);
    style_button(button, look, pixel_font(), 18, GOLD_LABEL);
    button.set_least_size({118, 48});
    button.pressed.connect([this, word = std::move(word)] {
        const std::string choice = word;  // which goes with the button
        hide();
        chosen(choice);
    });
}
