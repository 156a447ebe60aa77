#include "client/link/realm_notice.h"

#include <algorithm>
#include <limits>

#include "core/text.h"

std::string_view RealmNotice::kind_of(const JoinRefusal& refusal) {
    const bool is_busy = refusal.code == "SERVER_BUSY";
    if (refusal.code == "REALM_OFFLINE" || (is_busy && refusal.reason == "offline")) return "closed";
    return refusal.code == "REALM_FULL" || is_busy ? "full" : "";
}

int RealmNotice::next_retry_sec(const JoinRefusal& refusal, std::int64_t since_first_ms, int jitter_sec) {
    if (kind_of(refusal) != "full" || since_first_ms >= AUTO_RETRY_WINDOW_MS) return -1;
    constexpr int LONGEST = std::numeric_limits<int>::max() - JITTER_SEC;
    const int wait = refusal.retry_after_sec > 0 ? std::min(refusal.retry_after_sec, LONGEST) : DEFAULT_RETRY_SEC;
    return std::max(MIN_RETRY_SEC, wait + std::clamp(jitter_sec, -JITTER_SEC, JITTER_SEC));
}

std::string RealmNotice::countdown_line(int seconds_left) {
    if (seconds_left < 0) return {};
    return seconds_left == 0 ? "Trying again now" : Text::format("Trying again in %d s", seconds_left);
}

std::string_view RealmNotice::start_label(std::string_view kind) {
    return kind == "closed" ? "Realm closed" : "Realm full";
}

std::string RealmNotice::words_for(const JoinRefusal& refusal) {
    if (std::string told = Text::trim(refusal.message); !told.empty()) return told;
    return kind_of(refusal) == "closed" ? "The realm is closed for now."
                                        : "The realm is full right now — every path is crowded.";
}
