// The way of one shot through the air: over its path cell by cell, or after somebody, until it is known where it lands.
#pragma once

#include <optional>
#include <vector>

#include "scene/space.h"

class ShotFlight {
public:
    static constexpr float FLY_HEIGHT = 0.9f;  // over the ground, as high as a chest
    static constexpr float ARC_HEIGHT = 1.4f;  // of what is thrown in a bow, over that
    static constexpr float CATCH_UP = 0.08f;   // seconds to a landing that was told late
    static constexpr float LOST_AFTER = 1.5f;  // seconds that it waits for one

    struct Plan {
        std::vector<glm::vec3> points;  // where it sets out, and each cell of its path
        float pace = 1;                 // cells a second, however they lie: the area's shots fly so
        bool homes = false;             // after somebody; its path is empty
        int reach = 0;                  // and for so many cells at most
        bool arcs = false;
    };
    explicit ShotFlight(Plan plan);

    void step(float seconds, const std::optional<glm::vec3>& target = std::nullopt);
    void land(const glm::vec3& at);

    const glm::vec3& at() const { return _at; }
    glm::vec3 drawn_at() const;  // in its bow
    bool landed() const { return _landed; }
    bool lost() const { return !_landed && _age > _longest; }

private:
    void _fly_to(const glm::vec3& to, float distance);
    void _follow_path(float cells);

    const Plan _plan;
    glm::vec3 _at;
    std::optional<glm::vec3> _land;
    float _catch_up = 0;  // units a second
    float _age = 0, _longest = 0;
    float _cells = 0;            // that it has flown
    float _gone = 0, _left = 1;  // of its bow
    bool _landed = false;
};
