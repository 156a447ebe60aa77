// Conversations, from the tap on somebody to the last word: the player walks up to them, the area brings what is said,
// and hears what the player answers. There is one at a time.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include <glm/vec2.hpp>

#include "client/client_feature.h"
#include "core/colour.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/wire/ids.h"

class ClientMain;

class Talks final : public ClientFeature {
public:
    static constexpr std::int64_t TALK_ASK_QUIET_MS = 1500;  // so long a second tap means the first one's wish
    static constexpr std::int64_t LEAVE_PATIENCE_MS = 2000;  // then the talk is over without the area's word

    explicit Talks(ClientMain& client);

    // --- How it begins ---

    EntityId person_under(const glm::vec2& at) const;  // a point of the screen; "" for nobody
    bool send_talk_intent(const EntityId& whom);       // from where the player stands; whether it went out

    // --- What is said ---

    Signal<const Value&> dialogue_line;  // with all that it takes to draw both who talk
    Signal<const Value&> dialogue_end;   // also when nobody wanted to talk
    Signal<> dialogue_cancelled;         // the area closes, or is left
    bool is_open() const { return _open; }

    // Whether it went out. Each line is answered once: what comes again was meant for the line before.
    bool send_dialogue_choose(int index, int pick = 0);  // `pick`: an element that comes with it
    bool send_dialogue_advance();
    bool send_dialogue_leave();

    // For development: what is said in place of the area, each with the `type` of its message.
    std::vector<Value> debug_dialogue_script;
    bool play_script();  // from its beginning; false when there is none

    Colour player_tint() const;  // for the player's own words

    void frame();
    void area_forgotten() override { _cancel(); }

private:
    bool _take_tap(const glm::vec2& at);

    void _hear_line(const Value& told);
    void _hear_end(const Value& told);
    bool _ends_this(const Value& end) const;
    bool _go_on(std::string_view type, const Value& payload = Value::object());
    void _say_next();
    void _open_talk();
    void _close();
    void _cancel();
    void _mark_speaker(const EntityId& id);

    ClientMain& _client;
    std::int64_t _asked_ms = 0;  // 0: no question waits for its answer
    bool _open = false;
    std::string _with;  // the character's id: news of another talk doesn't end this one
    EntityId _speaker;
    bool _answered = false;     // the line that is up
    std::int64_t _left_ms = 0;  // when the player said goodbye; 0: not yet
    std::string _parted_from;   // what that character still says comes too late
    std::size_t _next_said = 0;
};
