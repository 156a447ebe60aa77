// Whom a tap means to talk to: first by the boxes that bodies fill on the screen, then by the ground under it, as far
// up as somebody who stands there rises in the camera's view.
#pragma once

#include <string_view>
#include <vector>

#include "rules/wire/ids.h"
#include "ui/rect.h"

// Places are in cells, x to the east and y to the south; a yaw is the camera's bearing.
namespace TalkTargets {

inline constexpr float TALK_SIDE_SLACK = 0.35f;  // beyond half a cell, to either side
inline constexpr float TALK_RISE_ROWS = 1.4f;    // that somebody of height 1 covers up the screen, beyond their own
inline constexpr float BODY_TAP_HEIGHT = 1.8f;
inline constexpr float TALK_BOX_HALF_WIDTH = 0.4f;
inline constexpr float TALK_TAP_SLACK_PX = 14;  // for a finger, around a box

bool can_talk_to(std::string_view kind);
float height_of(std::string_view kind);

// The point, turned about `at` as if the camera looked north.
glm::vec2 seen_from(const glm::vec2& at, const glm::vec2& point, float yaw);
int talk_rows_up(float height, float rise = TALK_RISE_ROWS);
bool talk_point_near(const glm::vec2& at, const glm::vec2& point, float height = 1, float rise = TALK_RISE_ROWS,
                     float yaw = 0);

struct Person {
    EntityId id;
    glm::vec2 cell{0};
    glm::vec2 drawn{0};  // between cells, while they walk
    float height = 1;
};
// Who stands nearest to the point of the ground; "" for nobody.
EntityId talk_target_at(const std::vector<Person>& people, const glm::vec2& point, float rise = TALK_RISE_ROWS,
                        float yaw = 0);

struct TalkBox {
    EntityId id;
    Rect rect;  // on the screen
    float depth = 0;
};
// Who stands in front there; "" for nobody.
EntityId talk_target_on_screen(const std::vector<TalkBox>& boxes, const glm::vec2& at, float slack = TALK_TAP_SLACK_PX);

}  // namespace TalkTargets
