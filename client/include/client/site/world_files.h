// The files of the world: models, grounds, skies and faces. A page shows its title without them, and fetches them then.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/task.h"

namespace WorldFiles {

bool are_here();

// Why they haven't come, as a sentence for the player; "" when they have.
Task<std::string> fetch(std::function<void(std::int64_t done, std::int64_t total)> progress);

}  // namespace WorldFiles
