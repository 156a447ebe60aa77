// Where the names of areas stand, so that none covers another, nor another area.
#pragma once

#include <string>
#include <vector>

#include "text/text_lines.h"
#include "ui/rect.h"

namespace MapLabels {

inline constexpr float LABEL_GAP = 4;

// One line, or two where it is wider than that and has a space: broken where both are shortest.
std::vector<std::string> label_lines(const std::string& text, const TextStyle& style, float widest);

struct Wish {
    Rect box;           // of the area; other names stay clear of it
    glm::vec2 size{0};  // of the label
    float name_width = 0;
};
std::vector<Rect> label_tries(const Wish& wish);  // in the order in which they are tried

// For each wish its label's place, or an empty one. They are served in that order, and then as they stand; the first
// `must` of it always get one, though it may lie on another area. No label lies on what is kept clear.
std::vector<Rect> place_labels(const std::vector<Wish>& wishes, const std::vector<std::size_t>& order, std::size_t must,
                               const std::vector<Rect>& keep_clear);

}  // namespace MapLabels
