// What scripts other than the Latin one ask of a line.
#pragma once

#include <string>
#include <string_view>

namespace Scripts {

bool is_right_to_left(char32_t letter);
bool breaks_anywhere(char32_t letter);  // between any two of its kind
bool clings(char32_t letter);           // never begins a line there

// Arabic letters take the shapes in which they join their neighbours. There are as many as before.
std::u32string joined(std::u32string_view text);

}  // namespace Scripts
