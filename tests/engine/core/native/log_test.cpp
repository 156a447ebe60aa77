#include "core/log.h"

#include <gtest/gtest.h>
#include <unistd.h>

TEST(Log, OutlivesItsReader) {
    const auto write_to_nobody = [] {
        int ends[2];
        if (pipe(ends) != 0) _exit(1);
        dup2(ends[1], STDOUT_FILENO);
        close(ends[0]);
        Log::line("is anybody there?");
        _exit(7);
    };
    EXPECT_EXIT(write_to_nobody(), testing::ExitedWithCode(7), "");
}
