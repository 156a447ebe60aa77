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

inline constexpr std::string_view DOWNLOAD_URL = "https://quillhaven.example/download";
inline constexpr std::string_view SHARE_URL = "https://quillhaven.example/share";
inline constexpr std::string_view PLAY_STORE_URL = "https://play.google.com/store/apps/details?id=example.quillhaven";
inline constexpr std::string_view APP_STORE_URL = "https://apps.apple.com/app/quillhaven/id0000000000";

// How the game is known to the phones' own sign-ins. Without an id there is none with Play Games.
inline constexpr std::string_view GOOGLE_PLAY_WEB_CLIENT_ID = "";
inline constexpr std::string_view GAME_CENTER_BUNDLE_ID = "example.quillhaven";

inline constexpr std::string_view TEST_MAIL_DOMAIN = "players.invalid";  // of accounts that are made to be thrown away

// Whether it may do what only development may: speak with a realm on this machine, without encryption.
extern const bool DEBUG;

}  // namespace BuildSettings
