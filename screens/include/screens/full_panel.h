// What covers the whole screen: it holds its parts clear of notches, and shows them larger upright.
#pragma once

#include "ui/control.h"

class FullPanel : public Control {
public:
    explicit FullPanel(std::string name);

    bool is_upright() const { return size().y > size().x; }

protected:
    virtual void lay_out(const Rect& clear, float scale) = 0;            // the room that no notch covers
    static void put(Control& part, const Rect& where, float scale = 1);  // it counts its own points

    void on_enter() override;
    void on_resize() override;
};
