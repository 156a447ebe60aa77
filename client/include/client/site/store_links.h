// Where a build that is out of date gets the new one.
#pragma once

#include <string>
#include <string_view>

#include "client/build_settings.h"
#include "scene/platform.h"

namespace StoreLinks {

inline constexpr std::string_view PLAY_STORE_URL = BuildSettings::PLAY_STORE_URL;
inline constexpr std::string_view APP_STORE_URL = BuildSettings::APP_STORE_URL;
inline constexpr std::string_view DOWNLOAD_URL = BuildSettings::DOWNLOAD_URL;

std::string_view update_url(std::string_view system = Platform::current().system());
std::string update_footer(std::string_view system = Platform::current().system());

}  // namespace StoreLinks
