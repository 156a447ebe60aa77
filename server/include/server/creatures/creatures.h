// What lives by itself: the mind of each creature, whose turn it is, and the one gate that all their steps go through.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;

// A way to live. Each is a class of its own.
class Mind {
public:
    Mind() = default;
    Mind(const Mind&) = delete;
    Mind& operator=(const Mind&) = delete;
    virtual ~Mind() = default;

    virtual bool rests(const ComplexItem& creature, std::int64_t now_ms) const = 0;
    virtual void act(ComplexItem& creature, std::int64_t now_ms) = 0;

    // Whom it is after, if it chooses by itself; null for nobody. Others strike what their kind is sent after,
    virtual std::optional<ComplexItem*> quarry(const ComplexItem& /*creature*/) const { return std::nullopt; }
    virtual EntityId barrier() const { return {}; }                              // or what stands in their way.
    virtual void breathe(ComplexItem& /*creature*/, std::int64_t /*now_ms*/) {}  // when nobody is beside it
};

class Creatures {
public:
    explicit Creatures(AreaServer& area) : _area(area) {}

    // In place of the one that it had. Without any it stands where it is.
    void give_mind(const ComplexItem& creature, std::unique_ptr<Mind> mind);
    void tick();
    // For minds, as they act: false when there is no way, or no room.
    bool step(ComplexItem& creature, Way way);

    std::optional<ComplexItem*> quarry_of(const ComplexItem& creature) const;
    EntityId barrier_of(const ComplexItem& creature) const;
    void breathe(ComplexItem& creature, std::int64_t now_ms);

private:
    struct Life {
        std::unique_ptr<Mind> mind;
        std::int64_t next_tick = 0;
    };
    std::int64_t _ticks_for(const ComplexItem& creature, bool diagonal = false) const;

    AreaServer& _area;
    EntityTable<Life> _lives{_area};
    std::optional<Occupancy> _occupied;  // once somebody steps in this tick
};
