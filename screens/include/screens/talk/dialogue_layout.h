// Where everything stands during a talk, for any screen and any number of replies: the speaker on the left, the words
// beside their face, and the replies below or, when there are many, in a list on the right half.
#pragma once

#include <string>
#include <vector>

#include "text/text_lines.h"
#include "ui/rect.h"

namespace DialogueLayout {

inline constexpr float PAD = 10;  // at the screen's edges
inline constexpr float CHOICE_MIN_HEIGHT = 44;
inline constexpr float CHOICE_FONT_SIZE = 15, LINE_FONT_SIZE = 16;
inline constexpr float BOX_PAD_X = 14, BOX_PAD_Y = 8;  // around the spoken words
inline constexpr float BOX_BORDER = 2;
inline constexpr float HEAD_FACE_FRACTION = 0.36f;  // of the portrait, from its top
inline constexpr float HEAD_MIN = 52;               // a lower one isn't shown
inline constexpr float TAIL_OVERLAP = 3;            // of the bubble
inline constexpr float LIST_STILL_W = 48, LIST_STILL_GAP = 10, LIST_PAD_X = 12;
inline constexpr std::size_t MAX_REPLIES = 3;   // more make a list
inline constexpr std::size_t LIST_VISIBLE = 6;  // more make two columns
inline constexpr std::size_t LIST_LINES = 2;    // of a reply in a single column

struct Places {
    Rect head, title, bubble, bye;
    float face_y = 0;  // of the speaker's face

    Rect tail;                  // of the bubble
    glm::vec2 mouth{0};         // where it leaves that: its upper and its lower end
    glm::vec2 tip{0};           // toward the face
    std::vector<Rect> replies;  // of a list: within that

    // Of a list alone.
    Rect list;
    int columns = 0;
    float row_height = 0, gap = 0, content_height = 0;
    bool scrolls = false;
    float font_size = CHOICE_FONT_SIZE;
};

bool uses_list(std::size_t replies);
int list_columns_for(std::size_t replies);
Places layout_for(const glm::vec2& screen, const glm::vec2& bubble, std::size_t replies,
                  float face_fraction = HEAD_FACE_FRACTION);

// --- Words ---

float bubble_width_for(const glm::vec2& screen, const std::string& text, const TextStyle& style, std::size_t replies);
float box_height_for(const std::string& text, float bubble_width, const TextStyle& style);
// The text, or as many of its first words as fit there with "…".
std::string fit_lines(const std::string& text, const TextStyle& style, float width,
                      std::size_t most_lines = LIST_LINES);

}  // namespace DialogueLayout
