// What lives by itself: the mind of each creature, whose turn it is, and the one gate that all their steps go through.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>

#include "core/random.h"
#include "rules/world/cell.h"
#include "rules/world/occupancy.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

// A way to live. Each is a class of its own.
class Mind {
public:
    Mind() = default;
    Mind(const Mind&) = delete;
    Mind& operator=(const Mind&) = delete;
    virtual ~Mind() = default;

    virtual void act(ComplexItem& creature, std::int64_t now_ms) = 0;  // one step at most, or none

    // Whom it is after, null for nobody. Nothing from those who don't choose: they strike what their kind is sent
    // after.
    virtual std::optional<ComplexItem*> quarry(const ComplexItem& /*creature*/) { return std::nullopt; }
    virtual EntityId barrier() const { return {}; }                              // what stands in its way there
    virtual void breathe(ComplexItem& /*creature*/, std::int64_t /*now_ms*/) {}  // when nobody is beside it
    virtual void hurt(const EntityId& /*by*/, std::int64_t /*now_ms*/) {}
    virtual bool hunts_players() const { return false; }  // over any distance
    // For somebody's first visit, who is to find everybody in his place. False for those who have none.
    virtual bool receive(ComplexItem& /*creature*/, std::int64_t /*now_ms*/) { return false; }
};

class Creatures final : public Feature {
public:
    explicit Creatures(AreaServer& area) : _area(area) {}

    // In place of the one that it had. Without any it stands where it is.
    void give_mind(const ComplexItem& creature, std::unique_ptr<Mind> mind);
    void act_in(const ComplexItem& creature, std::int64_t ticks);  // for the first time
    bool has_mind(const EntityId& creature) const { return _lives.contains(creature); }
    void tick();

    // For minds, as they act: false when there is no way, or no room.
    bool step(ComplexItem& creature, Way way);
    bool step_toward(ComplexItem& creature, const Cell& goal, bool dry = true);
    bool chase_in_duel(ComplexItem& creature);  // true: that was its turn
    void fall_off(const ComplexItem& creature, Way way);
    // From a step to the next.
    std::int64_t ticks_for(const ComplexItem& creature, bool diagonal = false) const;
    const Occupancy& occupied();
    std::int64_t after_pause(std::int64_t now_ms, double seconds);  // more or less
    Random random = Random::from_entropy();
    std::size_t hunters_sent = 0;  // to all targets in turn

    // Its name among the targets of the flow fields.
    static std::string road_to(const EntityId& goal) { return "ent:" + goal; }

    std::optional<ComplexItem*> quarry_of(const ComplexItem& creature) const;
    EntityId barrier_of(const ComplexItem& creature) const;
    void breathe(ComplexItem& creature, std::int64_t now_ms);

    void struck(const ComplexItem& victim, const EntityId& by) override;
    void came_in(const Peer& peer, ComplexItem& body, const JoinGrant* grant) override;

private:
    struct Life {
        std::unique_ptr<Mind> mind;
        std::int64_t next_tick = 0;
    };
    void _lead_to_players();

    AreaServer& _area;
    EntityTable<Life> _lives{_area};
    std::int64_t _ticks = 0;             // while the area was awake: after its sleep, they don't all act at once
    std::optional<Occupancy> _occupied;  // once somebody looks in this tick
    bool _players_are_sought = false;
};
