// A meadow with room to run, for a player with keys. Frames come at any rate, by the realm's clock.
#pragma once

#include <initializer_list>

#include "client/area/visitor.h"
#include "client/control/controls.h"
#include "ui/screen.h"

// Keys go in through the screen and come out as steps of the body, with the realm's clock and the
// scene moved on together. A test presses or lets go, calls frames, and reads place.
class Meadow {
public:
    explicit Meadow(int rate = 60) : _rate(rate) {
        visitor.take_steps();
        visitor.come();
        client().scene->show_in(scene.root());
        client().controls->listen_to(screen);
        scene.draws = false;
        // One second goes by before the test begins.
        frames(rate);
    }
    ClientMain& client() { return visitor.client(); }
    glm::vec3 place() { return client().body->node()->position(); }

    void press(std::initializer_list<Key> keys) {
        for (const Key key : keys) _tell(InputEvent::Type::KEY_DOWN, key);
    }
    void let_go(std::initializer_list<Key> keys) {
        for (const Key key : keys) _tell(InputEvent::Type::KEY_UP, key);
    }
    void frames(int count) {
        for (; count > 0; --count) {
            // Each frame is the difference of two rounded-down totals, so no time is lost to
            // rounding. At a rate of 60 they last 16, 17 and 17 ms, and sixty of them make exactly
            // 1000.
            const std::int64_t ms = (_frame + 1) * 1000 / _rate - _frame * 1000 / _rate;
            ++_frame;
            visitor.realm.tell_client("area_update");
            visitor.realm.frame(ms);
            scene.frame(static_cast<double>(ms) / 1000);
        }
    }

    Scene scene;
    Screen screen{scene};
    // Declared last, the visitor is also taken down first, while the scene and the screen that its
    // client was tied to still exist.
    Visitor visitor{R"({"width": 80, "height": 60})"};

private:
    void _tell(InputEvent::Type type, Key key) {
        InputEvent event{.type = type};
        event.key = key;
        screen.put_in(event);
    }

    int _rate;
    std::int64_t _frame = 0;
};
