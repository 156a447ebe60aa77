// Where this build's game lives.
#pragma once

#include <string_view>

namespace BuildSettings {

// Every realm's director lives on the game's domain or below it.
inline constexpr std::string_view GAME_DOMAIN = "quillhaven.example";
inline constexpr std::string_view LIVE_DIRECTOR_URL = "wss://quillhaven.example/director/";
inline constexpr std::string_view STAGING_DIRECTOR_URL = "wss://staging.quillhaven.example/director/";
inline constexpr std::string_view LOCAL_DIRECTOR_URL = "ws://127.0.0.1:8081";

// As players read them.
inline constexpr std::string_view WEB_SITE = "quillhaven.example";
inline constexpr std::string_view DOWNLOAD_PAGE = "quillhaven.example/download";

inline constexpr std::string_view TEST_MAIL_DOMAIN = "players.invalid";  // of accounts that are made to be thrown away

// Whether it may do what only development may: speak with a realm on this machine, without encryption.
extern const bool DEBUG;

}  // namespace BuildSettings
