// What grows on the ground.
#include "client/ground/growth.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "client/units.h"
#include "core/lists.h"

namespace {

constexpr int FLOWERS = 20, PATH = 12;

// Lists tufts before flowers and keeps their order, so two results can be compared as a whole.
// Plants in the cells of without are left out.
std::vector<glm::vec3> places(const Growth::Plants& plants, const CellSet& without = {}) {
    std::vector<glm::vec3> all;
    for (const auto* const list : {&plants.tufts, &plants.flowers})
        for (const Growth::Plant& plant : *list)
            if (!without.contains(Units::cell_of(plant.at))) all.push_back(plant.at);
    return all;
}

TEST(Growth, LeavesBareWhatIsCoveredAndMovesNothingElse) {
    AreaGrid meadow(8, 8);
    meadow.apply_ground(std::vector<int>(meadow.cells.size(), FLOWERS));
    const Growth::Plants before = Growth::plants_on(meadow, {}, false);
    const Cell paved(2, 3), covered(5, 5);
    meadow.set_ground(paved, PATH);
    const auto after = places(Growth::plants_on(meadow, {covered}, false));
    EXPECT_LT(after.size(), places(before).size());
    // Equal in place and in order, so what grows in one cell must not depend on its neighbours, as
    // it would if one run of random numbers served the whole area.
    EXPECT_EQ(after, places(before, {paved, covered}));

    const auto few = places(Growth::plants_on(meadow, {covered}, true));
    // Thinning only takes plants away: those that remain, about a third, stand where they stood.
    EXPECT_TRUE(std::all_of(few.begin(), few.end(), [&](const glm::vec3& at) { return holds(after, at); }));
    EXPECT_NEAR(static_cast<double>(few.size()) / static_cast<double>(after.size()), 0.33, 0.1);
}

}  // namespace
