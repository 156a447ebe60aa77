// A realm that is full or closed is no plain refusal: the title says how it is, and a full one is tried again by
// itself.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "client/link/join_rules.h"

namespace RealmNotice {

inline constexpr std::int64_t AUTO_RETRY_WINDOW_MS = 300'000;  // since the first refusal
inline constexpr int JITTER_SEC = 5;                           // that a try comes earlier or later, by chance
inline constexpr int MIN_RETRY_SEC = 10;
inline constexpr int DEFAULT_RETRY_SEC = 60;

std::string_view kind_of(const JoinRefusal& refusal);  // "full", "closed", or "" for any other refusal
// The seconds until the next try; -1: none by itself.
int next_retry_sec(const JoinRefusal& refusal, std::int64_t since_first_ms, int jitter_sec);
std::string countdown_line(int seconds_left);
std::string_view start_label(std::string_view kind);
std::string words_for(const JoinRefusal& refusal);

}  // namespace RealmNotice
