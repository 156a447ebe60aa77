// What the player casts: the area is asked, and its answers end here. Ground spells rest between two casts.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "rules/world/cell.h"

class ClientMain;

class Casting {
public:
    explicit Casting(ClientMain& client);

    // Whether it went out. A spell that makes something at a spot takes its cell along.
    bool cast_spell(const std::string& spell, const std::optional<Cell>& spot = {});

    bool cast_may_go(std::int64_t now_ms) const { return now_ms >= _ready_ms; }

private:
    ClientMain& _client;
    std::int64_t _ready_ms = 0;
};
