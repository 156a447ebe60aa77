// What an area's designers have placed: things and creatures, which stand anew at every start and every new round, and
// elements, which lie there once.
#pragma once

#include <string>

#include "core/value.h"
#include "rules/world/cell.h"
#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;

class Placements {
public:
    explicit Placements(AreaServer& area) : _area(area) {}

    enum Elements : bool { WITHOUT_ELEMENTS, WITH_ELEMENTS };
    void hydrate(const Value& saved);
    void apply(Elements elements);
    bool elements_laid = false;  // once, and never again

    const Value& own(const EntityId& thing) const;  // its placement; null for what nobody placed

private:
    struct Count {
        int elements = 0, spells = 0, objects = 0;
    };
    void _lay(const Value& placement, const Cell& cell, Count& count);
    void _stand(const Value& placement, const Cell& cell, int number, const ComplexItem* before);
    void _bring_pet(const ComplexItem& creature);

    AreaServer& _area;
    Value _placements;
    bool _takes_roamers = false;  // the realm says which of them are here
    EntityTable<Value> _own{_area};
};
