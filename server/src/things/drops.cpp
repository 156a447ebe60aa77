/*
 * Lays what a fallen creature drops on its own cell, unless it belongs to an account.
 */
#include "server/things/drops.h"

#include "rules/things/kinds.h"
#include "server/area_server.h"
#include "server/things/ground_items.h"

void Drops::fall_from(const ComplexItem& fallen) {
    const KindRow& kind = Kinds::row(fallen.kind);
    if (!fallen.owner_account_id.empty() || kind.drops.empty()) return;
    // A sure drop needs no roll.
    const auto rolls_well = [&] { return kind.drop_chance >= 1 || _random.chance(kind.drop_chance); };
    // One roll decides for the whole list, unless each entry rolls for itself below.
    const bool all_drop = !kind.drops_each && rolls_well();
    for (const int kw : kind.drops)
        if ((kind.drops_each ? rolls_well() : all_drop) && _area.ground_items->may_appear(kw))
            _area.ground_items->lay(fallen.grid_position, kw, {});
}
