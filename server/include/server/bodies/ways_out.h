// Whether any way leads on from where somebody is, and the help for whom none does.
#pragma once

#include <functional>

#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;

class WaysOut {
public:
    explicit WaysOut(AreaServer& area);

    // As things stand now: towers fall, but nobody waits for that. Owners can clear their land, and fights may do it.
    bool is_shut_in(const ComplexItem& body, const Cell& cell) const;
    // Where somebody is shut in, he stands beside it afterwards.
    void lead_out(ComplexItem& body);

    // Anywhere dry and free from where one gets out again.
    std::function<bool(const Cell&)> free_ground(int layer);
    Cell free_cell_near(const Cell& cell);

private:
    bool _is_stuck(const ComplexItem& body) const;

    AreaServer& _area;
};
