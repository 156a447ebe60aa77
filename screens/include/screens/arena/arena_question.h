// Before one goes into an arena: what it is, and how one leaves it.
#pragma once

#include <functional>

#include <glm/vec2.hpp>

#include "client/rounds/arena_rules.h"

class Control;

namespace ArenaQuestion {

// Over all of the host, until one of its two buttons is pressed or it is freed.
Control& ask(Control& host, const Region& region, std::function<void(bool yes)> answered);
float upright_scale(const glm::vec2& view);

}  // namespace ArenaQuestion
