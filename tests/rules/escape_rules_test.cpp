// Whether a body gets away from where it is.
#include "rules/bodies/escape_rules.h"

#include <gtest/gtest.h>

#include "grids.h"

// From (4, 1) to the first column.
TEST(EscapeRules, KnowEveryMove) {
    enum Body : std::uint8_t { WALKS, LEAPS, FLIES };
    const struct {
        std::initializer_list<std::string_view> rows;
        Body body;
        bool gets_away;
    } cases[] = {
        {{"........", "........", "........"}, WALKS, true},
        {{"../+++++", "..++~+++", "..++++++"}, LEAPS, false},  // nobody leaps out of deep water,
        {{"../+++++", "..++~+++", "..++++++"}, FLIES, false},  // or takes off from there
        {{"../+++++", "..++.+++", "..++++++"}, FLIES, false},  // and no wing rises higher
        {{".~~~~~~~", ".~~~~~~~", ".~~~~~~~"}, WALKS, true},
        {{"...bbb..", "...b.b..", "...bbb.."}, WALKS, false},
        {{"...bbb..", "...b.b..", "...bbb.."}, LEAPS, true},
        {{".oo..ooo", ".oo..ooo", ".oo..ooo"}, LEAPS, true},
        {{".ooo.ooo", ".ooo.ooo", ".ooo.ooo"}, LEAPS, false},
        {{".ooo.ooo", ".ooo.ooo", ".ooo.ooo"}, FLIES, true},
    };
    for (const auto& c : cases) {
        const AreaGrid grid = grid_of(c.rows);
        const Statuses none;
        EXPECT_EQ(EscapeRules::gets_away(
                      {.cell = {4, 1}, .can_run = true, .may_jump = c.body != WALKS, .statuses = none}, c.body == FLIES,
                      {grid, {}, {}}, [](const Cell& to) { return to.x == 0; }, 99),
                  c.gets_away)
            << c.rows.begin()[1] << c.body;
    }
}
