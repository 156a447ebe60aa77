#include "client/area/refusals.h"

#include <string_view>

#include "client/area/local_body.h"
#include "client/client_main.h"

namespace {

constexpr std::int64_t NO_ROOM_EVERY_MS = 2500;

constexpr struct {
    std::string_view reason, words;
} OF_WINGS[] = {
    {"NO_FLY", "You have no wings"},
    {"NO_JUMP", "You can't fly here"},
    {"CANT_TAKE_OFF", "You can't take off from here"},
    {"CANT_LAND", "You can't land here"},
    {"FLYING", "You can't jump while flying"},
};

}  // namespace

Refusals::Refusals(ClientMain& client) : _client(client), _said_no_room_ms(Clock::now_ms() - NO_ROOM_EVERY_MS) {
    client.body->answered.connect([this](std::int64_t, bool taken, const Value& answer) {
        if (!taken) _hear(answer);
    });
}

void Refusals::_hear(const Value& refusal) {
    const std::string &reason = text_of(refusal, "reason"), &message = text_of(refusal, "message");
    if (reason == "NO_WATER_ROOM") return say_no_water_room(message);
    for (const auto& wings : OF_WINGS)
        if (wings.reason == reason) wing_notice(message.empty() ? std::string(wings.words) : message);
}

void Refusals::say_no_water_room(const std::string& words) {
    const std::int64_t now_ms = Clock::now_ms();
    if (now_ms - _said_no_room_ms < NO_ROOM_EVERY_MS) return;
    _said_no_room_ms = now_ms;
    const PersonNode* const node = _client.body->node();
    _client.log("CLIENT_EVENT type=float_refused kind=%s", node ? node->carrying() : "");
    carry_resolved(false, "float", words.empty() ? std::string(SwimLook::NO_ROOM) : words);
}
