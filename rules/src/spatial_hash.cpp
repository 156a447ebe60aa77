#include "rules/spatial_hash.h"

namespace {

std::int64_t key_of(std::int64_t column, std::int64_t row) { return (row + 1024) * 65536 + column + 1024; }

}  // namespace

void SpatialHash::insert(const EntityId& id, int x, int y) {
    _buckets[key_of(x / BUCKET_SIZE, y / BUCKET_SIZE)].push_back({id, x, y});
}

std::vector<EntityId> SpatialHash::query_chebyshev(int x, int y, int radius) const {
    std::vector<EntityId> found;
    // One bucket more on each side: division cuts toward 0, also for what lies before the first cell.
    for (int row = (y - radius) / BUCKET_SIZE - 1; row <= (y + radius) / BUCKET_SIZE + 1; ++row)
        for (int column = (x - radius) / BUCKET_SIZE - 1; column <= (x + radius) / BUCKET_SIZE + 1; ++column) {
            const auto bucket = _buckets.find(key_of(column, row));
            if (bucket == _buckets.end()) continue;
            for (const Entry& entry : bucket->second)
                if (chebyshev({x, y}, {entry.x, entry.y}) <= radius) found.push_back(entry.id);
        }
    return found;
}
