// Who may forbid the player's own body a step or a jump, by name: they are asked in the order of the names.
#pragma once

#include <array>
#include <functional>
#include <utility>

#include "rules/bodies/move_rules.h"

class MoveChecks {
public:
    enum Who : unsigned char {
        BODY,
        DOOR,
        TRAVEL,
        CHANNEL,
        FLOAT_STEP,
        WAITING,
        PACE,
        FROZEN,
        ARENA,
        BREWED,
        CARRYING,
        COUNT
    };

    // Whether it does. It may bring about something else instead: a question, or a thing that floats ahead. The ground
    // is judged after all of them, so who asks a question first asks whether the body could go there at all.
    using Forbids = std::function<bool(const MoveRules::Move&)>;

    void set(Who who, Forbids forbids) { _checks[who] = std::move(forbids); }
    bool forbid(const MoveRules::Move& move) const;

private:
    std::array<Forbids, COUNT> _checks;
};
