// Stranded creatures that players carry. They are the area's alone: the director never hears of them.
#pragma once

#include <cstdint>

#include "core/ordered_map.h"
#include "rules/spells/statuses.h"
#include "rules/things/complex_item.h"
#include "server/feature.h"

class AreaServer;
class JsonWriter;

class HeldCreatures final : public Feature {
public:
    explicit HeldCreatures(AreaServer& area) : _area(area) {}

    const ComplexItem* held_by(const AccountId& account) const;
    void pick_up(const ComplexItem& body, const ComplexItem& creature);
    void put_down(const ComplexItem& body);  // in front, where there is a way
    void let_go(const ComplexItem& body, const Cell& cell);
    void let_swim(const ComplexItem& body);  // who swims needs both arms
    void dry_out(std::int64_t now_ms);

    void save_all(JsonWriter& entities) const;  // each lies at its carrier's feet
    void entity_gone(const ComplexItem& thing) override { let_go(thing, thing.grid_position); }

private:
    struct Held {
        ComplexItem creature;
        Statuses statuses;
    };
    bool _set_down(const ComplexItem& body, const Cell& cell);  // false: it burned

    AreaServer& _area;
    OrderedMap<AccountId, Held> _held;
};
