/*
 * The base of panels that fill the screen: it stops the pointer, leaves on Escape and hands
 * lay_out the space between the notches with a scale, on entering and whenever size or window
 * changes.
 */
#include "screens/full_panel.h"

#include "client/theme/tev_ui.h"
#include "scene/platform.h"
#include "screens/forms/tev_forms.h"
#include "ui/screen.h"

FullPanel::FullPanel(std::string name) : Control(std::move(name)) {
    fill();
    set_pointer(Pointer::STOPS);
}

void FullPanel::put(Control& part, const Rect& where, float scale) {
    // The size is divided by the scale, so that the part covers where once scaled: 300 wide at 1.5
    // is laid out as 200.
    part.set_pivot({0, 0});
    part.set_scale(scale);
    part.set_rect({where.at, where.size / scale});
}

Button& FullPanel::add_way_out(Row& head, std::string_view census, bool on_light) {
    Button& close = head.add(TevUI::close_button(on_light));
    close.marks.set("census", census);
    close.pressed.connect([this] { go_back(); });
    return close;
}

// A phone that is turned over has its notch on the other side.
void FullPanel::on_enter() {
    Platform::current().window_changed.connect(*this, [this] { FullPanel::on_resize(); });
    FullPanel::on_resize();
    on_escape(*this, [this] { go_back(); });
}

void FullPanel::on_key(Control& what, Key key, std::function<void()> then) {
    what.screen()->listen(what, [&what, key, then = std::move(then)](ScreenEvent& event) {
        // A hidden or covered control leaves the key to others. Repeats of a held key are taken as
        // well, but then runs only once.
        if (!event.key_pressed(key) || !what.shown() || what.is_covered()) return;
        event.take();
        if (!event.repeat) then();
    });
}

void FullPanel::on_escape(Control& what, std::function<void()> leave) { on_key(what, Key::ESCAPE, std::move(leave)); }

void FullPanel::on_resize() {
    const Sides notches = screen() ? screen()->safe_insets() : Sides();
    lay_out(Rect{{0, 0}, size()}.without(notches), TevForms::upright_scale(size()));
}
