// The whole client in a window that shows nothing, with a realm that tells what the bench wants. Its frames are
// measured.
#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "client/area/world_scene.h"
#include "client/ground/floor_cache.h"
#include "client/link/test_realm.cpp"
#include "client/models/models.h"
#include "processor_time.h"
#include "render/renderer.h"
#include "scene/scene.h"

class PlayedClient {
public:
    explicit PlayedClient(std::function<Value()> neighbours) {
        scene.set_drawer(&_renderer);
        scene.root().set_size(1280, 720);
        scene.draw_due.connect(_life, [this] { _drawing_ms -= processor_ms(); });
        scene.drawn.connect(_life, [this] { _drawing_ms += processor_ms(); });
        Models::make_ahead(scene.root());  // which the game does while the player signs in
        while (Models::are_being_made()) scene.frame(0.016);
        realm.session.floors->held_digests();  // as the title asks
        realm.is_silent = true;
        realm.answers["hello"] = [](const Value&) { return Reply::silence(); };
        realm.answers["get_neighbours"] = [told = std::move(neighbours)](const Value&) {
            return Reply{"area_neighbours", told()};
        };
        realm.sign_in();
    }

    // What it took of the processor. Those who work beside the frames have a while before the next.
    struct Cost {
        double all = 0, drawing = 0;  // ms
    };
    Cost frame(int rest_ms) {
        _drawing_ms = 0;
        const double start = processor_ms();
        realm.frame();
        scene.frame(TestRealm::FRAME_MS / 1000.0);
        const Cost cost{processor_ms() - start, _drawing_ms};
        std::this_thread::sleep_for(std::chrono::milliseconds(rest_ms));
        return cost;
    }

private:
    Renderer _renderer{Device::open_nothing()};

public:
    Scene scene;
    TestRealm realm;

private:
    double _drawing_ms = 0;
    Lifetime _life;
};
