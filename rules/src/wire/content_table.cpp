#include "rules/wire/content_table.h"

#include <cstdio>
#include <cstdlib>

#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "core/text.h"

namespace {

[[noreturn]] void end_with(std::string_view sentence) {
    Log::error("%s", sentence);
    std::fflush(nullptr);
    std::_Exit(1);  // other threads may be waiting for this very table
}

std::string_view name_of(std::string_view path) { return path.substr(path.rfind('/') + 1); }

constexpr std::string_view NO_OBJECT = "it is no JSON object", UNUSABLE = "%s can't be used: %s";

std::string missing(std::string_view path) {
    return Text::format("%s missing: there is no %s", name_of(path), GameFiles::native_path(path));
}

}  // namespace

Value ContentFiles::read(std::string_view path) {
    const std::optional<std::string> text = GameFiles::read(path);
    if (!text) end_with(missing(path));
    std::optional<Value> file = Json::read(*text);
    if (!file || !file->is_object()) refuse(path, NO_OBJECT);
    return std::move(*file);
}

std::optional<Value> ContentFiles::find(std::string_view path) {
    const std::optional<std::string> text = GameFiles::read(path);
    std::optional<Value> file = text ? Json::read(*text) : std::nullopt;
    if (file && file->is_object()) return file;
    Log::warning("%s", text ? Text::format(UNUSABLE, name_of(path), NO_OBJECT) : missing(path));
    return std::nullopt;
}

void ContentFiles::refuse(std::string_view path, std::string_view fault) {
    end_with(Text::format(UNUSABLE, name_of(path), fault));
}
