// Whether the other side of a line gets in time what is sent to it: marks go along, and it sends them back. Times are
// the caller's.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

namespace Net {

class Lateness {
public:
    // What to send behind the rest; nothing while nobody knows yet how long one takes, or many are on their way.
    std::optional<std::string> mark(std::int64_t now_ms);
    void is_back(std::string_view mark, std::int64_t now_ms);

    bool keeps_up(std::int64_t now_ms, std::int64_t most_ms);

private:
    struct Mark {
        std::string name;
        std::int64_t sent_ms;
    };
    std::deque<Mark> _under_way;  // oldest first
    std::int64_t _count = 0;
    std::optional<std::int64_t> _best_ms;  // there and back
    bool _is_behind = false;
};

}  // namespace Net
