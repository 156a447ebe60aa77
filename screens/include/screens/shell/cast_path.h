// The way of a spell from a button to the area, the same from everywhere: what the area would refuse is refused at the
// press, and what is made at a spot is placed first.
#pragma once

#include <string>

#include "core/signal.h"

class ClientMain;
class Hud;
class PlayerState;

class CastPath {
public:
    CastPath(ClientMain& client, const PlayerState& state, Hud& hud) : _client(client), _state(state), _hud(hud) {}

    void cast_pressed(const std::string& spell);  // again, while it is being placed: it is put away

    Signal<> began;  // what lies over the world goes

private:
    void _begin_cast(const std::string& spell);
    bool _refuses(const std::string& spell) const;
    bool _changes_nothing(const std::string& spell) const;
    bool _refuses_unpaid(const std::string& spell) const;
    bool _castable_in_area(const std::string& spell) const;

    ClientMain& _client;
    const PlayerState& _state;
    Hud& _hud;
};
