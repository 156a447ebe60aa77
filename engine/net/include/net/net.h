// What all sockets share: the numbers of their failures, and the wait in which they work.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

// One message for many: they share the text.
using SharedText = std::shared_ptr<const std::string>;

namespace Net {

// Failures as they stand in the log and in words to the player: the numbers stay as they are.
enum class Error {
    NONE = 0,
    BAD_ADDRESS = 1,    // nothing that could be asked or listened on
    PORT_TAKEN = 2,     // or not ours to take
    NOT_OPEN = 3,       // no such peer, or no open socket
    FULL = 4,           // more would wait for the other side than may
    HOST_UNKNOWN = 5,   // its name leads nowhere
    NO_CONNECTION = 6,  // nobody answers, or not in the way that was asked for
    NOT_TRUSTED = 7,    // no certificate for that name
    BROKEN_OFF = 8,     // the other side went away before the end
    TIMED_OUT = 9,
    TOO_LARGE = 10,
    NOT_WRITTEN = 11,  // the file could not be kept
};

// The main loop's idle time, spent in the sockets: what was sent leaves, and what comes in lies ready for the next
// `poll`. Calls nobody. With 0 it does what can be done at once.
void wait(std::int64_t us);

}  // namespace Net
