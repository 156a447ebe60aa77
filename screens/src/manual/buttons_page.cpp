// Buttons: at rest, held down and off; choices, and the one that casts.
#include "screens/forms/tev_forms.h"
#include "screens/manual/page.h"

namespace {

void states(Row& row, const std::function<Button&()>& make) {
    make();
    Manual::hold_down(make());
    make().set_disabled(true);
    for (Control* const button : row.inside()) button->set_align(Align::FILL, Align::CENTRE);
}

}  // namespace

void buttons_page(Panel& ground, const std::string& player) {
    Grid& grid = Manual::cards(ground, 2);
    Row& actions = Manual::card(grid, "At rest, held, off").make<Row>(10);
    states(actions, [&]() -> Button& { return actions.add(TevForms::action_button("Sign in")); });

    Column& casts = Manual::card(grid, "Ready, and not");
    Row& cast = casts.make<Row>(10);
    cast.add(TevForms::cast_button(true, nullptr));
    cast.add(TevForms::cast_button(false, nullptr));

    Column& choices = Manual::card(grid, "One of several");
    TevForms::pick(choices.add(TevForms::choice_row({"Camera", "Compass", "Stick"}, [](int) {})), 1);
    TevForms::pick(choices.add(TevForms::choice_row({"Detailed", "Light"}, [](int) {})), 0);

    Column& menu = Manual::card(grid, "A menu");
    for (const std::string& words : {std::string("Enter an invite code"), "Leave " + player + "'s land"}) {
        Button& button = menu.add(TevForms::action_button(words));
        button.set_ellipsis();
    }
}
