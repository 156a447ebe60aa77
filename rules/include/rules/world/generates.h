// How something makes an element by itself: the `generates` block of a ground, a kind or a placed thing.
#pragma once

#include <algorithm>

#include "core/value.h"

struct Generates {
    int kw = 0;          // 0: it makes none
    int instead_kw = 0;  // now and then another element
    double instead_one_in = 0;
    int scatter = 0;        // cells that a drop flies; 0: it grows where its ground is
    int max = 1;            // on one cell
    int max_on_ground = 0;  // of one source; 0: no such cap
    double min_interval_sec = 60, max_interval_sec = 0;
    double first_interval_sec = 0;  // 0: as any other

    double longest_interval_sec() const { return std::max(min_interval_sec, max_interval_sec); }

    // With what the block says of its own, key by key. A number that is no element makes none.
    Generates with(const Value& block) const;
};
