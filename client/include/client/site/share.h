// One link to the game, for others to come and play. It says nothing of the player.
#pragma once

#include <string>
#include <string_view>

#include "client/build_settings.h"
#include "core/task.h"
#include "scene/platform.h"

namespace Share {

inline constexpr std::string_view SHARE_URL = BuildSettings::SHARE_URL;
inline constexpr std::string_view SHARE_TITLE = "Quillhaven";
inline constexpr std::string_view SHARE_LINE = "Come and play Quillhaven with me";
std::string share_text();  // ends with the link, of which messengers make a card

// What became of it. Nothing when a browser kept it from the clipboard.
inline constexpr std::string_view SHEET = "sheet";    // the platform's own sheet has it
inline constexpr std::string_view COPIED = "copied";  // it is on the clipboard
Task<std::string_view> share_app(std::string system = Platform::current().system());

}  // namespace Share
