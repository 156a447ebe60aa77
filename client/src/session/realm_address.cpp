/*
 * Decides which director a build talks to and which addresses it may be pointed at, and derives
 * from an address the key that keeps one realm's files apart from another's. An address stamped
 * into the build goes before the platform's default. The checks work by cutting known pieces off a
 * string_view and judging what is left.
 */
#include "client/session/realm_address.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "rules/wire/build_id.h"
#include "scene/platform.h"

namespace {

constexpr bool is_small_letter_or_digit(char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); }

bool is_host_label(std::string_view label) {
    return !label.empty() && label.size() <= 63 && is_small_letter_or_digit(label.front()) &&
           is_small_letter_or_digit(label.back()) &&
           std::all_of(label.begin(), label.end(), [](char c) { return c == '-' || is_small_letter_or_digit(c); });
}

// Takes the text's beginning away, if it is that.
bool take(std::string_view& text, std::string_view beginning) {
    if (!text.starts_with(beginning)) return false;
    text.remove_prefix(beginning.size());
    return true;
}

bool is_of_the_zone(std::string_view url) {
    constexpr std::string_view PATH = "/director/";
    // take() has already cut the scheme off when the ending is tested, so the two can't overlap.
    if (!take(url, "wss://") || !url.ends_with(PATH)) return false;
    url.remove_suffix(PATH.size());
    if (!url.ends_with(BuildSettings::GAME_DOMAIN)) return false;
    url.remove_suffix(BuildSettings::GAME_DOMAIN.size());
    // What is left must be empty or whole labels, each closed by a dot: "eu." passes, while "my"
    // without a dot is refused, as it would be part of a longer, different domain name.
    while (!url.empty()) {
        const std::size_t dot = url.find('.');
        if (dot == std::string_view::npos || !is_host_label(url.substr(0, dot))) return false;
        url.remove_prefix(dot + 1);
    }
    return true;
}

bool is_on_this_machine(std::string_view url) {
    if (!take(url, "ws://") || !(take(url, "127.0.0.1") || take(url, "localhost"))) return false;
    if (take(url, ":")) {
        // With nothing but digits left the search gives npos, which min turns into the length.
        // "8080/x" gives 4, and a bare colon gives 0 and is refused.
        const std::size_t digits = std::min(url.find_first_not_of("0123456789"), url.size());
        if (digits < 1 || digits > 5) return false;
        url.remove_prefix(digits);
    }
    // Only a path may follow, so "localhost.example" fails on its dot.
    return url.empty() || url.front() == '/';
}

}  // namespace

bool RealmAddress::director_url_allowed(std::string_view url, bool debug) {
    return is_of_the_zone(url) || (debug && is_on_this_machine(url));
}

std::string RealmAddress::stamped_realm_url(std::string_view realm) {
    const std::string wanted = Text::trim(realm);
    if (wanted.empty()) return {};
    // Names match in any case, addresses only exactly.
    for (const KnownServer& server : KNOWN_SERVERS)
        if (Text::lower(server.name) == Text::lower(wanted) || server.url == wanted) return std::string(server.url);
    Log::warning("build stamped for an unknown realm %s — using the build default", wanted);
    return {};
}

std::string RealmAddress::default_director_url(bool debug) {
    if (std::string stamped = stamped_realm_url(BuildId::REALM); !stamped.empty()) return stamped;
    const Platform& here = Platform::current();
    // On the web a debug build plays locally; on mobile even a debug build plays live. Elsewhere
    // the default is local.
    const bool plays_live = here.has_feature("web") ? !debug : here.has_feature("mobile");
    return std::string(plays_live ? BuildSettings::LIVE_DIRECTOR_URL : BuildSettings::LOCAL_DIRECTOR_URL);
}

std::string RealmAddress::realm_key(std::string_view director_url) {
    const std::string address = Text::trim(director_url);
    if (address.empty() || address == BuildSettings::LIVE_DIRECTOR_URL) return {};
    const std::size_t scheme = address.find("://");
    std::string key = scheme == std::string::npos ? address : address.substr(scheme + 3);
    const std::size_t slash = std::min(key.find('/'), key.size());
    const std::string_view path = std::string_view(key).substr(slash);
    if (path == "/director/" || path == "/director" || path == "/") key.resize(slash);
    key = Text::lower(key);
    for (char& c : key)
        if (!is_small_letter_or_digit(c)) c = '_';
    return key;
}

std::string RealmAddress::host_of(std::string_view url) {
    const std::size_t scheme = url.find("://");
    if (scheme != std::string_view::npos) url.remove_prefix(scheme + 3);
    const std::size_t colon = url.find(':');
    return std::string(url.substr(0, colon != std::string_view::npos ? colon : url.find('/')));
}
