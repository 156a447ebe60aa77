// The manual of the screens. A page can be played with: --page=form. --save=folder writes every page, or that one, as
// players see it on a phone, on a desktop, upright, and on a small phone with a long foreign name.
// Without either it takes a set of pictures, of screens or of the world: TEV_SHOTS_DIR=folder TEV_SHOTS_ONLY=spellbook.
// TEV_SHOTS_PICK=walk,run takes only those of them, TEV_SHOTS_SCALE makes them larger, and TEV_SHOTS_SETTLE_SEC lets
// more time pass before each.
#include <algorithm>
#include <filesystem>

#include "app/app.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "core/arguments.h"
#include "core/files.h"
#include "screens/manual/page.h"
#include "screens/manual/shot_sets.h"

namespace {

constexpr const char* PLAYER = "Esmeralda";

struct ShownOn {
    const char* name;
    int width, height, pixel_ratio;
    const char* player = PLAYER;
    int notch = 0;        // so many pixels at the left
    const char* of = "";  // only pages whose names begin like that
};
constexpr ShownOn DEVICES[] = {
    {"phone", 844, 390, 2},
    {"desktop", 1280, 800, 1},
    {"upright", 390, 844, 2},
    {"small", 667, 375, 2, "ほしぞらをわたるまほうつかいのこどもたち"},  // as long as names may be
    {"notched", 740, 360, 2, PLAYER, 88, "hud"},
    {"notched", 740, 360, 2, PLAYER, 88, "chest"},
    {"notched", 740, 360, 2, PLAYER, 88, "cauldron"},
    {"notched", 740, 360, 2, PLAYER, 88, "ingredients"},
    {"wide", 2560, 1080, 1, PLAYER, 0, "hud"},
    {"wide", 2560, 720, 1, PLAYER, 0, "runner"},
    {"square", 900, 900, 1, PLAYER, 0, "runner"},
};

void save(const ScreenPage& page, const ShownOn& device, const std::string& folder) {
    const int width = device.width * device.pixel_ratio, height = device.height * device.pixel_ratio;
    const Manual::NotchedPhone phone(width, height, device.notch, static_cast<float>(device.pixel_ratio));
    ShotDevice drawn(width, height, 0);
    ShotScene scene(drawn);
    Manual::show(scene.scene, [&](Panel& ground) { page.build(ground, device.player); });
    ShotRun::save(folder + "/" + page.name + "-" + device.name + ".png", ScreenShots::settled(scene));
}

}  // namespace

int main(int count, char** texts) {
    PlayerFiles::set_root(std::filesystem::temp_directory_path() / "screen-shots");  // who plays here keeps nothing
    const Arguments arguments(count, texts);
    const std::string wanted = arguments.get("page");
    const auto is_wanted = [&wanted](const ScreenPage& page) { return wanted.empty() || wanted == page.name; };
    if (std::none_of(screen_pages().begin(), screen_pages().end(), is_wanted))
        ShotRun::give_up("--page: there is no page \"%s\"", wanted);
    if (const std::string* given = arguments.find("save")) {
        const std::string folder = ShotRun::folder("--save", *given);
        for (const ScreenPage& page : screen_pages())
            for (const ShownOn& device : DEVICES)
                if (is_wanted(page) && page.name.starts_with(device.of)) save(page, device, folder);
        return 0;
    }
    if (wanted.empty()) {
        ScreenShots().run();
        return 0;
    }

    static App app({.title = "Screens"});
    if (!app.has_window()) return 1;
    for (const ScreenPage& page : screen_pages())
        if (is_wanted(page)) Manual::show(app.scene, [&page](Panel& ground) { page.build(ground, PLAYER); });
    return app.run();
}
