#include "scene/shader.h"

#include "core/files.h"
#include "core/log.h"

std::shared_ptr<Shader> Shader::load(std::string_view path, Kind kind) {
    const auto source = GameFiles::read(path);
    if (!source) Log::warning("shader: there is no %s", path);
    return make(std::string(path), kind, source.value_or(""));
}
