// Files that are only fetched when somebody needs them.
#pragma once

#include <functional>
#include <optional>
#include <string>

// The answer may come at once or in a later frame; nothing when there is no such file.
void fetch_far_file(const std::string& path, std::function<void(std::optional<std::string>)> done);
