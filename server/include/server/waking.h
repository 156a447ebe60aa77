// Bodies that get back on their feet: here, or at home.
#pragma once

#include <optional>
#include <string_view>

#include "rules/cell.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;

class Waking {
public:
    explicit Waking(AreaServer& area) : _area(area) {}

    // Whether a body that comes back may stay where it is: things may stand there by now.
    bool may_stand_again(const ComplexItem& body) const;
    // At the entry cell when no other is given, or right beside it. It rises only after a death.
    void stand_up_here(ComplexItem& body, bool rise, std::optional<Cell> where = {});
    // Through the director: the body leaves the area.
    void send_home(const ComplexItem& body, std::string_view reason);

private:
    AreaServer& _area;
};
