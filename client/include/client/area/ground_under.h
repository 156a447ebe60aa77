// What ground lies under a point of the screen.
#pragma once

#include <optional>

#include <glm/vec2.hpp>

#include "rules/world/cell.h"

class ClientMain;

class GroundUnder {
public:
    explicit GroundUnder(const ClientMain& client) : _client(client) {}

    std::optional<glm::vec2> point(const glm::vec2& at) const;  // in cells, on the height where the player stands
    std::optional<Cell> cell(const glm::vec2& at) const;        // that is drawn there, high or low

private:
    const ClientMain& _client;
};
