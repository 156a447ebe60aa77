// The client's black box: the newest lines of its log, kept for the whole run, and the report that brings them along.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "core/log.h"
#include "core/value.h"

namespace Diagnostics {

inline constexpr std::size_t CAPACITY = 200;
inline constexpr std::size_t MAX_LINE = 400;  // in characters, with its time

void record(std::string_view line);
void log(std::string_view label, std::string_view message);  // to the console too
std::vector<std::string> lines();                            // oldest first
void clear();

std::string platform();
std::string build();

// One frame long at most: the oldest lines stay out of it when they have no room.
Value report_payload(std::string_view trigger, const Value& extra = Value::object());

// For the log: the same without what lets people in.
Value without_secrets(Value value);

}  // namespace Diagnostics
