// The game.
//   quillhaven --director=ws://127.0.0.1:8081 --session-token=…
// The token may also come as TEV_SESSION_TOKEN, which other users of the machine can't read.
#include "app/app.h"
#include "client/client_content.h"
#include "client/session/device_text.h"
#include "core/arguments.h"
#include "screens/shell/shell.h"

int main(int count, char** texts) {
    ClientContent::load();
    Arguments arguments(count, texts);
    if (const std::string token = environment("TEV_SESSION_TOKEN"); !token.empty())
        arguments.set("session-token", token);
    const int player = static_cast<int>(Text::to_int(arguments.get("player")).value_or(1));
    DeviceText::set_player(player);
    static auto app = std::make_unique<App>(Window::Wishes{.of_screen = 0.8f, .others = player - 1});
    if (!app->has_window()) return 1;
    static auto shell = std::make_unique<Shell>(*app, arguments);
    const int code = app->run();
    if (app->loop.quitting()) {
        shell.reset();
        app.reset();
    }
    return code;
}
