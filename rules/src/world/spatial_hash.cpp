/*
 * Finds everything within a square distance of a point without looking at all entries. insert
 * sorts entries into buckets by column and row and widens the spans in use; query_chebyshev visits
 * only buckets inside those spans, then tests each entry exactly.
 */
#include "rules/world/spatial_hash.h"

#include <algorithm>

namespace {

// The 1024 shifts columns and rows a little below 0 into the positive. Column -1 in row 0 gives
// 1024 * 65536 + 1023. Keys stay distinct while column + 1024 lies between 0 and 65535.
std::int64_t key_of(std::int64_t column, std::int64_t row) { return (row + 1024) * 65536 + column + 1024; }

}  // namespace

void SpatialHash::Span::reach(std::int64_t bucket) {
    first = std::min(first, bucket);
    last = std::max(last, bucket);
}

// One bucket more on each side: division cuts toward 0, also for what lies before the first cell.
SpatialHash::Span SpatialHash::Span::around(std::int64_t middle, std::int64_t radius) const {
    // With buckets of 8, middle 3 and radius 5 run from -2 / 8 - 1 = -1 to 8 / 8 + 1 = 2, before
    // the spans in use cut this down.
    return {std::max(first, (middle - radius) / BUCKET_SIZE - 1), std::min(last, (middle + radius) / BUCKET_SIZE + 1)};
}

// An id that is inserted twice is kept and found twice.
void SpatialHash::insert(const EntityId& id, int x, int y) {
    const int column = x / BUCKET_SIZE, row = y / BUCKET_SIZE;
    _columns.reach(column);
    _rows.reach(row);
    _buckets[key_of(column, row)].push_back({id, x, y});
}

std::vector<EntityId> SpatialHash::query_chebyshev(int x, int y, int radius) const {
    std::vector<EntityId> found;
    const Span columns = _columns.around(x, radius), rows = _rows.around(y, radius);
    for (std::int64_t row = rows.first; row <= rows.last; ++row)
        for (std::int64_t column = columns.first; column <= columns.last; ++column) {
            const auto bucket = _buckets.find(key_of(column, row));
            if (bucket == _buckets.end()) continue;
            for (const Entry& entry : bucket->second)
                if (chebyshev({x, y}, {entry.x, entry.y}) <= radius) found.push_back(entry.id);
        }
    return found;
}
