// How a creature begins to live by itself: the one place that chooses a mind for it.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;

class Beginnings {
public:
    explicit Beginnings(AreaServer& area) : _area(area) {}

    void place(ComplexItem& creature);  // by the area's designers
    void let_out(ComplexItem& creature, const ComplexItem& den);
    void accompany(ComplexItem& creature, const ComplexItem& leader);
    void belong(ComplexItem& creature);  // to the player who owns it
    void roam(ComplexItem& creature, const std::optional<Cell>& first_goal = {});
    void wake_wild();  // after the area has slept: each as its nearest den would start it

private:
    bool _would_hunt(const ComplexItem& creature, std::string_view how);

    AreaServer& _area;
    std::set<std::string> _refused;  // kinds
};
