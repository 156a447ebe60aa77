// How well the area is heard: for the player's eyes, for the log, and for a report to the realm.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "client/link/game_channel.h"
#include "core/lifetime.h"

class ClientMain;

struct ConnectionStatus {
    std::string state;
    std::int64_t stall_seconds = 0;
    std::int64_t last_frame_age_ms = -1;  // -1: no connection
    std::int64_t unacked = 0;             // moves that the area hasn't answered
    std::int64_t unacked_age_ms = 0;      // of the oldest
    std::int64_t rtt_ms = -1;             // -1: not known yet
    std::string director;                 // "ONLINE" or "OFFLINE"
    std::string area;
    std::string build;
    std::string platform;
};

class ConnectionHealth {
public:
    explicit ConnectionHealth(ClientMain& client);

    ConnectionStatus connection_status() const;

    // Sends what the client has logged lately: when the channel dies, when the client gives up, when the player asks
    // ("dead", "give_up", "tap"). Whether it went out.
    bool send_diagnostics(std::string_view trigger);

    void note_alive();                                 // first in every frame
    std::int64_t woke_ms() const { return _woke_ms; }  // when the app last woke from a sleep; 0: it never slept

private:
    void _handle_change(GameChannel::State from, GameChannel::State to, const std::string& reason);
    void _handle_return();

    ClientMain& _client;
    std::int64_t _woke_ms = 0;
    Lifetime _life;
};
