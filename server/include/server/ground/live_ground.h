// The ground as players have shaped it. Every change goes one way: planned, judged again, laid, settled, saved and
// told.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "rules/world/ground_edit_rules.h"
#include "server/feature.h"

class AreaServer;

class LiveGround final : public Feature {
public:
    explicit LiveGround(AreaServer& area);

    // What would change. Nothing does yet, and a plan may wait as long as it likes.
    GroundEditRules::Plan plan(const GroundEditRules::Want& want, int layer);
    // As the place is by now: gives what has changed, or why nothing could.
    GroundEditRules::Plan change(const GroundEditRules::Plan& planned);
    void reset();  // to what the area's makers laid

    GroundEditRules::Context place_on(int layer);

    void hydrate(const Value& saved);  // once the ground lies
    void give_way();                   // to the doors and things that designers have placed since
    void settle();                     // once everything stands

    void add_to_area(RowWriter& area) const override;
    void save(Value& state) const override;

private:
    struct Reach {
        std::uint64_t version = 0;  // of the grid
        std::vector<Cell> starts;
        std::shared_ptr<const GroundEditRules::ReachLabels> labels;
    };
    template <class See>
    void _each_edit(See&& see) const;  // a cell, what it is and what it was, in the grid's order
    bool _outlives_sleep(const Cell& cell) const;
    double _fill_bucket();
    void _lay(const GroundEditRules::Context& place, const GroundEditRules::Plan& plan);
    void _handle_debug_edit(Peer& peer, const Value& payload);

    AreaServer& _area;
    std::unordered_map<int, Reach> _reach;  // by layer
    double _bucket = GroundEditRules::BUCKET_BURST;
    std::int64_t _bucket_ms = 0;  // when it was last filled; 0: it is full
};
