// Bodies that get back on their feet: here, or at home.
#pragma once

#include <optional>
#include <string_view>

#include "core/random.h"
#include "rules/world/cell.h"
#include "server/bodies/arrivals.h"

class AreaServer;
struct ComplexItem;

class Waking {
public:
    explicit Waking(AreaServer& area) : _area(area) {}

    // After a death, as the place has it: where it fell, beside its ring, or at home.
    void wake(ComplexItem& body);
    // Whether a body that comes back may stay where it is: things may stand there by now.
    bool may_stand_again(const ComplexItem& body) const;
    // For whoever comes in there: that cell, or the nearest one where somebody can stand and get on from now.
    Cell free_cell_for(const ComplexItem& body);
    // There, or right beside it. Without a cell, where one comes in.
    void stand_up_here(ComplexItem& body, Rise rise, const std::optional<Cell>& where = {});
    // Through the director: the body leaves the area.
    void send_home(ComplexItem& body, std::string_view reason);

private:
    bool _has_room(const Cell& cell) const;
    std::optional<Cell> _cell_outside_arena(const ComplexItem& body) const;
    std::optional<Cell> _rise_here_cell(int layer);

    AreaServer& _area;
    Random _random = Random::from_entropy();
};
