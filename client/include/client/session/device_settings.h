// A few settings in a file of this device, in sections:
//     [player]
//     has_played=true
#pragma once

#include <string>
#include <string_view>

struct DeviceSettings {
    std::string file;

    std::string get(std::string_view section, std::string_view key) const;  // "" when it is not there
    // The file holds nothing else from now on.
    void set_only(std::string_view section, std::string_view key, std::string_view value) const;
};
