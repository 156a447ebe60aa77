#include "server/things/gathering.h"

#include <vector>

#include "rules/homes/house_rules.h"
#include "rules/things/pickup_rules.h"
#include "server/area_server.h"
#include "server/bodies/spot.h"
#include "server/realm/control_link.h"
#include "server/things/ground_items.h"

void Gathering::pick_up(AreaServer& area, const ComplexItem& body) {
    const Cell& cell = body.grid_position;
    if (body.account_id.empty() || HouseRules::is_visitor(area.config.home_of, body.account_id)) return;
    if (!area.director->is_registered() || area.ground_items->at(cell).empty()) return;

    std::vector<int> kws;
    for (const GroundItem& item : area.ground_items->lift(cell)) kws.push_back(item.kw);
    const Value from = spot_on_layer(cell);
    for (const PickupRules::Group& group : PickupRules::group_by_element(kws)) {
        area.director->ask("inventory_grant", Value::object({{"accountId", body.account_id},
                                                             {"entityId", body.id},
                                                             {"kw", group.kw},
                                                             {"delta", group.count},
                                                             {"from", from}}));
    }
}
