// What a won round has laid on the ground. The next one begins once it is taken.
#pragma once

#include <string>
#include <vector>

#include "core/ordered_map.h"
#include "core/random.h"
#include "core/value.h"
#include "rules/world/cell.h"
#include "server/names.h"

class AreaServer;
struct ComplexItem;
struct GroundItem;

class Reward {
public:
    explicit Reward(AreaServer& area) : _area(area) {}

    // Beside what was guarded, or bursting out of it all around. How many things lie there then.
    std::size_t lay_beside(const ComplexItem& guarded, int kw);
    std::size_t burst_from(const ComplexItem& guarded, const std::vector<int>& kws);
    // Of a boss, who can have fallen where nothing may lie: then around its home.
    std::size_t lay_loot(const ComplexItem& boss, const Cell& home);
    std::vector<int> roll(const Value& spills);

    bool holds(const std::string& item) const { return _items.contains(item); }
    bool takes_last(const std::vector<GroundItem>& lifted);  // of it; they are no reward any more
    std::vector<int> left() const;                           // elements
    const Cell& cell() const { return _cell; }               // of the first; (-1, -1) for none
    void forget();

private:
    void _lay(const Cell& cell, int kw, const Cell& from);

    AreaServer& _area;
    Random _random = Random::from_entropy();
    OrderedMap<std::string, int> _items;
    Cell _cell{-1, -1};
};
