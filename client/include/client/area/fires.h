// What burns in the area, or falls apart: things, loot, and whoever dies in lava. And what volcanoes throw up.
#pragma once

#include "core/value.h"
#include "scene/space.h"

class ClientMain;
struct Cell;

class Fires {
public:
    explicit Fires(ClientMain& client);

    void burst(const glm::vec3& at) const;  // somebody has died there

private:
    void _burn_thing(const Value& payload) const;
    void _burn_loot(const Value& payload) const;
    void _erupt(const Value& payload) const;
    glm::vec3 _ground_at(const Cell& cell) const;

    ClientMain& _client;
};
