// A guest with a scene and keys, who walks as players do.
#pragma once

#include <string>

#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/control/controls.h"
#include "real_realm.h"
#include "scene/scene.h"
#include "ui/screen.h"

// Walks a client of its own by key events put into its screen. Its enter() must come before
// anything that touches the client, since that is where scene, screen and the area's answers are
// joined to it. Time goes through the scene, whose sockets_due signal runs Guest::frame() in turn.
// The answers are tallied as granted steps or as lines of refusals.
class Walker final : public Guest {
public:
    explicit Walker(const std::string& director) : Guest(director) {
        scene.sockets_due.connect([this] { Guest::frame(); });
    }
    // The client belongs to Guest and would outlive the scene and screen that it was given here.
    ~Walker() override { client.reset(); }

    void enter() {
        Guest::enter();
        client->scene->show_in(scene.root());
        client->controls->listen_to(screen);
        client->body->answered.connect([this](std::int64_t seq, bool taken, const Value& answer) {
            if (taken)
                ++steps;
            else
                refusals += Text::format("%d %s\n", seq, text_of(answer, "reason"));
        });
    }
    void frame() override {
        const std::int64_t now_us = Clock::now_us();
        scene.frame(static_cast<double>(now_us - std::exchange(_last_us, now_us)) / 1e6);
    }
    void key(Key which, bool down) {
        InputEvent event{.type = down ? InputEvent::Type::KEY_DOWN : InputEvent::Type::KEY_UP};
        event.key = which;
        screen.put_in(event);
    }
    Cell cell() const { return client->body->record.grid_position; }

    Scene scene;
    Screen screen{scene};
    int steps = 0;  // that the area has granted
    std::string refusals;

private:
    std::int64_t _last_us = Clock::now_us();
};
