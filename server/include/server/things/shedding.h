// Things and creatures that shed an element now and then: things onto the cells around them, creatures where they walk.
#pragma once

#include <cstdint>
#include <vector>

#include "core/random.h"
#include "core/value.h"
#include "rules/world/generation.h"
#include "server/entity_table.h"
#include "server/feature.h"

class AreaServer;

class Shedding final : public Feature {
public:
    explicit Shedding(AreaServer& area) : _area(area) {}

    // By its kind, and by its placement's own block.
    void begin(const ComplexItem& thing, const Value& own = {});
    void follow(const ComplexItem& creature);  // if its kind sheds
    void begin_anew() { _things.clear(); }
    std::size_t sources() const { return _things.size(); }
    void shed_due(std::int64_t now_ms);

    enum class Shed : std::uint8_t {
        FELL,
        WAITS,  // nothing can lie where it is now
        SPENT   // there is enough of it about
    };
    Shed shed_from(const ComplexItem& creature, int kw, int most);

    void entity_gone(const ComplexItem& thing) override;

private:
    struct Source {
        EntityId thing;
        Generation::Source from;
        std::int64_t next_ms = 0;
    };
    struct Trail {
        Generates generates;
        std::int64_t next_ms = 0;
    };
    std::int64_t _first_ms(const Generates& generates);
    void _shed(const Generation::Source& from);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    std::vector<Source> _things;
    EntityTable<Trail> _trails{_area};  // by creature
};
