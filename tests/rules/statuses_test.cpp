/*
 * Checks how status rows are read, replaced and erased, and how their amounts become factors for
 * pace and stamina drain.
 */
#include "rules/spells/statuses.h"

#include <gtest/gtest.h>

#include "json.h"

TEST(Statuses, ChangePaceAndStamina) {
    const struct {
        const char* rows;
        // Slowed and swift multiply, 0.5 * 1.5 = 0.75, while vigour divides: 2 halves the drain. A
        // missing, zero or negative amount leaves the factor at 1.
        double pace, drain;
    } cases[] = {
        {"[]", 1, 1},
        {R"([{"id": "slowed", "amount": 0.5}, {"id": "swift", "amount": 1.5}])", 0.75, 1},
        {R"([{"id": "slowed"}, {"id": "vigour", "amount": 2}])", 1, 0.5},
        {R"([{"id": "swift", "amount": -1}, {"id": "vigour", "amount": 0}])", 1, 1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(pace_of(Statuses::read(json(c.rows), 0)), c.pace) << c.rows;
        EXPECT_EQ(drain_of(Statuses::read(json(c.rows), 0)), c.drain) << c.rows;
    }
}

TEST(Statuses, TravelInRows) {
    const Statuses read = Statuses::read(json(R"([{"id": "tinted", "left": 500, "data": {"kw": 30}}, 7, {"left": 9},
        {"id": "haunted", "left": 1e18, "until": 3, "amount": 2}, {"id": "frozen", "left": -5}])"),
                                         100);
    // The time left is added to the given now of 100, so 500 ends at 600; a negative rest counts
    // as 0.
    EXPECT_EQ(read.find("tinted")->ends_ms, 600);
    EXPECT_EQ(read.find("frozen")->ends_ms, 100);
    EXPECT_EQ(read.find("haunted")->amount, 2) << "also one that nobody knows";
    EXPECT_TRUE(Statuses::read("frozen", 0).empty());

    Statuses statuses = read;
    // Putting a known id replaces its row, so the amount goes from 2 to 3.
    statuses.put({"haunted", 400, 3, {}});
    EXPECT_EQ(statuses.find("haunted")->amount, 3);
    EXPECT_TRUE(statuses.erase("frozen"));
    EXPECT_FALSE(statuses.erase("frozen"));
}
