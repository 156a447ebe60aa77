/*
 * Runs the log in child processes whose output has been redirected, since both cases would disturb
 * the test runner itself. The exit code and the text on the error stream carry the result back.
 */
#include "core/log.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

TEST(Log, OutlivesItsReader) {
    const auto write_to_nobody = [] {
        int ends[2];
        if (pipe(ends) != 0) _exit(1);
        dup2(ends[1], STDOUT_FILENO);
        // Without a reader, a write to the pipe raises SIGPIPE, which by default ends the process.
        // Reaching the exit code 7 shows that the line got past that.
        close(ends[0]);
        Log::line("is anybody there?");
        _exit(7);
    };
    EXPECT_EXIT(write_to_nobody(), testing::ExitedWithCode(7), "");
}

TEST(Log, KeepsItsLinesWholeAmongOthers) {
    const auto warn_in_time = [] {
        // The real error stream is kept, because the text that EXPECT_EXIT compares is read from
        // there.
        const int console = dup(STDERR_FILENO);
        int ends[2];
        // This kind of socket keeps messages apart, so one read returns one write. A time stamp
        // written separately from its text would arrive alone and fail the pattern.
        if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends) != 0) _exit(1);
        dup2(ends[1], STDERR_FILENO);
        Log::tell_time();
        Log::warning("careful");
        char room[100];
        const ssize_t size = read(ends[0], room, sizeof room);  // of the first write
        _exit(write(console, room, static_cast<std::size_t>(size)) == size ? 0 : 1);
    };
    EXPECT_EXIT(warn_in_time(), testing::ExitedWithCode(0),
                "^20[0-9-]{8} [0-9][0-9]:[0-9][0-9]:[0-9][0-9]\\.[0-9]{3}Z careful\n$");
}
