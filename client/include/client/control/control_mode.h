// The ways of moving about an area, a row each.
#pragma once

#include <string_view>

struct ControlMode {
    enum class Ground : unsigned char { NOTHING, TAP, HOLD };  // what a press on open ground becomes

    std::string_view word;
    bool stick;  // the one on the screen walks
    bool turns;  // drags turn the camera, and the player walks the way it looks
    Ground ground;

    static const ControlMode& named(std::string_view word);  // the usual one for any other word

    friend bool operator==(const ControlMode& a, const ControlMode& b) { return a.word == b.word; }
};
