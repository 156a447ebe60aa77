/*
 * Lays out three columns by the room there is: the words and the way on stacked beside the
 * character, or all three beneath each other with the character in between.
 */
#include "character_view.h"

#include <algorithm>

CharacterView::CharacterView() : words(make<Column>(10)), way_on(make<Column>(10)), character(make<Column>(8)) {}

void CharacterView::arrange(const Rect& room) {
    constexpr float WORDS = 320, GAP = 24, ROW_GAP = 12;
    const float wide = character.least_width(), high = character.least_height(wide);
    // A character 200 wide needs 320 + 24 + 200 = 544 to stand beside the words.
    const bool beside = room.size.x >= WORDS + GAP + wide;
    const float width = std::min(WORDS, room.size.x);
    const float words_high = words.least_height(width), way_high = way_on.least_height(width);
    const glm::vec2 middle = room.centre();
    if (beside) {
        const float left = middle.x - (WORDS + GAP + wide) / 2;
        const float top = middle.y - (words_high + ROW_GAP + way_high) / 2;
        place_exactly(words, {{left, top}, {WORDS, words_high}});
        place_exactly(way_on, {{left, top + words_high + ROW_GAP}, {WORDS, way_high}});
        place_exactly(character, {{left + WORDS + GAP, middle.y - high / 2}, {wide, high}});
        return;
    }
    // Half of the two gaps is one GAP, hence the last term. What is too high for the room starts
    // at its top and runs over at the bottom, so the words stay in view.
    float top = std::max(middle.y - (words_high + high + way_high) / 2 - GAP, room.at.y);
    const auto put = [&](Control& part, float part_width, float part_height) {
        place_exactly(part, {{middle.x - part_width / 2, top}, {part_width, part_height}});
        top += part_height + GAP;
    };
    put(words, width, words_high);
    put(character, wide, high);
    put(way_on, width, way_high);
}
