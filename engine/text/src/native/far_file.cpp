#include "far_file.h"

#include "core/files.h"

void fetch_far_file(const std::string& path, std::function<void(std::optional<std::string>)> done) {
    done(GameFiles::read(path));
}
