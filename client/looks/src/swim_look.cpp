/*
 * Works out how bodies lie, sink and bob in water, how often they send out rings, and how a thing
 * covering several cells faces. The poses are matrices built by swim_pose(): pose() is the
 * finished one, and blend() leads into it as its share grows from 0 to 1. Bobbing and rings depend
 * only on time, a count and a phase taken from the body's id, so nothing is stored between frames.
 */
#include "client/swim_look.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "client/units.h"
#include "core/numbers.h"
#include "core/random.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"

namespace {

// Of a swimmer with a skeleton: where its hips are, stroking and upright, and how far under the surface.
constexpr float FWD_HIPS = 1.08f, FWD_HIPS_Z = -0.11f, FWD_TILT = 0.87266463f /* 50° */, FWD_BELOW = 0.14f;
constexpr float IDLE_HIPS = 0.95f, IDLE_BELOW = 0.12f;

constexpr double BODY_RING_SECONDS = 1.7, BODY_RING_JITTER = 0.3;
constexpr double RING_SECONDS = 2.2, RING_JITTER = 0.4;

// A still of 0 is stroking and 1 is upright, while sunk and tipped tell how much of the sinking
// and tilting is done. Upright at scale 1 with the surface at 0.5, the hips go from 0.95 to 0.5 -
// 0.12 = 0.38, so the body drops by 0.57.
glm::mat4 swim_pose(float still, float scale, float surface, float sunk, float tipped) {
    const glm::vec3 hips =
        scale * glm::vec3(0, glm::mix(FWD_HIPS, IDLE_HIPS, still), glm::mix(FWD_HIPS_Z, 0.0f, still));
    const float below = glm::mix(FWD_BELOW, IDLE_BELOW, still) * scale;
    const glm::vec3 turn(-FWD_TILT * (1 - still) * tipped, 0, 0);
    // Moves the body back by as much as the turn shifted its hips, so that it tilts about them and
    // not about its feet.
    const glm::vec3 kept = hips - glm::vec3(placement(glm::vec3(0), turn, glm::vec3(1)) * glm::vec4(hips, 1));
    return placement(kept + glm::vec3(0, (surface - below - hips.y) * sunk, 0), turn, glm::vec3(1));
}

}  // namespace

float SwimLook::surface_above_feet(double wade, double sink) {
    return static_cast<float>(wade - sink) * Units::CELL_3D;
}

// Fast at first and slow at the end: halfway through, 0.75 of the sinking is done.
float SwimLook::sink_part(float share) { return 1 - (1 - share) * (1 - share); }

float SwimLook::tip_part(float share) { return static_cast<float>(Numbers::smooth_step(TIP_FROM, 1, share)); }

// Phases from 0 to 1 give gaps of 1.55 to 1.85 seconds.
float SwimLook::body_ring_gap(double phase) {
    return static_cast<float>(BODY_RING_SECONDS + BODY_RING_JITTER * (phase - 0.5));
}

glm::mat4 SwimLook::pose(float still, float scale, float surface) { return swim_pose(still, scale, surface, 1, 1); }

glm::mat4 SwimLook::blend(float share, float still, float scale, float surface, float arc) {
    share = glm::clamp(share, 0.0f, 1.0f);
    // The end is returned exactly, without the rounding that the sine of pi would leave in the
    // height.
    if (share == 1) return pose(still, scale, surface);
    glm::mat4 at = swim_pose(still, scale, surface, sink_part(share), tip_part(share));
    // The hop is highest at half the share and gone at both ends.
    at[3].y += std::sin(share * std::numbers::pi_v<float>) * arc * scale;
    return at;
}

SwimLook::Bob SwimLook::bob_at(double seconds, double phase) {
    const double at = 2 * std::numbers::pi * (seconds / BOB_SECONDS + phase);
    // The roll runs 1.1 radians ahead of the height, so the two don't peak together.
    return {std::sin(at) * BOB, std::sin(at + 1.1) * BOB_ROLL};
}

double SwimLook::phase_of(std::string_view id) {
    // The low 16 bits become a share from 0 to 1, with both ends possible.
    return static_cast<double>(Random::from_text(id).next() & 65535) / 65535;
}

// The extra depth grows over the last SETTLE_LAST seconds before sink_in and then stays. A
// negative sink_in means none.
double SwimLook::settle_at(double seconds, double sink_in) {
    if (sink_in < 0) return 0;
    return std::clamp((seconds - (sink_in - SETTLE_LAST)) / SETTLE_LAST, 0.0, 1.0) * SETTLE_DEPTH;
}

double SwimLook::ring_gap(double phase, int rings) {
    // Each ring shifts the sine by 2.3, so gaps vary between 1.8 and 2.6 seconds: at phase 0 the
    // first two are 2.2 and 2.5.
    return RING_SECONDS + RING_JITTER * std::sin(2 * std::numbers::pi * phase + rings * 2.3);
}

::Way SwimLook::facing_from_cells(std::string_view kind, const std::vector<Cell>& cells) {
    if (cells.size() < 2) return ::Way::NONE;
    const auto count = [&](int Cell::* side) {
        std::vector<int> values;
        for (const Cell& cell : cells) values.push_back(cell.*side);
        std::sort(values.begin(), values.end());
        return std::unique(values.begin(), values.end()) - values.begin();
    };
    // Distinct columns and rows are compared, and a tie counts as wide. Cells (3,5) and (4,5) have
    // two columns and one row, so a footprint 2 wide and 1 deep faces south, and one 1 wide and 2
    // deep faces east.
    const bool lies_wide = count(&Cell::x) >= count(&Cell::y);
    const Footprint footprint = PlacementRules::footprint_of(kind);
    return (footprint.width >= footprint.depth) == lies_wide ? ::Way::SOUTH : ::Way::EAST;
}

Cell SwimLook::anchor_of(const std::vector<Cell>& cells, const Cell& otherwise) {
    if (cells.empty()) return otherwise;
    Cell anchor = cells.front();
    // The least x and the least y are taken apart, so the anchor need not be one of the cells:
    // (2,5) and (3,4) give (2,4).
    for (const Cell& cell : cells) anchor.x = std::min(anchor.x, cell.x), anchor.y = std::min(anchor.y, cell.y);
    return anchor;
}

bool SwimLook::creature_wades(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    return row.swims && !row.aquatic;
}
