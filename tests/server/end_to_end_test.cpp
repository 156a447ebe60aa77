// Real area servers, seen by players and a director that share no code with them.
#include <gtest/gtest.h>

#include <filesystem>

#include "program.h"

TEST(EndToEnd, EveryStoryGoesWell) {
    const auto programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    Program stories({"/usr/bin/python3", "tests/server/end_to_end/stories.py", programs.string()});
    EXPECT_EQ(stories.wait(), 0);
    while (const auto line = stories.line())
        if (!line->starts_with("ok ")) ADD_FAILURE() << *line;
}
