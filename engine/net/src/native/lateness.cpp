#include "native/lateness.h"

#include <algorithm>
#include <utility>

namespace Net {

std::optional<std::string> Lateness::mark(std::int64_t now_ms) {
    constexpr std::size_t MOST = 64;  // whoever answers the first one late doesn't make us keep thousands
    if ((!_best_ms && !_under_way.empty()) || _under_way.size() >= MOST) return std::nullopt;
    return _under_way.emplace_back(std::to_string(++_count), now_ms).name;
}

// The other side may answer several by the last of them.
void Lateness::is_back(std::string_view mark, std::int64_t now_ms) {
    const auto sent = std::ranges::find(_under_way, mark, &Mark::name);
    if (sent == _under_way.end()) return;
    const std::int64_t took_ms = now_ms - sent->sent_ms;
    _best_ms = std::min(_best_ms.value_or(took_ms), took_ms);
    _under_way.erase(_under_way.begin(), sent + 1);
}

// Whoever has fallen behind gets everything first. A line may have become another one by then, and is timed anew.
bool Lateness::keeps_up(std::int64_t now_ms, std::int64_t most_ms) {
    if (_under_way.empty()) {
        if (std::exchange(_is_behind, false)) _best_ms.reset();
    } else if (_best_ms && now_ms - _under_way.front().sent_ms > *_best_ms + most_ms) {
        _is_behind = true;
    }
    return !_is_behind;
}

}  // namespace Net
