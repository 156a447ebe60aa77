// Finds who is near a cell without looking at everybody. Filled anew before each use.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "rules/cell.h"
#include "rules/ids.h"

class SpatialHash {
public:
    static constexpr int BUCKET_SIZE = 8;

    void clear() { _buckets.clear(); }
    void insert(const EntityId& id, int x, int y);
    // On every layer, the rim included: by rows of buckets, then columns, then in the order of insertion.
    std::vector<EntityId> query_chebyshev(int x, int y, int radius) const;

private:
    struct Entry {
        EntityId id;
        int x, y;
    };
    std::unordered_map<std::int64_t, std::vector<Entry>> _buckets;
};
