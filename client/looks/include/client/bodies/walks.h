// Those who can walk to any place, and not only from cell to cell: in films, and where bodies are looked at.
#pragma once

#include "scene/space.h"

class Walks {
public:
    virtual void walk_to(const glm::vec3& place) = 0;
    virtual void put_at(const glm::vec3& place) = 0;  // at once, as the next
    virtual void look_toward(float yaw) = 0;

protected:
    ~Walks() = default;
};
