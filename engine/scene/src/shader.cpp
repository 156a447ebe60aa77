/*
 * Loads a shader with a #define line put before its source for each switch; a missing file is
 * logged and leaves only those lines.
 */
#include "scene/shader.h"

#include "core/files.h"
#include "core/log.h"

std::shared_ptr<Shader> Shader::load(std::string_view path, Kind kind,
                                     std::initializer_list<std::string_view> switches) {
    const auto file = GameFiles::read(path);
    if (!file) Log::warning("shader: there is no %s", path);
    // The switches join the name, so variants of one file differ in it.
    std::string name(path), source;
    for (const std::string_view word : switches) {
        name.append(" ").append(word);
        source.append("#define ").append(word).append("\n");
    }
    return make(std::move(name), kind, source + file.value_or(""));
}
