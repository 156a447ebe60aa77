// Paints the pictures of the sky into assets/sky, or one panorama alone: --only=land-below --width=1024
#include <filesystem>

#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include "painting/skies.h"

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = arguments.get("to", "assets/sky") + "/", only = arguments.get("only");
    // A width that is missing or is no number becomes 3072. It counts for the panoramas alone; the
    // parts of the sky come in their own sizes.
    const int width = static_cast<int>(Text::to_int(arguments.get("width")).value_or(3072));
    std::error_code fault;
    // Makes the outer folder along with "far", so both places that save writes to are there.
    std::filesystem::create_directories(folder + "far", fault);
    const auto save = [&](const std::string& file, const std::string& content) {
        if (NativeFiles::write(folder + file, content)) return true;
        Log::error("can't write %s%s", folder, file);
        return false;
    };
    for (const std::string panorama : PANORAMAS)
        if ((only.empty() || only == panorama) &&
            !save("far/" + panorama + ".jpg", paint_sky(panorama, width).to_jpeg(0.9f)))
            return 1;
    // "parts" is the name of no panorama, so with it the loop above paints nothing and the work
    // goes on below. With a panorama's name the work ends here.
    if (!only.empty() && only != "parts") return 0;
    for (const SkyPicture& part : paint_sky_parts())
        if (!save(part.name + ".png", part.picture.to_png())) return 1;
    return 0;
}
