// What the ground gives by itself: it grows on meadows and rocks, and volcanoes throw it.
#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/random.h"
#include "rules/world/generation.h"
#include "server/cadence.h"

class AreaServer;

class Growing {
public:
    explicit Growing(AreaServer& area) : _area(area) {}

    void survey();      // what was growing goes on
    void begin_anew();  // with the first of everything
    void ground_changed() { _is_outdated = true; }
    void tick(std::int64_t elapsed_us);
    // Every element that comes or goes is counted where it lies.
    void count(const Cell& cell, int kw, int more);

    static std::int64_t next_ms(const Generates& generates, Random& random);
    // Around a source, while there isn't enough of it yet.
    std::optional<Cell> landing_cell(const std::vector<Cell>& source, const Generates& generates, int kw,
                                     Random& random) const;

private:
    // Connected cells of one ground, and how much of their own lies on them.
    struct Patch {
        Generates generates;
        int lying = 0;
    };
    struct Sprout {
        Cell cell;
        std::size_t patch = 0;
        std::int64_t next_ms = 0;
    };
    struct Volcano {
        Generation::Group group;
        Cell centre;
        std::int64_t next_ms = 0;
    };
    void _grow(const Sprout& sprout);
    void _erupt(const Volcano& volcano);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    Cadence _cadence{5'000'000};
    bool _is_outdated = false;  // then the next round begins with a survey, which is too slow for each change
    std::vector<Patch> _patches;
    std::unordered_map<Cell, std::size_t> _patch_at;
    std::vector<Sprout> _sprouts;
    std::vector<Volcano> _volcanoes;
};
