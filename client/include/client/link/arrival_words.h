// The words that the player reads while a way into an area is being opened, or a lost one mended.
#pragma once

#include <cstdint>
#include <string>

#include "client/link/game_channel.h"
#include "core/value.h"

class ClientMain;

class ArrivalWords {
public:
    static constexpr std::int64_t OPENING_NOTICE_MS = 1500;  // a join that is quicker needs no word
    static constexpr std::int64_t UPDATING_PATIENCE_MS = 180'000;

    explicit ArrivalWords(ClientMain& client);

    void note_opening();
    void clear_opening();
    void say_opening();  // once a frame: when it is due

    // The realm says that it will be away for a moment. Then that is what the player reads, and we wait longer.
    void note_server_updating(const std::string& message, int expected_sec);
    std::int64_t updating_left_ms() const;  // 0 or less: it isn't

    void say_channel(GameChannel::State state);
    void say_lost(const std::string& message);  // the last word
    void clear();                               // shows the channel as it is

    // The area was left: until the player is live in the next one, a way is being opened there.
    void forget_live_area() { _live_area_id.clear(); }

    static std::string notice_for(bool updating, const std::string& updating_message, bool ever_live_here,
                                  bool crossing = false);
    static std::string notice_word(bool updating, bool ever_live_here, bool crossing = false);

private:
    void _handle_area_closing(const Value& payload);
    std::string _reconnect_notice() const;
    void _say(const std::string& state, const std::string& notice);

    ClientMain& _client;
    std::string _live_area_id;            // where the channel was live last
    std::int64_t _opening_since_ms = -1;  // -1: no way is being opened
    bool _opening_said = false;
    std::int64_t _updating_until_ms = -1;
    std::string _updating_message = "The realm is updating — you'll be back in a moment";
    std::string _notice;  // what the player reads now
    bool _is_over = false;
};
