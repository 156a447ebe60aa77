#include "server/settings.h"

#include <gtest/gtest.h>
#include <stdlib.h>

TEST(AreaSettings, HoldsWhatIsSaidWithinItsFloors) {
    const AreaSettings bare = AreaSettings::read(Arguments());
    EXPECT_EQ(bare.max_peers, 64);
    EXPECT_TRUE(bare.freeze_when_empty);
    EXPECT_TRUE(bare.standalone());

    const AreaSettings odd = AreaSettings::read(Arguments(std::vector<std::string>{
        "--max-peers=0", "--creature-interval-ticks=-3", "--away-fade-sec=100", "--load-test-ticks=200",
        "--freeze-when-empty=1", "--interest-radius=wide", "--castles=3,4;;5,6;7"}));
    EXPECT_EQ(odd.max_peers, 1);
    EXPECT_EQ(odd.creature_interval_ticks, 1);
    EXPECT_EQ(odd.away_gone_sec, 101);
    EXPECT_FALSE(odd.freeze_when_empty);  // a load test never sleeps
    EXPECT_EQ(odd.interest_radius, 0);
    EXPECT_EQ(odd.castles, (std::vector<Cell>{{3, 4, 0}, {5, 6, 0}}));
}

TEST(AreaSettings, TakesTheTokenOfTheEnvironmentFirst) {
    char program[] = "area_server", dashes[] = "--", token[] = "--spawn-token=seen-by-all";
    char* texts[] = {program, dashes, token, nullptr};
    setenv("TEV_SPAWN_TOKEN", "kept", 1);
    EXPECT_EQ(AreaSettings::read(settings_of_process(3, texts)).spawn_token, "kept");
    setenv("TEV_SPAWN_TOKEN", "", 1);
    EXPECT_EQ(AreaSettings::read(settings_of_process(3, texts)).spawn_token, "seen-by-all");
    unsetenv("TEV_SPAWN_TOKEN");
}
