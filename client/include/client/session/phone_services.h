// What phones do for the game: their own accounts, and the sheet that shares a link. A phone build brings them along
// before the game starts; no other build has any.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "client/build_settings.h"
#include "core/task.h"

class PlayGames {
public:
    virtual ~PlayGames() = default;
    virtual Task<bool> is_authenticated() = 0;
    virtual Task<bool> sign_in() = 0;  // shows its own sheet
    // A code that works once, for the game's director. "" when there is none.
    virtual Task<std::string> request_server_side_access(std::string web_client_id) = 0;
};

class GameCenter {
public:
    struct Player {
        std::string team_player_id;
        std::string alias;
        bool is_authenticated = false;
    };
    struct Identity {
        std::int64_t timestamp = 0;
        std::string signature;  // bytes, as the salt
        std::string salt;
        std::string public_key_url;
    };
    struct Signed {
        std::string error;
        std::optional<Identity> values;
    };

    virtual ~GameCenter() = default;
    virtual std::optional<Player> local_player() = 0;
    virtual Task<bool> authenticate() = 0;
    virtual Task<Signed> fetch_identity_signature() = 0;
};

struct PhoneServices {
    // Each is opened when it is first needed, which may fail.
    std::function<std::unique_ptr<PlayGames>()> open_play_games;
    std::function<std::unique_ptr<GameCenter>()> open_game_center;
    std::function<bool(const std::string& title, const std::string& text)> open_share_sheet;
    bool has_steam = false;                                                      // which no build signs in with yet
    std::string play_games_client_id{BuildSettings::GOOGLE_PLAY_WEB_CLIENT_ID};  // "": it can't be used

    static PhoneServices& current();
};
