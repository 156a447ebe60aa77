// The manual of the screens. Alone it can be played with: --page=form. --save=folder writes every page, or that one, as
// players see it on a phone, on a desktop, upright and with a long foreign name.
#include <filesystem>
#include <optional>

#include "app/app.h"
#include "client/stage/model_still.h"
#include "core/arguments.h"
#include "core/files.h"
#include "core/log.h"
#include "render/windowless.h"
#include "screens/manual/page.h"
#include "ui/images.h"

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
    {"foreign", 844, 390, 2, "ほしぞらをわたるまほうつかいのこどもたち"},  // as long as names may be
    {"notched", 740, 360, 2, PLAYER, 88, "hud"},
    {"notched", 740, 360, 2, PLAYER, 88, "chest"},
    {"notched", 740, 360, 2, PLAYER, 88, "cauldron"},
    {"notched", 740, 360, 2, PLAYER, 88, "ingredients"},
    {"wide", 2560, 1080, 1, PLAYER, 0, "hud"},
    {"wide", 2560, 720, 1, PLAYER, 0, "runner"},
    {"square", 900, 900, 1, PLAYER, 0, "runner"},
};

void show(Scene& scene, const ScreenPage& page, const std::string& player) {
    Layer& layer = scene.root().make<Layer>(10, page.name);
    layer.make<Gradient>(std::vector<ColourStop>{{0, TevUI::rgb(0x5b4a78)}, {1, TevUI::rgb(0x1c1426)}}).fill();
    Panel& ground = layer.make<Panel>();
    ground.fill();
    ground.set_pointer(Control::Pointer::STOPS);
    page.build(ground, player);
}

bool save(const ScreenPage& page, const ShownOn& device, const std::string& folder) {
    const int width = device.width * device.pixel_ratio, height = device.height * device.pixel_ratio;
    const auto gl = WindowlessGl::open(width, height);
    if (!gl) return false;
    std::optional<Manual::NotchedPhone> phone;
    if (device.notch > 0) phone.emplace(width, height, device.notch);
    Renderer renderer(Device::open_gl());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(width, height);
    Screen screen(scene);
    screen.draw_with(renderer);
    show(scene, page, device.player);
    for (int left = 42; left > 0 || ModelStill::awaited(scene.root()); --left) {
        scene.draws = left <= 2 || ModelStill::awaited(scene.root());
        scene.frame(1.0 / 60);
    }
    const std::string file = folder + "/" + page.name + "-" + device.name + ".png";
    if (NativeFiles::write(file, scene.root().read().to_png())) return true;
    Log::error("can't write %s", file);
    return false;
}

}  // namespace

int main(int count, char** texts) {
    PlayerFiles::set_root(std::filesystem::temp_directory_path() / "screen-shots");  // who plays here keeps nothing
    const Arguments arguments(count, texts);
    const std::string wanted = arguments.get("page");
    if (const std::string* folder = arguments.find("save")) {
        for (const ScreenPage& page : screen_pages())
            for (const ShownOn& device : DEVICES)
                if ((wanted.empty() || wanted == page.name) && page.name.starts_with(device.of) &&
                    !save(page, device, *folder))
                    return 1;
        return 0;
    }

    static App app({.title = "Screens"});
    if (!app.has_window()) return 1;
    for (const ScreenPage& page : screen_pages())
        if (page.name == (wanted.empty() ? "form" : wanted)) show(app.scene, page, PLAYER);
    return app.run();
}
