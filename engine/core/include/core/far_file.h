// Files that are not delivered with the rest: the page fetches them when somebody needs them. Natively there are none.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

// The answer comes in a later frame: nothing when there is no such file. Natively no answer comes.
void fetch_far_file(const std::string& path, std::function<void(std::optional<std::string>)> done);

// One of those that the page knows of, while it isn't among the game's files.
bool is_far_file(std::string_view path);
// Puts it there, however often it must be fetched for that; `done` hears of it.
void bring_far_file(const std::string& path, std::function<void()> done);
