// Things that shed an element now and then, onto the cells around them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/generation.h"
#include "server/cadence.h"
#include "server/feature.h"

class AreaServer;

class Shedding final : public Feature {
public:
    explicit Shedding(AreaServer& area) : _area(area) {}

    // By its kind, and by its placement's own block.
    void begin(const ComplexItem& thing, const Value& own = {});
    void begin_anew() { _sources.clear(); }
    void tick(std::int64_t elapsed_us);
    std::size_t sources() const { return _sources.size(); }

    void entity_gone(const ComplexItem& thing) override;

private:
    struct Source {
        EntityId thing;
        Generation::Source from;
        std::int64_t next_ms = 0;
    };
    std::int64_t _next_ms(const Generates& generates);
    void _shed(const Generation::Source& from);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    Cadence _cadence{5'000'000};
    std::vector<Source> _sources;
};
