// The bags of the dead: the director empties them, and what was inside lies strewn around the place.
#pragma once

#include <string>
#include <unordered_map>

#include "core/value.h"
#include "rules/world/cell.h"

class AreaServer;
struct ComplexItem;

class BagSpills {
public:
    explicit BagSpills(AreaServer& area);

    void ask(const ComplexItem& body, const std::string& death);

private:
    void _spill(const Value& payload);

    AreaServer& _area;
    std::unordered_map<std::string, Cell> _places;  // by death, while the director is asked
};
