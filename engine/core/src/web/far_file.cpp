#include "core/far_file.h"

#include <emscripten.h>

#include <memory>

namespace {
using Done = std::function<void(std::optional<std::string>)>;
}

void fetch_far_file(const std::string& path, Done done) {
    const auto loaded = [](void* waiting, void* bytes, int size) {
        const std::unique_ptr<Done> call(static_cast<Done*>(waiting));
        (*call)(std::string(static_cast<const char*>(bytes), static_cast<std::size_t>(size)));
    };
    const auto failed = [](void* waiting) {
        const std::unique_ptr<Done> call(static_cast<Done*>(waiting));
        (*call)(std::nullopt);
    };
    emscripten_async_wget_data(("assets/" + path).c_str(), new Done(std::move(done)), loaded, failed);
}
