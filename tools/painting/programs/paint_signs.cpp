// Paints the signs of spells and natures into assets/ui/signs, and the cards of effects into assets/effects.
#include <filesystem>

#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "painting/effect_cards.h"
#include "painting/signs.h"

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = arguments.get("to", "assets") + "/";
    const auto save = [&](const std::string& file, const Picture& picture) {
        std::error_code fault;
        std::filesystem::create_directories(std::filesystem::path(folder + file).parent_path(), fault);
        if (NativeFiles::write(folder + file, picture.to_png())) return true;
        Log::error("can't write %s%s", folder, file);
        return false;
    };
    bool written = save("effects/cards.png", paint_effect_cards());
    for (const SignPicture& sign : paint_signs()) written &= save("ui/signs/" + sign.name + ".png", sign.picture);
    return written ? 0 : 1;
}
