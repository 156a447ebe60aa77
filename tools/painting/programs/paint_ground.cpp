// Paints the pictures of all grounds into assets/ground, in the colours of the table of elements.
#include <filesystem>
#include <set>

#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "painting/ground_tiles.h"

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = arguments.get("to", "assets/ground") + "/";
    const auto save = [&](const std::string& id, const Picture& picture) {
        std::error_code fault;
        std::filesystem::create_directories(std::filesystem::path(folder + id).parent_path(), fault);
        if (NativeFiles::write(folder + id + ".jpg", picture.to_jpeg(0.9f))) return true;
        Log::error("can't write %s%s.jpg", folder, id);
        return false;
    };
    std::set<std::string> painted;
    for (int kw = 1; kw <= 64; ++kw) {
        // Several grounds may share a picture; the first is its model.
        const Element& element = *GroundTypes::element_of(kw);
        const std::string& tile = element.ground.tile;
        if (!tile.empty() && painted.insert(tile).second && !save(tile, paint_ground(element))) return 1;
    }
    return save("special/cliff-face", paint_cliff()) ? 0 : 1;
}
