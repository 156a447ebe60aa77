// A web address, taken apart.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Net {

struct Address {
    bool secure = false;
    std::string host;  // an IPv6 host without its brackets
    std::string port;
    std::string target;  // path and query, never empty

    // Of the family "ws" or "http", each with its secure sister. Nothing when it can't be asked as it stands.
    static std::optional<Address> read(std::string_view url, std::string_view family);

    std::string authority() const;  // host and port, as the Host header wants them
    bool same_origin(const Address& other) const {
        return secure == other.secure && host == other.host && port == other.port;
    }
    // The full address of what a page there calls `place`.
    std::string lead_to(std::string_view place) const;
};

}  // namespace Net
