// A screen without a window, and the events that a window would put in.
#pragma once

#include <gtest/gtest.h>

#include "core/text.h"
#include "ui/button.h"
#include "ui/field.h"
#include "ui/label.h"
#include "ui/layouts.h"
#include "ui/screen.h"
#include "ui/scroller.h"

// The letters of this font are as wide as its size.
inline TextStyle counting(float size = 10) {
    static const Font::Ptr font = Font::load("fonts/press_start_2p.ttf");
    TextStyle style;
    style.font = font;
    style.size = size;
    return style;
}

inline std::ostream& operator<<(std::ostream& out, const Rect& rect) {
    return out << rect.at.x << ' ' << rect.at.y << ' ' << rect.size.x << ' ' << rect.size.y;
}

struct ScreenTest : testing::Test {
    ScreenTest() { scene.root().set_size(844, 390); }

    void frame(double seconds = 1.0 / 60) { scene.frame(seconds); }

    void finger(InputEvent::Type type, const glm::vec2& at, int which = 0) {
        InputEvent event{type};
        event.at = at;
        event.finger = which;
        event.by = at - _last;
        _last = at;
        screen.put_in(event);
    }
    void down(const glm::vec2& at, int which = 0) { finger(InputEvent::Type::TOUCH_DOWN, at, which); }
    void move(const glm::vec2& at, int which = 0) { finger(InputEvent::Type::TOUCH_MOVE, at, which); }
    void up(const glm::vec2& at, int which = 0) { finger(InputEvent::Type::TOUCH_UP, at, which); }
    void tap(const glm::vec2& at, int which = 0) {
        down(at, which);
        up(at, which);
    }

    void pointer(InputEvent::Type type, const glm::vec2& at, PointerButton button = PointerButton::LEFT) {
        InputEvent event{type};
        event.at = at;
        if (type != InputEvent::Type::POINTER_MOVE) event.button = button;
        screen.put_in(event);
    }
    void click(const glm::vec2& at) {
        pointer(InputEvent::Type::POINTER_DOWN, at);
        pointer(InputEvent::Type::POINTER_UP, at);
    }
    void wheel(const glm::vec2& at, float notches) {
        InputEvent event{InputEvent::Type::WHEEL};
        event.at = at;
        event.by = {0, notches};
        screen.put_in(event);
    }
    void key(Key key, bool shift = false, bool control = false) {
        InputEvent event{InputEvent::Type::KEY_DOWN};
        event.key = key;
        event.shift = shift;
        event.control = control;
        screen.put_in(event);
        event.type = InputEvent::Type::KEY_UP;
        screen.put_in(event);
    }
    void type(const std::string& text) {
        InputEvent event{InputEvent::Type::TEXT};
        event.text = text;
        screen.put_in(event);
    }

    // The last one with that text which can be seen; nothing when there is none.
    template <class T>
    T* showing(const std::string& text) const {
        T* found = nullptr;
        layer.walk([&](Node& node) {
            auto* const one = dynamic_cast<T*>(&node);
            if (one && static_cast<Control*>(one)->shown() && one->text() == text) found = one;
            return true;
        });
        return found;
    }

    Scene scene;
    Screen screen{scene};
    Layer& layer = scene.root().make<Layer>(10);

private:
    glm::vec2 _last{0};
};
