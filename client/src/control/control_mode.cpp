#include "client/control/control_mode.h"

#include <algorithm>

#include "core/text.h"

namespace {

using Ground = ControlMode::Ground;

constexpr ControlMode MODES[] = {
    {.word = "camera", .stick = true, .turns = true, .ground = Ground::NOTHING},
    {.word = "joystick", .stick = true, .turns = false, .ground = Ground::NOTHING},
    {.word = "tap", .stick = false, .turns = false, .ground = Ground::TAP},
    {.word = "follow", .stick = false, .turns = false, .ground = Ground::HOLD},
};

}  // namespace

const ControlMode& ControlMode::named(std::string_view word) {
    const std::string wanted = Text::lower(Text::trim(word));
    const auto* const found =
        std::find_if(std::begin(MODES), std::end(MODES), [&](const ControlMode& mode) { return mode.word == wanted; });
    return found == std::end(MODES) ? MODES[0] : *found;
}
