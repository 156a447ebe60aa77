// The sign-in of the platform that the game runs on: Play Games on Android, Game Center on iOS, and none elsewhere.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "client/session/phone_services.h"
#include "client/session/platform_signin.h"

class PhoneSignIn final : public PlatformSignIn {
public:
    // For each step that the platform takes.
    static constexpr std::int64_t SILENT_TIMEOUT_MS = 20'000;
    static constexpr std::int64_t INTERACTIVE_TIMEOUT_MS = 90'000;

    std::string provider() const override;
    bool available() const override;
    Task<Value> sign_in(bool silent) override;
    std::string last_error() const override { return _last_error; }

private:
    Task<Value> _through_play_games(bool silent);
    Task<Value> _through_game_center(bool silent);
    Value _fail(std::string why);

    std::string _last_error;
    bool _in_flight = false;
    std::unique_ptr<PlayGames> _play_games;
    std::unique_ptr<GameCenter> _game_center;
};
