// A walk up to something, to do something there. There is one at a time, as there is one walk.
#pragma once

#include <functional>
#include <optional>

#include "rules/world/cell.h"

class Approach;

class Errand {
public:
    enum class End { THERE, NO_WAY, LEFT };
    using Place = std::function<std::optional<Cell>()>;  // asked again in each frame; nothing: it is gone

    explicit Errand(Approach& approach) : _approach(approach) {}

    // Whoever is beside it already is there at once.
    void begin(Place place, std::function<void(End)> ended);
    bool is_live() const { return static_cast<bool>(_place); }
    void frame(double seconds);

private:
    void _finish(End how);

    Approach& _approach;
    Place _place;
    std::function<void(End)> _ended;
};
