// Finds who is near a cell without looking at everybody. Filled anew before each use.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "rules/wire/ids.h"
#include "rules/world/cell.h"

class SpatialHash {
public:
    static constexpr int BUCKET_SIZE = 8;

    void clear() { *this = {}; }
    void insert(const EntityId& id, int x, int y);
    // On every layer, the rim included: by rows of buckets, then columns, then in the order of insertion.
    std::vector<EntityId> query_chebyshev(int x, int y, int radius) const;

private:
    struct Entry {
        EntityId id;
        int x, y;
    };
    // The buckets between which anything lies.
    struct Span {
        std::int64_t first = 0, last = 0;
        void reach(std::int64_t bucket);
        Span around(std::int64_t middle, std::int64_t radius) const;
    };

    std::unordered_map<std::int64_t, std::vector<Entry>> _buckets;
    Span _columns, _rows;
};
