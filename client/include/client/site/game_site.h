// The game's web site: where it is, and which addresses and file names from there are to be trusted.
#pragma once

#include <string>
#include <string_view>

#include "client/build_settings.h"

namespace GameSite {

// An address there, such as "/download/films/films.json". A director on this machine, which only development speaks
// with, serves it too.
std::string address_of(std::string_view path, std::string_view director_url, bool debug = BuildSettings::DEBUG);

std::string origin_of(std::string_view url);  // "https://host:port", or "" for what is no such address
// Encrypted on the game's domain or below it, or on the given page's own origin.
bool is_ours(std::string_view url, std::string_view page_origin = {});

// What a list on the site may call a file beside it.
bool is_file_name(std::string_view name);
std::string address_beside(std::string_view list_url, std::string_view name);  // "" for any other name

// The address that the web page was opened with, in a parameter of its own. "" when it isn't ours.
std::string page_address(const std::string& parameter);

}  // namespace GameSite
