/*
 * Builds the addresses that the game fetches from and judges those it is given. origin_of is the
 * base: it reduces an address to scheme, host and port in lower case, or to "" if it doesn't like
 * it, and is_ours compares the results. An empty string means refused, so callers can go on to
 * their next choice.
 */
#include "client/site/game_site.h"

#include <algorithm>

#include "client/session/realm_address.h"
#include "core/log.h"
#include "core/page.h"
#include "core/text.h"

namespace {

bool is_host(std::string_view host) {
    const auto may_stand = [](char c) {
        // Capitals don't pass, so origin_of lowers the address first. Neither do "@" and brackets,
        // which rules out user names and IPv6 hosts.
        return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '.' || c == '-';
    };
    return !host.empty() && host.front() != '.' && host.back() != '.' && host.find("..") == std::string_view::npos &&
           std::all_of(host.begin(), host.end(), may_stand);
}

}  // namespace

std::string GameSite::address_of(std::string_view path, std::string_view director_url, bool debug) {
    const bool is_here = director_url.starts_with("ws://") && RealmAddress::director_url_allowed(director_url, debug);
    const std::string here = is_here ? origin_of("http" + std::string(director_url.substr(2))) : "";
    return (here.empty() ? "https://" + std::string(BuildSettings::GAME_DOMAIN) : here) + std::string(path);
}

std::string GameSite::origin_of(std::string_view url) {
    // Some readers take a backslash for a slash and would see another host than this does.
    if (url.find_first_of("\\ \t\n") != std::string_view::npos || Text::trim(url) != url) return {};
    const std::string address = Text::lower(url);
    const std::size_t scheme = address.starts_with("https://") ? 8 : address.starts_with("http://") ? 7 : 0;
    if (scheme == 0) return {};
    // Without a path the search gives npos, and the length is still large enough to reach the end.
    const std::string authority = address.substr(scheme, address.find_first_of("/?#", scheme) - scheme);
    const std::size_t colon = authority.rfind(':');
    if (colon != std::string::npos && !Text::to_int(authority.substr(colon + 1))) return {};
    return is_host(authority.substr(0, colon)) ? address.substr(0, scheme) + authority : "";
}

bool GameSite::is_ours(std::string_view url, std::string_view page_origin) {
    const std::string origin = origin_of(url);
    if (origin.empty()) return false;
    if (!page_origin.empty() && origin == origin_of(page_origin)) return true;
    constexpr std::string_view SECURE = "https://";
    // The dot in front of both lets the domain and its subdomains match, but not a longer name:
    // for example.com, myexample.com fails. A port fails too.
    return origin.starts_with(SECURE) &&
           ("." + origin.substr(SECURE.size())).ends_with("." + std::string(BuildSettings::GAME_DOMAIN));
}

bool GameSite::is_file_name(std::string_view name) {
    return !name.empty() && name.front() != '.' && name.find_first_of("/\\:?#%") == std::string_view::npos &&
           name.find("..") == std::string_view::npos && Text::trim(name) == name;
}

std::string GameSite::address_beside(std::string_view list_url, std::string_view name) {
    if (!is_file_name(name)) return {};
    // Without a slash, npos + 1 is 0 and the name stands alone.
    return std::string(list_url.substr(0, list_url.rfind('/') + 1)) + Text::percent_encode(name);
}

std::string GameSite::page_address(const std::string& parameter) {
    std::string address = Page::query(parameter);
    if (address.empty() || is_ours(address, Page::origin())) return address;
    Log::warning("file_fetch: ?%s= is not ours, refused: %s", parameter, address);
    return {};
}
