// The browser lets the sockets work between the frames.
#include "net/net.h"

void Net::wait(std::int64_t) {}
