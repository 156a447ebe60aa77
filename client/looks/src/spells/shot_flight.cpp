#include "client/spells/shot_flight.h"

#include <algorithm>
#include <cmath>

ShotFlight::ShotFlight(Plan plan) : _plan(std::move(plan)), _at(_plan.points.front()) {
    const auto path = static_cast<float>(_plan.points.size() - 1);
    _longest = std::max(_plan.homes ? static_cast<float>(_plan.reach) : path, 2.0f) / _plan.pace + LOST_AFTER;
    _left = path;
}

void ShotFlight::land(const glm::vec3& at) {
    _land = at;
    const float way = glm::distance(_at, at);
    _catch_up = std::max(way / CATCH_UP, _plan.pace);
    _left = way;
}

void ShotFlight::step(float seconds, const std::optional<glm::vec3>& target) {
    _age += seconds;
    if (_land) {
        _fly_to(*_land, _catch_up * seconds);
        _landed = glm::distance(_at, *_land) < 0.02f;
    } else if (_plan.homes && target) {
        // Slantwise it goes as many cells in its time as straight on.
        const glm::vec3 way = *target - _at;
        const float cells = std::max(std::abs(way.x), std::abs(way.z));
        _fly_to(*target, _plan.pace * seconds * (cells > 0.01f ? glm::length(way) / cells : 1));
    } else if (!_plan.homes) {
        _follow_path(_plan.pace * seconds);
    }
}

void ShotFlight::_fly_to(const glm::vec3& to, float distance) {
    const glm::vec3 way = to - _at;
    const float length = glm::length(way), done = std::min(distance, length);
    _at = done < length ? _at + way * (done / length) : to;
    _gone += done;
    _left = length - done;
}

void ShotFlight::_follow_path(float cells) {
    const auto last = static_cast<float>(_plan.points.size() - 1);
    const float before = _cells;
    _cells = std::min(_cells + cells, last);
    const auto i = std::min(static_cast<std::size_t>(_cells), _plan.points.size() - 1);
    const glm::vec3& from = _plan.points[i];
    _at = i + 1 < _plan.points.size() ? glm::mix(from, _plan.points[i + 1], _cells - static_cast<float>(i)) : from;
    _gone += _cells - before;
    _left = last - _cells;
}

glm::vec3 ShotFlight::drawn_at() const {
    const float whole = _gone + _left, share = whole > 0 ? _gone / whole : 1;
    return _plan.arcs ? _at + glm::vec3(0, 4 * share * (1 - share) * ARC_HEIGHT, 0) : _at;
}
