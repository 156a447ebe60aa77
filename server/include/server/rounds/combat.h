// All that fights without casting: towers strike, healers mend, and bodies strike whoever is beside them.
#pragma once

#include <cstdint>
#include <string_view>

#include "server/entity_table.h"

class AreaServer;
struct Hit;

class Combat {
public:
    explicit Combat(AreaServer& area) : _area(area) {}

    void tick();

    // Each body has one clock for all its blows, whatever they are.
    bool is_ready(const EntityId& body, std::int64_t now_ms) const;
    void wait(const EntityId& body, double seconds, std::int64_t now_ms);
    void begin_anew() { _ready_ms.clear(); }

    // Everybody sees what flies from one to the other.
    void tell_bolt(const EntityId& from, std::string_view type, const Hit& hit, double scale = 1);

private:
    AreaServer& _area;
    EntityTable<std::int64_t> _ready_ms{_area};
};
