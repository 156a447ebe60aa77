#include "rules/wire/content_table.h"

#include <cstdio>
#include <cstdlib>

#include "core/files.h"
#include "core/json.h"
#include "core/log.h"

namespace {

[[noreturn]] void end_with(std::string_view sentence) {
    Log::error("%s", sentence);
    std::fflush(nullptr);
    std::_Exit(1);  // other threads may be waiting for this very table
}

std::string_view name_of(std::string_view path) { return path.substr(path.rfind('/') + 1); }

}  // namespace

Value ContentFiles::read(std::string_view path) {
    const std::optional<std::string> text = GameFiles::read(path);
    if (!text) end_with(Text::format("%s missing — run ./play", name_of(path)));
    std::optional<Value> file = Json::read(*text);
    if (!file || !file->is_object()) refuse(path, "it is no JSON object");
    return std::move(*file);
}

void ContentFiles::refuse(std::string_view path, std::string_view fault) {
    end_with(Text::format("%s can't be used: %s", name_of(path), fault));
}
