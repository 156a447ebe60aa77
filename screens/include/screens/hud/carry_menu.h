// What the player may do with the thing that they tapped: a large button for each.
#pragma once

#include <string>

#include "ui/button.h"

class CarryMenu final : public Row {
public:
    CarryMenu();

    struct Choices {
        std::string rest;  // "sit" or "sleep"; empty: nobody can rest there
        bool go_through = false;
        bool pick_up = false;
        bool afloat = false;  // it sinks
        bool open = false;
        bool remove = false;
        std::string remove_label;  // empty: the bare word
    };
    void show(const Choices& choices);
    void hide() { set_visible(false); }

    Signal<const std::string&> chosen;  // "sit", "sleep", "go_through", "pick_up", "open" or "remove"

private:
    void _add(const std::string& label, std::string word);
};
