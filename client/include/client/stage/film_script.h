// What happens when in a film, and from where it is seen: plain numbers over the film's own seconds, which begin at 0.
// What is below 0 is played and not shown.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "scene/space.h"

class FilmScript {
public:
    double t_now() const { return _now; }

    // Each once; what is added too late comes with the next frame.
    void on(double time, std::function<void()> what);
    void every_frame(std::function<void(double time)> what);

    // --- The camera ---
    struct Look {
        glm::vec3 from{0}, to{0, 0, -1};
        float fov = 45;  // degrees
    };
    struct Move {
        double t0 = 0, t1 = 0;
        Look first, last;
        bool ease = false;       // sets out and arrives gently
        std::string track = {};  // a body that it looks at: `to` is told from there
        bool ride = false;       // and `from`, too
    };
    // A move counts until a later one begins.
    void cam_move(Move move);
    void cam_key(double time, const glm::vec3& from, const glm::vec3& to, float fov = 40);
    void shake(double time, float amp = 0.25f, double length = 0.45);
    void fix_camera(const Look& look);  // in place of all moves and shakes

    using PlaceOf = std::function<std::optional<glm::vec3>(std::string_view body)>;
    std::optional<Look> seen_at(double time, const PlaceOf& place_of) const;  // nothing without a move

protected:
    void _play(double time);
    void _forget();

private:
    struct Event {
        double time;
        std::function<void()> what;
    };
    struct Shake {
        double time, length;
        float amp;
    };
    double _now = 0;
    std::vector<Event> _events;  // that are still to come, in order
    std::vector<std::shared_ptr<std::function<void(double)>>> _always;
    std::vector<Move> _moves;  // in order
    std::vector<Shake> _shakes;
};
