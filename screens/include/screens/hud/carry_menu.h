// What the player may do with the thing that they tapped: a large button for each.
#pragma once

#include <string>

#include "client/area/land_view.h"
#include "ui/button.h"

class CarryMenu final : public Row {
public:
    CarryMenu();

    // What floats sinks soon; without a label of its own, what can go is only "removed".
    void show(const LandView::TapChoices& choices, bool afloat = false, const std::string& remove_label = {});
    void hide() { set_visible(false); }

    Signal<const std::string&> chosen;  // "sit", "sleep", "go_through", "pick_up", "open" or "remove"

private:
    void _add(const std::string& label, std::string word);
};
