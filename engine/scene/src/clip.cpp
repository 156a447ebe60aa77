#include "scene/clip.h"

#include <cmath>

glm::vec4 Clip::Track::at(float time, std::uint32_t& near) const {
    const auto last = static_cast<std::uint32_t>(times.size() - 1);
    std::uint32_t i = near < last ? near : 0;
    if (times[i] > time) i = 0;
    while (i < last && times[i + 1] <= time) ++i;
    near = i;
    if (i == last || steps || time <= times[i]) return values[i];
    const float way = (time - times[i]) / (times[i + 1] - times[i]);
    const glm::vec4 &from = values[i], &to = values[i + 1];
    if (what != TURN) return from + (to - from) * way;
    const float alike = glm::dot(from, to), side = alike < 0 ? -1.0f : 1.0f;  // the shorter way round
    if (std::abs(alike) > 0.99f) {
        const glm::vec4 between = from * (1 - way) + to * (way * side);
        return between / glm::length(between);
    }
    const float angle = std::acos(std::abs(alike));
    return (from * std::sin((1 - way) * angle) + to * (std::sin(way * angle) * side)) / std::sin(angle);
}

std::optional<glm::quat> Clip::turn_of(std::string_view bone, float time) const {
    for (const Track& track : tracks) {
        if (track.what != Track::TURN || track.bone != bone) continue;
        std::uint32_t near = 0;
        const glm::vec4 turn = track.at(time, near);
        return glm::quat(turn.w, turn.x, turn.y, turn.z);
    }
    return std::nullopt;
}
