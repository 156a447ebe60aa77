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
    const auto save = [&](const std::string& file, const std::string& picture) {
        // The fault is not looked at here: where the folder could not be made, the write below
        // fails and tells of it.
        std::error_code fault;
        std::filesystem::create_directories(std::filesystem::path(folder + file).parent_path(), fault);
        // With &= the write runs even after an earlier one has failed, so one bad file does not
        // keep the others from being painted. An && in its place would skip them.
        written &= NativeFiles::write(folder + file, picture);
    };
    for (const RugPicture& rug : paint_rugs()) save("rugs/" + rug.name + ".png", rug.picture.to_png());
    save("models/moon_well.png", paint_moon_well().to_png());
    for (const Surround& around : paint_surrounds())
        save("ground/around/" + around.name + ".jpg", around.picture.to_jpeg(0.9f));
    if (!written) Log::error("can't write all pictures into %s", folder);
    return written ? 0 : 1;
}
