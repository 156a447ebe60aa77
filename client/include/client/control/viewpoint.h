// Who has the camera. Whoever has something to show takes it with a pose, and here they become one picture.
#pragma once

#include <array>
#include <functional>
#include <optional>

#include "client/control/camera_pose.h"
#include "core/lifetime.h"

class ClientMain;

class Viewpoint {
public:
    // Each covers those before it.
    enum Owner : unsigned char { PLAYER, CAULDRON, TALK, FLIGHT, FILM, OPENING, OWNERS };

    // Asked in each frame that it counts, once all bodies have moved; nothing leaves the camera to the others.
    using Pose = std::function<std::optional<CameraPose>()>;

    explicit Viewpoint(ClientMain& client) : _client(client) {}

    // Its weight grows to 1 within the seconds, and shrinks to 0 again. Who ends has given it back.
    void take(Owner who, const Lifetime& life, Pose pose, double seconds = 0);
    void give_back(Owner who, double seconds = 0);
    bool has(Owner who) const { return _takers[who].weight > 0 || _takers[who].wants_it; }  // until it is all back
    bool is_players() const;                                                                // and nobody else's

    void recentre();  // there at once, without a way; but whoever flies sees all of it
    void frame(double seconds);

private:
    struct Taker {
        Lifetime::Watch life;
        Pose pose;
        bool wants_it = false;
        double seconds = 0;
        double weight = 0;
    };

    void _place(double seconds, bool at_once);

    ClientMain& _client;
    std::array<Taker, OWNERS> _takers;
};
