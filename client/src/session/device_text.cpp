#include "client/session/device_text.h"

#include "core/files.h"
#include "core/json.h"
#include "core/page.h"
#include "core/text.h"

namespace {

std::string of_player;  // at the end of each of their web keys

}  // namespace

void DeviceText::set_player(int number) {
    if (number <= 1) return;
    of_player = Text::format("@%d", number);
    PlayerFiles::set_root(PlayerFiles::native_path(Text::format("players/%d", number)));
}

std::string DeviceText::read() const {
    if (!Page::exists()) return PlayerFiles::read(file).content;
    return web_key.empty() ? std::string() : Page::record(web_key + of_player);
}

bool DeviceText::write(std::string_view text) const {
    if (Page::exists()) {
        if (!web_key.empty()) Page::keep_record(web_key + of_player, std::string(text));
        return true;
    }
    if (!text.empty()) return PlayerFiles::write(file, text);
    return !PlayerFiles::exists(file) || PlayerFiles::remove(file);
}

Value DeviceText::read_json() const { return Json::read(read()).value_or(nullptr); }
bool DeviceText::write_json(const Value& value) const { return write(Json::write(value)); }
