#include "client/area/plain_chase.h"

#include <algorithm>

#include "client/area/local_body.h"
#include "client/client_main.h"

namespace {

constexpr float FOLLOW = 8;  // share of the way, for each second
constexpr float LEAP = 6;    // farther than this it is there at once

}  // namespace

void PlainChase::on_step(double seconds) {
    const PersonNode* const body = _client.body->node();
    if (!body) return;
    const glm::vec3 way = body->position() - _focus;
    _focus += glm::length(way) > LEAP ? way : way * std::min(1.0f, FOLLOW * static_cast<float>(seconds));
    _camera.set_position(_focus + OFFSET);
    _camera.look_at(_focus);
}
