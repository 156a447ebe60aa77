// Paints what models and rooms are covered with: rugs, the stones of the moon well, and the ground around rooms.
#include <filesystem>

#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "painting/rugs.h"
#include "painting/stonework.h"
#include "painting/surrounds.h"

int main(int count, char** texts) {
    const std::string folder = Arguments(count, texts).get("to", "assets") + "/";
    bool written = true;
    const auto save = [&](const std::string& file, const Picture& picture) {
        std::error_code fault;
        std::filesystem::create_directories(std::filesystem::path(folder + file).parent_path(), fault);
        written &= NativeFiles::write(folder + file, picture.to_png());
    };
    for (const RugPicture& rug : paint_rugs()) save("rugs/" + rug.name + ".png", rug.picture);
    save("models/moon_well.png", paint_moon_well());
    for (const Surround& around : paint_surrounds()) save("ground/around/" + around.name + ".png", around.picture);
    if (!written) Log::error("can't write all pictures into %s", folder);
    return written ? 0 : 1;
}
