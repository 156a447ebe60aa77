// What covers the whole screen: it holds its parts clear of notches, shows them larger upright, and Escape leaves it.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "ui/control.h"

class Button;
class Row;

class FullPanel : public Control {
public:
    explicit FullPanel(std::string name);

    bool is_upright() const { return size().y > size().x; }

    // For all that lies over the world: only the topmost hears the key.
    static void on_key(Control& what, Key key, std::function<void()> then);
    static void on_escape(Control& what, std::function<void()> leave);

protected:
    virtual void go_back() = 0;                                          // by the panel's own way out
    virtual void lay_out(const Rect& clear, float scale) = 0;            // the room that no notch covers
    static void put(Control& part, const Rect& where, float scale = 1);  // it counts its own points
    // The last in a head. Tests find it by its name.
    Button& add_way_out(Row& head, std::string_view census, bool on_light = false);

    void on_enter() override;
    void on_resize() override;
};
