/*
 * Offers a button for each thing that can be done with what was tapped, and sends the word of the
 * one pressed. Every show builds the row anew; a press hides the menu before it sends its word, so
 * a handler may open it again at once.
 */
#include "screens/hud/carry_menu.h"

#include "client/theme/tev_ui.h"
#include "rules/bodies/rest_rules.h"

using namespace TevUI;

CarryMenu::CarryMenu() : Row(12) {
    set_name("CarryMenu");
    set_visible(false);
}

void CarryMenu::show(const LandView::TapChoices& choices, bool afloat, const std::string& remove_label) {
    for (const auto& button : children()) {
        // Hidden right away, as they are freed only later and would until then stand beside the
        // new ones.
        button->set_visible(false);
        button->free_later();  // one of them may be what brought us here
    }
    // The kind of rest is itself the word that is sent; only its label comes from the rules.
    if (!choices.rest.empty()) _add(std::string(RestRules::menu_label(choices.rest)), choices.rest);
    if (choices.go_through) _add(LandView::GO_THROUGH_LABEL, "go_through");
    if (choices.pick_up) _add(afloat ? "Pick up before it sinks" : "Pick up", "pick_up");
    if (choices.open) _add("Open", "open");
    if (choices.remove) _add(remove_label.empty() ? LandView::REMOVE_LABEL : remove_label, "remove");
    set_visible(true);
}

void CarryMenu::_add(const std::string& label, std::string word) {
    Button& button = make<Button>(label);
    BoxStyle look = TevUI::box(PLUM, GOLD, 3, 14, {18, 8});
    drop_shadow(look, GOLD_OUTLINE, 3);
    style_button(button, look, pixel_font(), 18, GOLD_LABEL);
    button.set_least_size({118, 48});
    button.pressed.connect([this, word = std::move(word)]() mutable {
        const std::string choice = std::move(word);  // which goes with the button
        hide();
        chosen(choice);
    });
}
