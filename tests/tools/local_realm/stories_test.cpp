// A real local realm with real areas, seen by players that share no code with it.
#include <gtest/gtest.h>

#include <filesystem>

#include "program.h"

namespace {

void tell(const std::string& script) {
    const auto programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    Program stories({"/usr/bin/python3", "tests/tools/local_realm/" + script, programs.string()});
    EXPECT_EQ(stories.wait(), 0);
    while (const auto line = stories.line())
        if (!line->starts_with("ok ")) ADD_FAILURE() << *line;
}

}  // namespace

TEST(LocalRealm, EveryStoryGoesWell) { tell("stories.py"); }

TEST(LocalRealm, LosesAndDoublesNothingInAnAccident) { tell("accidents.py"); }

TEST(LocalRealm, AddsUpAfterRandomMinutes) { tell("random_minutes.py"); }

TEST(LocalRealm, KeepsItsHerdTogether) { tell("crossings.py"); }

TEST(LocalRealm, KeepsPeoplesLands) { tell("lands.py"); }
