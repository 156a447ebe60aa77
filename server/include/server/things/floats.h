// Things on deep water: they float for a while, carry whoever stands on them, and sink.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/clock.h"
#include "rules/bodies/swim_rules.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class Floats final : public Feature {
public:
    static constexpr std::int64_t LASTS_MS = Clock::ms_of(SwimRules::FLOAT_SECONDS);
    static constexpr std::string_view NO_ROOM_MESSAGE = "There's no room in the water for that";

    explicit Floats(AreaServer& area) : _area(area) {}

    void drift();  // what is due or aground sinks, unless somebody's hands are on it

    const SwimRules::Decks& decks() const { return _decks; }
    bool swims(const ComplexItem& body) const;

    // What becomes of the thing in a body's arms when it goes into the water on that side.
    SwimRules::CarriedFate fate_in_front(const ComplexItem& carrier, Way facing) const;
    void into_water(const ComplexItem& carrier, const SwimRules::CarriedFate& fate);
    // Who suddenly swims keeps nothing in the arms.
    void now_swimming(const ComplexItem& body);

    EntityId float_thing(std::string_view kind, const SwimRules::CarriedFate& where, const std::string& carryable = {});
    void sink(const EntityId& id);
    void lift(const EntityId& id);    // into somebody's arms
    void disown(const EntityId& id);  // the director has no record of it

    bool holds(const EntityId& id) const { return _floats.contains(id); }
    const std::string& carryable_of(const EntityId& id) const;
    EntityId float_of(const std::string& carryable) const;  // empty when it doesn't float

    void add_to_row(const ComplexItem& thing, WireRow& row) const override;
    void entity_gone(const ComplexItem& thing) override;

private:
    struct Float {
        std::int64_t until_ms = 0;
        std::vector<Cell> cells;
        std::string carryable;
    };
    // Tells everybody in which way it went.
    void _end(const EntityId& id, std::string_view how);

    AreaServer& _area;
    EntityTable<Float> _floats{_area};
    SwimRules::Decks _decks;
};
