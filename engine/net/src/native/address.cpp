// A web address, taken apart.
#include "native/address.h"

#include <algorithm>
#include <charconv>

namespace Net {

// Takes a URL apart into host, port and target, and puts such parts together again. read works
// from the front: scheme, then the fragment is dropped, then the rest is split into authority and
// target, and whatever doesn't fit gives nothing instead of a guess. authority and lead_to go the
// other way, for the Host header and for redirects, and rely on read having filled the port and
// begun the target with a slash.
std::optional<Address> Address::read(std::string_view url, std::string_view family) {
    // A line break here would write headers of its own.
    if (std::any_of(url.begin(), url.end(), [](unsigned char c) { return c <= ' ' || c == 0x7f || c == '\\'; }))
        return std::nullopt;
    if (!url.starts_with(family)) return std::nullopt;
    url.remove_prefix(family.size());
    Address address;
    if (url.starts_with("s")) {
        address.secure = true;
        url.remove_prefix(1);
    }
    if (!url.starts_with("://")) return std::nullopt;
    url.remove_prefix(3);

    url = url.substr(0, url.find('#'));
    // Without a path or query the search gives npos, and the minimum makes the whole rest the
    // authority.
    const std::size_t end = std::min(url.find_first_of("/?"), url.size());
    std::string_view authority = url.substr(0, end);
    address.target = url.substr(end);
    if (!address.target.starts_with('/')) address.target.insert(0, "/");

    if (authority.find('@') != authority.npos) return std::nullopt;
    address.port = address.secure ? "443" : "80";
    // The colons inside an IPv6 host must not pass for the one before the port. In "[::1]:8080"
    // the bracket closes at 4, and the search from there finds the colon at 5.
    const std::size_t bracket = authority.starts_with('[') ? authority.find(']') : 0;
    if (bracket == authority.npos) return std::nullopt;
    if (const std::size_t colon = authority.find(':', bracket); colon != authority.npos) {
        const std::string_view port = authority.substr(colon + 1);
        int number = 0;
        const auto [rest, failure] = std::from_chars(port.data(), port.data() + port.size(), number);
        // The number must use up the whole text, so "80a" and an empty port are refused.
        if (failure != std::errc() || rest != port.data() + port.size() || number < 1 || number > 65535)
            return std::nullopt;
        address.port = port;
        authority = authority.substr(0, colon);
    }
    if (bracket > 0) {
        // Nothing may stand between the bracket and the port, as in "[::1]x:80".
        if (authority.size() != bracket + 1) return std::nullopt;
        authority = authority.substr(1, bracket - 1);
    }
    if (authority.empty()) return std::nullopt;
    address.host = authority;
    return address;
}

std::string Address::authority() const {
    const std::string name = host.find(':') == host.npos ? host : "[" + host + "]";
    return port == (secure ? "443" : "80") ? name : name + ":" + port;
}

std::string Address::lead_to(std::string_view place) const {
    const std::string scheme = secure ? "https:" : "http:";
    if (place.find("://") < place.find_first_of("/?#")) return std::string(place);
    if (place.starts_with("//")) return scheme + std::string(place);
    const std::string here = scheme + "//" + authority();
    if (place.starts_with('/')) return here + std::string(place);
    const std::string path = target.substr(0, target.find('?'));
    if (place.starts_with('?')) return here + path + std::string(place);
    // A relative place replaces what follows the last slash: from "/a/b?x=1", "c" leads to "/a/c".
    return here + path.substr(0, path.rfind('/') + 1) + std::string(place);
}

}  // namespace Net
