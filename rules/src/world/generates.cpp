/*
 * Lays a block of data over existing settings and returns the result as a copy, where anything the
 * block leaves out keeps its former value.
 */
#include "rules/world/generates.h"

#include "rules/world/ground_types.h"

namespace {

int element_of(const Value& block) {
    const int kw = int_of<int>(block, "kw");
    // Ground that GroundTypes does not know becomes 0, which object_generator takes as generating
    // nothing.
    return GroundTypes::is_kw(kw) ? kw : 0;
}

}  // namespace

Generates Generates::with(const Value& block) const {
    Generates laid = *this;
    if (block.has("kw")) laid.kw = element_of(block);
    if (const Value* instead = block.find("instead")) {
        laid.instead_kw = element_of(*instead);
        laid.instead_one_in = real_of(*instead, "oneIn");
    }
    laid.scatter = int_of<int>(block, "scatter", scatter);
    laid.max = int_of<int>(block, "max", max);
    laid.max_on_ground = int_of<int>(block, "maxOnGround", max_on_ground);
    // The floor of one second holds for the inherited value too: 0.2 becomes 1.0.
    laid.min_interval_sec = std::max(1.0, real_of(block, "minIntervalSec", min_interval_sec));
    laid.max_interval_sec = real_of(block, "maxIntervalSec", max_interval_sec);
    laid.first_interval_sec = real_of(block, "firstIntervalSec", first_interval_sec);
    return laid;
}
