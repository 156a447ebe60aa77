// Doors of rooms close the picture in white, and open it again where the player arrives.
#pragma once

#include <optional>

#include "ui/screen.h"

class ShaderBox;

class PortalFlash final : public Layer {
public:
    static constexpr int LAYER = 20;  // over the screens
    static constexpr double SECONDS = 0.35;

    enum class Way : unsigned char { IN, OUT };  // of a room

    PortalFlash();

    // All this is around points of the world: over the door, and over the arrival.
    void begin(Way way, const glm::vec3& door);
    void open(const glm::vec3& at);  // as soon as it has closed
    void open_again() { open(_at); }
    void end();
    void step(double seconds, const Camera& camera);

    bool is_under_way() const { return _state != NONE; }
    bool awaits_arrival() const { return is_under_way() && !_opens_at; }
    bool closes() const { return _state == CLOSING; }
    bool is_closed() const { return _state == CLOSED || _state == OPENING; }

    // The circle's share of the radius that covers the whole screen, and how white the white is, at a share of the way.
    static float circle(Way way, bool opens, double share);
    static float whiteness(bool opens, double share);
    static float reach(const glm::vec2& centre, const glm::vec2& screen);

private:
    enum State : unsigned char { NONE, CLOSING, CLOSED, OPENING };
    void _draw(const Camera& camera);

    ShaderBox* _mask;
    Way _way = Way::IN;
    State _state = NONE;
    glm::vec3 _at{0};
    std::optional<glm::vec3> _opens_at;
    double _seconds = 0;  // in this state
    double _elapsed = 0;
};
