// Files that are not delivered with the rest: the page fetches them when somebody needs them.
#pragma once

#include <functional>
#include <optional>
#include <string>

// The answer comes in a later frame: nothing when there is no such file. Natively there is none, and no answer.
void fetch_far_file(const std::string& path, std::function<void(std::optional<std::string>)> done);
