#include "client/session/device_settings.h"

#include "core/files.h"
#include "core/text.h"

std::string DeviceSettings::get(std::string_view section, std::string_view key) const {
    std::string here;
    for (const std::string& written : Text::split(PlayerFiles::read(file).content, "\n")) {
        const std::string line = Text::trim(written);
        if (line.starts_with('[') && line.ends_with(']')) here = line.substr(1, line.size() - 2);
        const std::size_t equals = line.find('=');
        if (here == section && equals != std::string::npos && Text::trim(line.substr(0, equals)) == key)
            return Text::trim(line.substr(equals + 1));
    }
    return "";
}

void DeviceSettings::set_only(std::string_view section, std::string_view key, std::string_view value) const {
    PlayerFiles::write(file, Text::format("[%s]\n\n%s=%s\n", section, key, value));
}
