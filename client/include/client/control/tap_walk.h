// A walk to a cell that the player has tapped: there on dry feet when that can be, and running after a second tap.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include <glm/vec2.hpp>

#include "rules/world/area_grid.h"

class Approach;
class ClientMain;
class GoMarks;

class TapWalk {
public:
    TapWalk(ClientMain& client, Approach& approach);

    void tap(const glm::vec2& at);
    bool go_to(const Cell& cell, bool runs = false);  // false: there is no way, and the player is shown so
    void cancel();
    bool is_live() const { return _goal.has_value(); }

    void frame(double seconds);

    static bool may_end_on(const AreaGrid& grid, const Cell& cell, const CellSet& big = {});

private:
    bool _lay_road(const Cell& cell);
    void _run(bool on);
    void _forget();
    void _try_another_way();
    void _refuse(const Cell& cell, std::string_view what);
    GoMarks* _marks() const;

    ClientMain& _client;
    Approach& _approach;
    std::optional<Cell> _goal;
    bool _tried_again = false;  // since the last confirmed step
    double _since_confirmed = 0;
    Cell _last_confirmed;
    std::int64_t _tap_ms = 0;
    glm::vec2 _tap_at{0};
};
