#include "client/control/talk_targets.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "rules/things/kinds.h"

bool TalkTargets::can_talk_to(std::string_view kind) {
    const KindRow& row = Kinds::row(kind);
    if (kind.empty() || kind == "player") return false;
    if (!row.dialogue.empty()) return true;
    // A place can give a peaceful creature something to say: the area knows.
    return !row.mute && row.family == Family::CREATURE && !row.roams.is_object() && !row.follows && !row.is_hostile();
}

float TalkTargets::height_of(std::string_view kind) {
    constexpr float LEAST = 0.5f, MOST = 2;
    return std::clamp(static_cast<float>(Kinds::row(kind).height.value_or(1)), LEAST, MOST);
}

glm::vec2 TalkTargets::seen_from(const glm::vec2& at, const glm::vec2& point, float yaw) {
    if (yaw == 0) return point;
    const glm::vec2 way = point - at;
    const float along = std::cos(yaw), across = std::sin(yaw);
    return at + glm::vec2(way.x * along + way.y * across, way.y * along - way.x * across);
}

int TalkTargets::talk_rows_up(float height, float rise) {
    return std::max(1, static_cast<int>(std::ceil(height * rise - 0.5f)));
}

bool TalkTargets::talk_point_near(const glm::vec2& at, const glm::vec2& point, float height, float rise, float yaw) {
    const glm::vec2 seen = seen_from(at, point, yaw);
    if (std::abs(seen.x - at.x) > 0.5f + TALK_SIDE_SLACK) return false;
    const float row = std::round(seen.y), base = std::round(at.y);
    return row <= base && row >= base - static_cast<float>(talk_rows_up(height, rise));
}

EntityId TalkTargets::talk_target_at(const std::vector<Person>& people, const glm::vec2& point, float rise, float yaw) {
    constexpr float RISES_THERE = 0.6f;  // whoever stands on the row goes before
    EntityId nearest;
    float least = std::numeric_limits<float>::infinity();
    for (const Person& person : people)
        for (const glm::vec2& at : {person.cell, person.drawn}) {
            if (!talk_point_near(at, point, person.height, rise, yaw)) continue;
            const glm::vec2 seen = seen_from(at, point, yaw);
            const float away = std::abs(seen.x - at.x) + (std::round(seen.y) == std::round(at.y) ? 0 : RISES_THERE);
            if (away >= least) continue;
            least = away;
            nearest = person.id;
        }
    return nearest;
}

EntityId TalkTargets::talk_target_on_screen(const std::vector<TalkBox>& boxes, const glm::vec2& at, float slack) {
    const TalkBox* front = nullptr;
    for (const TalkBox& box : boxes)
        if (box.rect.grown(slack).holds(at) && (!front || box.depth < front->depth)) front = &box;
    return front ? front->id : EntityId();
}
