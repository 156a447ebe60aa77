// What stands in the world and answers a tap, by name: it is asked in the order of the names, whoever came first.
#pragma once

#include <array>
#include <functional>

#include <glm/vec2.hpp>

#include "core/signal.h"

class TapTargets {
public:
    enum Who : unsigned char { SPOT, PERSON, THING, HOUSE, COUNT };

    struct Target {
        std::function<bool(const glm::vec2&)> is_under;  // a point of the screen
        std::function<bool(const glm::vec2&)> take;      // the tap there; whether it did
    };
    void set(Who who, Target target) { _targets[who] = std::move(target); }

    bool any_under(const glm::vec2& at) const;
    bool take(const glm::vec2& at) const;

    Signal<> missed;  // the bare ground was meant: what was chosen by a tap is so no more

private:
    std::array<Target, COUNT> _targets;
};
