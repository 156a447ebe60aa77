// Fields in every state, and the words around them.
#include "screens/forms/tev_forms.h"
#include "screens/manual/page.h"

void fields_page(Panel& ground, const std::string& player) {
    Grid& grid = Manual::cards(ground, 2);
    const auto field = [](Column& column, const char* placeholder, const std::string& text) -> FormField& {
        FormField& made = column.add(TevForms::line_edit());
        made.set_placeholder(placeholder);
        made.set_text(text);
        return made;
    };
    Column& states = Manual::card(grid, "Empty, filled, edited, secret");
    field(states, "your name", "");
    field(states, "your name", player);
    FormField& edited = field(states, "your name", player);
    edited.later([&edited] {
        edited.edit();
        edited.select(1, 3);
    });
    field(states, "password", "quillfeather").set_secret(true);

    Column& words = Manual::card(grid, "What went wrong, and what helps");
    const auto say = [&words](std::unique_ptr<Label> label, const std::string& text) {
        words.add(std::move(label)).set_text(text);
    };
    for (const char* const code : {"EMAIL_TAKEN", "RATE_LIMITED", "OUTDATED_CLIENT", "SOMETHING_NEW"})
        say(TevForms::error_label(), TevForms::error_message(DirectorAnswer::error(code, "")));
    say(TevForms::hint_label(),
        "This is your name in Tev. Tap it to type your own, and the buttons on the frame to change your look.");
}
