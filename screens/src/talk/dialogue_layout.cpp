/*
 * Works out where everything on the talk screen stands, from the board's size, the wanted bubble,
 * the number of replies and the height of the face. layout_for chooses between cells on the lower
 * edge, a list beside the words and a list below them. The replies are placed first because their
 * top edge sets the floor for head and bubble; the head comes next because it fixes face_y, which
 * bubble and tail follow. The text helpers measure words for the same geometry: a caller takes the
 * width first, then the height for that width, and passes both in.
 */
#include "screens/talk/dialogue_layout.h"

#include <algorithm>
#include <cmath>

#include "core/numbers.h"
#include "core/text.h"

using Numbers::hold_between;

namespace {

using namespace DialogueLayout;

constexpr float GAP = 6, GRID_GAP = 8;
constexpr float HEAD_COLUMN_FRACTION = 0.27f, HEAD_HEIGHT_FRACTION = 0.7f, HEAD_MIN_ASPECT = 0.66f, HEAD_MAX = 420;
constexpr float TITLE_HEIGHT = 26, TITLE_GAP = 4;
constexpr float BUBBLE_MIN_WIDTH = 200, LIST_BUBBLE_MIN_WIDTH = 96, BUBBLE_MIN_HEIGHT = 54, BOX_RADIUS = 10;
constexpr float TAIL_LEN = 22, TAIL_MOUTH = 28, TAIL_MOUTH_MIN = 8, TAIL_RISE = 10;
constexpr float LIST_ROW_H = 50, LIST_ROW_MIN = 24, LIST_THIN_GAP = 4, LIST_BAR_W = 4;
constexpr float LIST_FONT_MIN = 13;

float head_column_for(const glm::vec2& screen) { return std::max(screen.x * HEAD_COLUMN_FRACTION, 1.0f); }
// Leaves room for the tail between head and bubble: at 1000 wide the column is 270, so the bubble
// starts 298 past PAD and the tip of the tail 276 past it, GAP away from the head.
float bubble_left_for(const glm::vec2& screen) { return PAD + head_column_for(screen) + TAIL_LEN + GAP; }

// Two by two, on the lower edge.
Rect cell_for(const glm::vec2& screen, std::size_t cell) {
    const float width = (std::max(screen.x - 2 * PAD, 1.0f) - GRID_GAP) / 2;
    const float top = screen.y - PAD - 2 * CHOICE_MIN_HEIGHT - GRID_GAP;
    // Cells count left to right, then down, so 0 and 1 are the upper row and 3 is the lower right.
    // The division by two must stay a whole-number one, or odd cells would sink by half a row.
    return {{PAD + static_cast<float>(cell % 2) * (width + GRID_GAP),
             top + static_cast<float>(cell / 2) * (CHOICE_MIN_HEIGHT + GRID_GAP)},
            {width, CHOICE_MIN_HEIGHT}};
}

// Upright there is no room for a list beside the words: it stands below them.
bool has_list_beside(const glm::vec2& screen, std::size_t replies) {
    // A square board counts as wide enough for a list beside the words.
    return uses_list(replies) && screen.x >= screen.y;
}

// With a list beside it the bubble ends where the left column of cells ends, otherwise at the
// right padding. On a very narrow board the minimum wins over that edge.
float widest_bubble_for(const glm::vec2& screen, std::size_t replies) {
    const float left = bubble_left_for(screen);
    return has_list_beside(screen, replies) ? std::max(cell_for(screen, 0).end().x - left, LIST_BUBBLE_MIN_WIDTH)
                                            : std::max(screen.x - PAD - left, BUBBLE_MIN_WIDTH);
}

// The lower limit gives way when even the widest bubble is under BUBBLE_MIN_WIDTH: with a widest
// of 150 both limits are 150, so the range never turns upside down.
float held_width(float width, float widest) { return hold_between(width, std::min(BUBBLE_MIN_WIDTH, widest), widest); }

// The head stands on the floor, as tall as the tightest of three limits allows: a column of 270
// allows 409, a board 500 high allows 350, so it gets 350. If it would rise above PAD it starts
// there instead and may reach below the floor.
void place_head(Places& places, const glm::vec2& screen, float floor, float face_fraction) {
    const float column = head_column_for(screen);
    const float height =
        hold_between(std::min(screen.y * HEAD_HEIGHT_FRACTION, column / HEAD_MIN_ASPECT), 0.0f, HEAD_MAX);
    places.head = {{PAD, std::max(PAD, floor - height)}, {column, height}};
    // A head held at PAD can end below the floor, so the title takes the higher of the two edges
    // and stays off the replies.
    const float foot = std::min(places.head.end().y, floor);
    places.title = {{PAD, foot - TITLE_GAP - TITLE_HEIGHT}, {column, TITLE_HEIGHT}};
    places.face_y = places.head.at.y + height * face_fraction;
}

// The bubble keeps its middle at the face as far as it can, and its tail follows.
void place_bubble(Places& places, const glm::vec2& screen, const glm::vec2& wanted, float floor) {
    const float left = bubble_left_for(screen);
    // The width depends on how many replies there are, and that is read from places.replies, so
    // they must be placed before this runs.
    const glm::vec2 size(held_width(wanted.x, widest_bubble_for(screen, places.replies.size())),
                         hold_between(wanted.y, BUBBLE_MIN_HEIGHT, std::max(floor - PAD, 1.0f)));
    // The outer max keeps the range in order when the bubble is taller than its room; it then
    // starts at PAD.
    places.bubble = {{left, hold_between(places.face_y - size.y / 2, PAD, std::max(floor - size.y, PAD))}, size};

    constexpr float CORNER = BOX_RADIUS + BOX_BORDER;
    // The mouth has to fit the straight part of the side, between the rounded corners. A straight
    // part of 20 narrows it from 28 to 20, so half is 10; below 8 it shrinks no further.
    const float half = hold_between(TAIL_MOUTH, TAIL_MOUTH_MIN, std::max(size.y - 2 * CORNER, TAIL_MOUTH_MIN)) / 2;
    const float highest = places.bubble.at.y + CORNER + half;
    const float lowest = places.bubble.end().y - CORNER - half;
    const float middle = hold_between(places.face_y, highest, std::max(lowest, highest));
    places.mouth = {middle - half, middle + half};
    // The tip reaches for the face but strays at most TAIL_RISE from the middle of the mouth, so
    // the tail keeps a gentle slant even when the bubble can't stand level with the face.
    places.tip = {left - TAIL_LEN, hold_between(places.face_y, middle - TAIL_RISE, middle + TAIL_RISE)};
    // With a narrow mouth the tip can lie above or below it, so the rectangle spans both. It also
    // runs TAIL_OVERLAP into the bubble, past its left edge.
    const float top = std::min(places.mouth.x, places.tip.y);
    places.tail = {{places.tip.x, top}, {TAIL_LEN + TAIL_OVERLAP, std::max(places.mouth.y, places.tip.y) - top}};
}

// Rows get thinner before the list scrolls.
void size_rows(Places& places, float room, std::size_t rows) {
    const auto count = static_cast<float>(std::max<std::size_t>(rows, 1));
    // A single column keeps its row height whatever the room and leaves the rest to scrolling. It
    // returns before font_size is set, so the value that Places starts with stays.
    if (places.columns == 1) {
        places.row_height = LIST_ROW_H;
        places.gap = GRID_GAP;
        return;
    }
    const bool fits = count * CHOICE_MIN_HEIGHT + (count - 1) * GRID_GAP <= room;
    places.gap = fits ? GRID_GAP : LIST_THIN_GAP;
    // Eight rows in a room of 300 lose 28 to thin gaps and get floor(272 / 8) = 34 each, if
    // CHOICE_MIN_HEIGHT allows that much. Once LIST_ROW_MIN is reached the rows overflow the room
    // and place_list makes them scroll.
    places.row_height =
        fits ? CHOICE_MIN_HEIGHT
             : hold_between(std::floor((room - (count - 1) * LIST_THIN_GAP) / count), LIST_ROW_MIN, CHOICE_MIN_HEIGHT);
    places.font_size = hold_between(std::floor(places.row_height * 0.52f), LIST_FONT_MIN, CHOICE_FONT_SIZE);
}

// On the foot of its room, as high as it needs to be.
void place_list(Places& places, const Rect& within, std::size_t replies) {
    const float room = std::max(within.size.y, 1.0f);
    const auto columns = static_cast<std::size_t>(places.columns);
    // Rounds up, so nine replies in two columns take five rows. The columns must be at least 1
    // here, which holds because layout_for calls this only for lists.
    const std::size_t rows = (replies + columns - 1) / columns;
    size_rows(places, room, rows);
    const float step = places.row_height + places.gap;
    // The last row has no gap below it: three rows of 50 with gaps of 8 come to 3 * 58 - 8 = 166.
    places.content_height = static_cast<float>(rows) * step - places.gap;
    // The half unit keeps float rounding alone from counting as overflow.
    places.scrolls = places.content_height > room + 0.5f;
    const float height = std::min(places.content_height, room);
    places.list = {{within.at.x, within.end().y - height}, {within.size.x, height}};

    // The bar takes its width from the rows, and only when there is something to scroll.
    const float inner = within.size.x - (places.scrolls ? LIST_BAR_W + LIST_THIN_GAP : 0);
    const float width = (inner - static_cast<float>(columns - 1) * GRID_GAP) / static_cast<float>(columns);
    // Fills column by column: with nine replies in five rows, reply 5 tops the second column.
    // These places count from the list's own corner, while those of cells count from the board's.
    for (std::size_t i = 0; i < replies; ++i)
        places.replies.push_back(
            {{static_cast<float>(i / rows) * (width + GRID_GAP), static_cast<float>(i % rows) * step},
             {width, places.row_height}});
}

}  // namespace

bool DialogueLayout::uses_list(std::size_t replies) { return replies > MAX_REPLIES; }
int DialogueLayout::list_columns_for(std::size_t replies) { return replies > LIST_VISIBLE ? 2 : 1; }

DialogueLayout::Places DialogueLayout::layout_for(const glm::vec2& screen, const glm::vec2& bubble, std::size_t replies,
                                                  float face_fraction) {
    constexpr float MOST_OF_UPRIGHT = 0.6f;  // that a list takes
    Places places;
    // Zero columns stands for cells instead of a list; DialogueView reads it that way too.
    places.columns = uses_list(replies) ? list_columns_for(replies) : 0;
    float head_floor = cell_for(screen, 0).at.y - GAP, bubble_floor = head_floor;
    if (places.columns == 0) {
        // The way out holds the last of the four cells, which leaves cells 0 to 2 for replies.
        places.bye = cell_for(screen, 3);
        for (std::size_t i = 0; i < replies; ++i) places.replies.push_back(cell_for(screen, i));
    } else if (has_list_beside(screen, replies)) {
        places.bye = cell_for(screen, 2);
        place_list(places, {{cell_for(screen, 1).at.x, PAD}, {places.bye.size.x, screen.y - 2 * PAD}}, replies);
        // Nothing stands in the upper left cell here, so the bubble may reach down to the way out
        // while the head keeps the higher floor.
        bubble_floor = places.bye.at.y - GAP;
    } else {
        places.bye = {{PAD, screen.y - PAD - CHOICE_MIN_HEIGHT}, {screen.x - 2 * PAD, CHOICE_MIN_HEIGHT}};
        // The list may use the board from 40% of its height down to the way out, so from 400 on a
        // board 1000 high.
        const float top = screen.y * (1 - MOST_OF_UPRIGHT), foot = places.bye.at.y - GRID_GAP;
        place_list(places, {{PAD, top}, {places.bye.size.x, foot - top}}, replies);
        // Taken from the list as placed, not from its room, so a short list leaves more height to
        // head and bubble.
        head_floor = bubble_floor = places.list.at.y - GAP;
    }
    place_head(places, screen, head_floor, face_fraction);
    place_bubble(places, screen, bubble, bubble_floor);
    return places;
}

// --- Words ---

float DialogueLayout::bubble_width_for(const glm::vec2& screen, const std::string& text, const TextStyle& style,
                                       std::size_t replies) {
    const float words = TextLines(text, style.face(), style.size).width();
    // Held to the same range as in place_bubble, so the width passes through layout_for unchanged
    // and a height measured for it stays right.
    return held_width(words + 2 * BOX_PAD_X + BOX_BORDER, widest_bubble_for(screen, replies));
}

float DialogueLayout::box_height_for(const std::string& text, float bubble_width, const TextStyle& style) {
    const float room = std::max(bubble_width - 2 * BOX_PAD_X, 1.0f);
    const float words = TextLines(text, style.face(), style.size).height(room, style.line_spacing);
    // Empty words still get a box one font size high, plus padding and border.
    return std::max(words, style.size) + 2 * BOX_PAD_Y + BOX_BORDER;
}

// Returns the text whole if it fits, otherwise as many leading words as fit with an ellipsis after
// them, found by halving the range of word counts.
std::string DialogueLayout::fit_lines(const std::string& text, const TextStyle& style, float width,
                                      std::size_t most_lines) {
    const auto fits = [&](const std::string& words) {
        return TextLines(words, style.face(), style.size).lines(std::max(width, 1.0f)).size() <= most_lines;
    };
    if (fits(text)) return text;
    std::vector<std::string> words = Text::split(text, " ");
    // Repeated spaces split into empty words, which would be counted like real ones; a shortened
    // text therefore has single spaces.
    std::erase(words, "");
    const auto first = [&words](std::size_t count) {
        return Text::join({words.begin(), words.begin() + static_cast<std::ptrdiff_t>(count)}, " ") + "…";
    };
    std::size_t low = 0, high = words.size();
    while (low < high) {
        // Rounds up so that each pass narrows the range: with low 3 and high 4 it tries 4.
        // Rounding down would try 3 again and, if that fits, never end.
        const std::size_t middle = (low + high + 1) / 2;
        if (fits(first(middle)))
            low = middle;
        else
            high = middle - 1;
    }
    // If not even one word fits, low stays 0 and only the ellipsis is left.
    return first(low);
}
