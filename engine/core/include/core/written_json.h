// JSON that people write by hand: whoever slips hears of the line.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"

namespace WrittenJson {

// Nothing, and a sentence, for anything but an object whose blocks have each of their keys once.
std::optional<Value> read(std::string_view text, std::string& fault);

}  // namespace WrittenJson
