#include "server/homes/houses.h"

#include "rules/homes/house_rules.h"
#include "server/area_server.h"

Houses::Houses(AreaServer& area) {
    area.from_director.on("houses_changed", [this](const Value& payload) { _reserve(payload["houses"]); });
}

void Houses::hydrate(const Value& saved) { _reserve(saved["houses"]); }

// A site stays one when its house is released.
void Houses::_reserve(const Value& houses) {
    for (const Value& house : houses.items()) {
        if (!house["x"].is_number() || !house["y"].is_number()) continue;
        const Cell anchor{int_of<int>(house, "x"), int_of<int>(house, "y"), 0};
        for (const Cell& cell : HouseRules::reserved_cells(anchor)) _reserved.insert(cell);
    }
}
