// Dens: things that let out creatures, one after another, as long as there aren't too many of them.
#pragma once

#include <cstdint>

#include "core/value.h"
#include "rules/rounds/mini_game.h"
#include "server/cadence.h"
#include "server/entity_table.h"

class AreaServer;
struct ComplexItem;

class Dens {
public:
    explicit Dens(AreaServer& area) : _area(area) {}

    void tick(std::int64_t elapsed_us);
    void begin_anew() { _dens.clear(); }
    // One of a brood that is lost without anybody's doing comes out once more.
    void give_back(const ComplexItem& lost);

    Value tallies() const;  // of the round, by den
    void hydrate(const Value& tallies);

private:
    struct Den {
        std::int64_t next_ms = 0;  // 0: nobody has looked at it yet
        int let_out = 0;           // in this round
    };
    struct Pace {
        MiniGame::Pace now;
        double first_sec = 0;
    };
    Pace _pace_of(const ComplexItem& thing, const Den& den) const;
    bool _has_budget(const Den& den) const;
    void _let_out(const ComplexItem& thing, Den& den, const MiniGame::Pace& pace);
    int _alive(const std::string& kind) const;

    AreaServer& _area;
    Cadence _cadence{500'000};
    EntityTable<Den> _dens{_area};
};
