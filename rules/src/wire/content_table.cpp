/*
 * Reads content files as JSON, with two answers to a file that is missing or malformed. read logs
 * an error and ends the process, while find logs a warning and returns nothing, so the caller can
 * go on without the file.
 */
#include "rules/wire/content_table.h"

#include <cstdio>
#include <cstdlib>

#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "core/written_json.h"

namespace {

[[noreturn]] void end_with(std::string_view sentence) {
    Log::error("%s", sentence);
    // _Exit doesn't flush the streams, so the logged sentence could be lost without this.
    std::fflush(nullptr);
    std::_Exit(1);  // other threads may be waiting for this very table
}

// Without a slash rfind gives npos, and adding 1 wraps to 0, so the whole path is kept.
std::string_view name_of(std::string_view path) { return path.substr(path.rfind('/') + 1); }

constexpr std::string_view UNUSABLE = "%s can't be used: %s";

std::string missing(std::string_view path) {
    return Text::format("%s missing: there is no %s", name_of(path), GameFiles::native_path(path));
}

}  // namespace

Value ContentFiles::read(std::string_view path) {
    const std::optional<std::string> text = GameFiles::read(path);
    if (!text) end_with(missing(path));
    std::string fault;
    std::optional<Value> file = WrittenJson::read(*text, fault);
    // refuse ends the process, so file holds a value below.
    if (!file) refuse(path, fault);
    return std::move(*file);
}

std::optional<Value> ContentFiles::find(std::string_view path) {
    const std::optional<std::string> text = GameFiles::read(path);
    std::string fault;
    std::optional<Value> file = text ? WrittenJson::read(*text, fault) : std::nullopt;
    if (!file) Log::warning("%s", text ? Text::format(UNUSABLE, name_of(path), fault) : missing(path));
    return file;
}

void ContentFiles::refuse(std::string_view path, std::string_view fault) {
    end_with(Text::format(UNUSABLE, name_of(path), fault));
}
