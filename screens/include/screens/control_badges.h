// Small pictures of the ways to walk, in the look of the touch controls themselves.
#pragma once

#include <memory>

#include "rules/world/cell.h"
#include "ui/control.h"

namespace ControlBadges {

std::unique_ptr<Control> badge(float px, Way way = Way::NORTHEAST);  // a stick that is pushed that way
std::unique_ptr<Control> tap_badge(float px);                        // a finger that leads
std::unique_ptr<Control> go_badge(float px);                         // a spot to go to
std::unique_ptr<Control> camera_badge(float px);                     // a stick, and a view that turns

}  // namespace ControlBadges
