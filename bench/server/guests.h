// An area in this process, and players who come to it over real sockets.
#pragma once

#include <time.h>

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/clock.h"
#include "net/socket_client.h"
#include "net/socket_server.h"
#include "processor_time.h"
#include "rules/wire/protocol.h"
#include "server/area_server.h"

struct Guests {
    // The extra settings come after the two that are needed here. The area is configured before
    // the constructor returns, so a file named in them can be removed afterwards.
    explicit Guests(const std::vector<std::string>& more_settings = {}, Lines lines = Lines::of_sockets())
        : area(std::move(lines)) {
        std::vector<std::string> settings{"--area-id=bench", "--game-port=" + std::to_string(port)};
        settings.insert(settings.end(), more_settings.begin(), more_settings.end());
        area.configure(AreaSettings::read(settings).value());
    }

    // Returns when the player's body is in the area. Client and area share this thread, so both
    // waits have to run ticks themselves, or nobody would answer the socket.
    void join(const std::string& name) {
        // The grant is told as if by the director and must be there before the hello that names
        // it. One name serves as grant, account and entity, which is why body_of(name) finds the
        // player.
        area.from_director.tell("register_join_grant", Value::object({{"grant", name},
                                                                      {"accountId", name},
                                                                      {"entityId", name},
                                                                      {"displayName", name},
                                                                      {"expiresAtMs", Clock::wall_ms() + 60'000}}));
        SocketClient& player = *players.emplace_back(std::make_unique<SocketClient>());
        player.connect("ws://127.0.0.1:" + std::to_string(port));
        while (player.state() != SocketClient::OPEN) tick();
        player.send(Protocol::encode("hello", "b", Value::object({{"joinGrant", name}, {"placed", true}})));
        while (!area.body_of(name)) tick();
    }

    // What it took of the processor, without the players' own part.
    std::int64_t tick() {
        // The players read and drop what the last tick sent them before the clock starts, so that
        // their work isn't counted and nothing piles up.
        for (const auto& player : players) {
            player->poll();
            while (player->next()) {
            }
        }
        const std::int64_t start_us = processor_us();
        // 50'000 µs are the time that the area is told has passed. What is returned is processor
        // time, however long the tick took by the clock on the wall.
        area.tick(50'000);
        return processor_us() - start_us;
    }

    // Members are made in this order and destroyed in the opposite one: the players' sockets go
    // before the area that they are connected to.
    const int port = SocketServer::free_port();
    AreaServer area;
    std::vector<std::unique_ptr<SocketClient>> players;
};
