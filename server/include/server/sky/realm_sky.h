// The realm's sky over this area: it asks for each sky thing in its turn, as the area's rules have it.
#pragma once

#include <cstdint>
#include <string_view>

#include "server/cadence.h"

class AreaServer;

class RealmSky {
public:
    explicit RealmSky(AreaServer& area);

    void tick(std::int64_t elapsed_us);

    bool has(std::string_view rule) const;  // "storm" and the like
    bool is_indoors() const;
    bool wants_night() const;  // somebody's night matters here

private:
    AreaServer& _area;
    Cadence _beat;
};
