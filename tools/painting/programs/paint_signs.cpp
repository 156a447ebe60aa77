// Paints the signs of spells and natures into assets/ui/signs, and the cards of effects into assets/effects. Each spell
// wants one: a test names what is missing.
//   paint_signs --only=spell-fire   those alone whose names begin so
#include <filesystem>
#include <future>

#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "painting/effect_cards.h"
#include "painting/signs.h"

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = arguments.get("to", "assets") + "/", only = arguments.get("only");
    const auto save = [&](const std::string& file, const Picture& picture) {
        std::error_code fault;
        std::filesystem::create_directories(std::filesystem::path(folder + file).parent_path(), fault);
        if (NativeFiles::write(folder + file, picture.to_png())) return true;
        Log::error("can't write %s%s", folder, file);
        return false;
    };
    std::vector<std::pair<std::string, std::future<Picture>>> pictures;
    const auto paint = [&](const std::string& name, const std::string& file, const std::function<Picture()>& how) {
        if (name.starts_with(only)) pictures.emplace_back(file, std::async(std::launch::async, how));
    };
    paint("effect-cards", "effects/cards.png", paint_effect_cards);
    for (const SignPainting& sign : sign_paintings()) paint(sign.name, "ui/signs/" + sign.name + ".png", sign.paint);
    bool written = true;
    for (auto& [file, picture] : pictures) written &= save(file, picture.get());
    return written ? 0 : 1;
}
