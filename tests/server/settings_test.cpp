/*
 * Reads area settings from command-line words and looks at the values that result, at what is
 * logged, and at where the spawn token comes from. A number below its floor is raised to it, while
 * one that can't be read makes the whole reading fail. An unknown setting is logged by its name
 * and passed over.
 */
#include "server/settings.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "core/log.h"

TEST(AreaSettings, HoldsWhatIsSaidWithinItsFloors) {
    const AreaSettings bare = AreaSettings::read({}).value();
    EXPECT_EQ(bare.max_peers, 64);
    EXPECT_TRUE(bare.freeze_when_empty);
    EXPECT_TRUE(bare.standalone());

    const AreaSettings odd = AreaSettings::read({"--max-peers=0", "--creature-interval-ticks=-3", "--away-fade-sec=100",
                                                 "--load-test-ticks=200", "--freeze-when-empty=1",
                                                 "--castles=3,4;;5,6;7", "--only-local-pages=true"})
                                 .value();
    EXPECT_EQ(odd.max_peers, 1);
    EXPECT_EQ(odd.creature_interval_ticks, 1);
    // Being gone has to come after the fade: with a fade at 100 seconds the value becomes 101.
    EXPECT_EQ(odd.away_gone_sec, 101);
    EXPECT_FALSE(odd.freeze_when_empty);  // a load test never sleeps
    EXPECT_TRUE(odd.only_local_pages);
    // Of the four pieces between the semicolons, the blank one and the lone 7 are dropped; the
    // others get layer 0.
    EXPECT_EQ(odd.castles, (std::vector<Cell>{{3, 4, 0}, {5, 6, 0}}));
}

TEST(AreaSettings, SayWhatIsWrongWithThem) {
    const struct {
        std::vector<std::string> words;
        bool is_read;
        std::string told;  // "": nothing
    } cases[] = {
        {{"--game-port=8081", "--", "--max-peers=1"}, true, ""},
        {{"--game-port", "8081"}, false, "--game-port has no value"},
        {{"--game-port=8o81"}, false, "--game-port=8o81"},
        {{"--max-peers=99999999999"}, false, "--max-peers=99999999999"},
        {{"--away-fade-sec="}, false, "--away-fade-sec="},
        {{"--gmae-port=8081"}, true, "--gmae-port is no setting"},
        {{"--spawn-tokn=secret", "secret"}, true, "--spawn-tokn is no setting"},
    };
    for (const auto& c : cases) {
        std::string told;
        // Listens for the length of one case, so that told holds that case's lines alone.
        const Log::Catch log([&](Log::Level, std::string_view line) { told += line; });
        EXPECT_EQ(AreaSettings::read(c.words).has_value(), c.is_read) << c.words[0];
        EXPECT_TRUE(c.told.empty() ? told.empty() : told.find(c.told) != told.npos) << told;
        EXPECT_EQ(told.find("secret"), told.npos);
    }
}

TEST(AreaSettings, TakesTheTokenOfTheEnvironmentFirst) {
    char program[] = "area_server", dashes[] = "--", token[] = "--spawn-token=seen-by-all";
    char* texts[] = {program, dashes, token, nullptr};
    // The environment belongs to the whole process, so the variable is taken out again at the end,
    // before other tests can read it.
    setenv("TEV_SPAWN_TOKEN", "kept", 1);
    EXPECT_EQ(settings_of_process(3, texts)->spawn_token, "kept");
    setenv("TEV_SPAWN_TOKEN", "", 1);
    EXPECT_EQ(settings_of_process(3, texts)->spawn_token, "seen-by-all");
    unsetenv("TEV_SPAWN_TOKEN");
}
