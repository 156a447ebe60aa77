// Reals as text, the same on every platform.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Reals {

// The shortest digits that read back as the same number; whole reals look like whole numbers.
void append(std::string& out, double finite);

// The text must be a number in JSON's or C's decimal form. Nothing when it is too large for a real.
std::optional<double> read(std::string_view text);

}  // namespace Reals
