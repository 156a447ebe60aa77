// Directors by their address: which ones this build speaks with, and what a realm is called on the device.
#pragma once

#include <string>
#include <string_view>

#include "client/build_settings.h"

namespace RealmAddress {

struct KnownServer {
    std::string_view name;
    std::string_view url;
};
inline constexpr KnownServer KNOWN_SERVERS[] = {
    {"Live", BuildSettings::LIVE_DIRECTOR_URL},
    {"Staging", BuildSettings::STAGING_DIRECTOR_URL},
};

// A realm of the game's domain; with `debug`, also a director on this machine.
bool director_url_allowed(std::string_view url, bool debug = BuildSettings::DEBUG);

// The realm that was stamped into a build, by name or address. Empty: none, or one that nobody knows.
std::string stamped_realm_url(std::string_view realm);
std::string default_director_url(bool debug = BuildSettings::DEBUG);

// Names a realm's records on the device. The live realm's key is empty.
std::string realm_key(std::string_view director_url);

std::string host_of(std::string_view url);

}  // namespace RealmAddress
