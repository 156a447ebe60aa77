// What comes out of the sky for everybody: stars, change crystals, hail and lightning. It lands as things on the
// ground.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/random.h"
#include "rules/sky/sky_rules.h"
#include "rules/world/cell.h"

class AreaServer;
class Value;

class SkyFalls {
public:
    explicit SkyFalls(AreaServer& area) : _area(area) {}

    void land(std::int64_t now_ms);  // what is due
    void let_star_fall(bool watched, std::int64_t now_ms);
    void turn_up_crystals(std::int64_t now_ms);
    void storm(std::int64_t now_ms);

private:
    struct Landing {
        std::int64_t at_ms = 0;
        Cell cell;
        int kw = 0;
        bool fell = false;  // players see it fall once more as it lands
    };
    // Where ground may be shaped: a region, or all of the area.
    struct Place {
        std::string id;
        CellRect rect;  // without a size: all
    };

    std::vector<Place> _crystal_places() const;
    std::vector<Cell> _players() const;                     // who is here
    int _count(int kw, const CellRect& within = {}) const;  // that lie or are on their way
    bool _may_lie(const Cell& cell) const;
    std::optional<Cell> _anywhere();
    std::optional<Cell> _near_someone(int radius);
    void _hail(std::int64_t now_ms);
    void _strike(std::int64_t now_ms);
    void _tell(std::string_view kind, const Cell& cell, int kw, double in_sec, const Value* stones = nullptr);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    std::vector<Landing> _landings;
    std::map<std::string, std::int64_t> _crystal_due_ms;  // by place; none runs while nobody is here
    std::int64_t _hail_due_ms = 0, _lightning_due_ms = 0;
};
