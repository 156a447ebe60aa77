#include "rules/carry_rules.h"

#include "rules/movement.h"

Cell CarryRules::block_in_front(const Cell& from, std::string_view facing, const Footprint& size) {
    Step front = Movement::direction_delta(facing);
    if (front == Step{}) front = {0, 1};
    if (size == Footprint{1, 1}) return from + front;
    // The block begins beside the body and reaches away from it, centred across its line.
    if (front.dy == 0) return from + Step{front.dx > 0 ? 1 : -size.width, -((size.depth - 1) / 2)};
    return from + Step{-((size.width - 1) / 2), front.dy > 0 ? 1 : -size.depth};
}
