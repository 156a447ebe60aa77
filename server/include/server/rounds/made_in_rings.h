// What players make within a duel's ring is gone before the next duel. Their pets stay.
#pragma once

#include <string>

#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;

class MadeInRings {
public:
    explicit MadeInRings(AreaServer& area) : _area(area) {}

    void note(const ComplexItem& thing);
    void clear(const std::string& region);

private:
    AreaServer& _area;
    EntityTable<std::string> _regions{_area};
};
