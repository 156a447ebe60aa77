#include "screens/map/map_labels.h"

#include <algorithm>
#include <limits>

#include "core/text.h"

namespace {

constexpr float NUDGE = 6, NUDGE_SHARE = 1.0f / 3, ROUNDING = 0.01f;

float shared_area(const Rect& a, const Rect& b) {
    const glm::vec2 size = glm::min(a.end(), b.end()) - glm::max(a.at, b.at);
    return size.x > 0 && size.y > 0 ? size.x * size.y : 0;
}

bool is_clear_of_taken(const Rect& at, const std::vector<Rect>& taken) {
    const Rect room = at.grown(MapLabels::LABEL_GAP);
    return std::none_of(taken.begin(), taken.end(), [&room](const Rect& one) { return room.meets(one); });
}

}  // namespace

std::vector<std::string> MapLabels::label_lines(const std::string& text, const TextStyle& style, float widest) {
    std::vector<std::string> words = Text::split(text, " ");
    std::erase(words, "");
    if (words.size() < 2 || style.width(text) <= widest) return {text};
    std::vector<std::string> best;
    float least = std::numeric_limits<float>::infinity();
    for (auto at = words.begin() + 1; at != words.end(); ++at) {
        const std::string first = Text::join({words.begin(), at}, " "), second = Text::join({at, words.end()}, " ");
        const float width = std::max(style.width(first), style.width(second));
        if (width >= least) continue;
        least = width;
        best = {first, second};
    }
    return best;
}

std::vector<Rect> MapLabels::label_tries(const Wish& wish) {
    const Rect& box = wish.box;
    const glm::vec2 middle = box.centre() - wish.size / 2.0f;
    const glm::vec2 below(middle.x, box.end().y + LABEL_GAP), above(middle.x, box.at.y - LABEL_GAP - wish.size.y);
    const glm::vec2 right(box.end().x + LABEL_GAP, middle.y), left(box.at.x - LABEL_GAP - wish.size.x, middle.y);
    std::vector<Rect> tries;
    for (const glm::vec2& at : {below, above, right, left}) tries.push_back({at, wish.size});
    for (float by = NUDGE; by <= wish.name_width * NUDGE_SHARE + ROUNDING; by += NUDGE)
        for (const glm::vec2& at : {below, above})
            for (const float way : {by, -by}) tries.push_back({at + glm::vec2(way, 0), wish.size});
    for (float by = NUDGE; by <= box.size.y / 2 + ROUNDING; by += NUDGE)
        for (const glm::vec2& at : {right, left})
            for (const float way : {by, -by}) tries.push_back({at + glm::vec2(0, way), wish.size});
    return tries;
}

std::vector<Rect> MapLabels::place_labels(const std::vector<Wish>& wishes, const std::vector<std::size_t>& order,
                                          std::size_t must, const std::vector<Rect>& keep_clear) {
    std::vector<std::size_t> turns;
    std::vector<bool> has_turn(wishes.size(), false);
    const auto add = [&](std::size_t one) {
        if (one >= wishes.size() || has_turn[one]) return;
        has_turn[one] = true;
        turns.push_back(one);
    };
    for (const std::size_t one : order) add(one);
    must = std::min(must, turns.size());
    for (std::size_t one = 0; one < wishes.size(); ++one) add(one);

    std::vector<Rect> taken, places(wishes.size());
    for (const Rect& clear : keep_clear)
        if (!clear.empty()) taken.push_back(clear);
    for (std::size_t turn = 0; turn < turns.size(); ++turn) {
        const std::size_t one = turns[turn];
        const std::vector<Rect> tries = label_tries(wishes[one]);
        const auto covered = [&](const Rect& at) {
            float area = 0;
            for (std::size_t other = 0; other < wishes.size(); ++other)
                if (other != one) area += shared_area(at, wishes[other].box);
            return area;
        };
        const Rect* best = nullptr;
        for (const Rect& at : tries)
            if (is_clear_of_taken(at, taken) && covered(at.grown(LABEL_GAP)) == 0) {
                best = &at;
                break;
            }
        if (!best && turn < must) {
            float least = std::numeric_limits<float>::infinity();
            for (const Rect& at : tries)
                if (const float area = is_clear_of_taken(at, taken) ? covered(at) : least; area < least) {
                    least = area;
                    best = &at;
                }
            if (!best) best = &tries.front();
        }
        if (!best) continue;
        places[one] = *best;
        taken.push_back(*best);
    }
    return places;
}
