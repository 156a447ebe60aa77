// The whole program without a window, and a realm of its own, whose player has just signed up, or walks by itself.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "app/app.h"
#include "client/session/account_data.h"
#include "client/session/stand_alone.h"
#include "core/clock.h"
#include "core/files.h"
#include "own_folder.h"
#include "program.h"
#include "rules/wire/content.h"
#include "screens/shell/shell.h"

class WholeGame {
public:
    explicit WholeGame(const std::string& script = {}) {
        Content::load();
        PlayerFiles::set_root(_folder / "player");
        std::filesystem::create_directories(_folder / "realm");
        open_realm();
        const Arguments arguments({"--director=ws://127.0.0.1:" + _port, "--script=" + script});
        if (script.empty()) _sign_up(arguments);
        _shell.emplace(app, arguments);
    }
    ~WholeGame() {
        _shell.reset();
        _realm.reset();
        std::filesystem::remove_all(_folder);
    }

    void open_realm() {  // again where it was
        const std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        _realm.emplace(std::vector<std::string>{programs / "local_realm", "--port=" + _port,
                                                "--folder=" + (_folder / "realm").string(), "--content=content",
                                                "--site=" + (_folder / "site").string()});
        const std::string opened = "Open on port ";
        std::optional<std::string> line;
        until([&] { return (line = _realm->line()) && line->find(opened) != line->npos; });
        _port = std::to_string(std::stoi(line.value_or(opened + "0").substr(line->find(opened) + opened.size())));
    }
    void kill_realm() { _realm.reset(); }  // and all its areas

    void frame() {
        Net::wait(5000);
        const std::int64_t now_us = Clock::now_us();
        app.scene.frame(static_cast<double>(now_us - std::exchange(_last_us, now_us)) / 1e6);
    }
    bool until(const std::function<bool()>& so, std::int64_t within_ms = 60'000) {
        for (const std::int64_t end_ms = Clock::now_ms() + within_ms; !so(); frame())
            if (Clock::now_ms() > end_ms) return false;
        return true;
    }
    void pass(std::int64_t ms) {
        until([] { return false; }, ms);
    }

    Button* button(const std::string& text) {
        Button* found = nullptr;
        app.scene.root().walk([&](Node& node) {
            auto* const one = dynamic_cast<Button*>(&node);
            if (one && one->shown() && !one->is_deaf() && !one->going() && one->text() == text) found = one;
            return true;
        });
        return found;
    }
    bool press(const std::string& text) {
        if (!until([&] { return button(text) != nullptr; })) return false;
        button(text)->press();
        return true;
    }
    int nodes() {
        int count = 0;
        app.scene.root().walk([&count](Node&) { return ++count, true; });
        return count;
    }
    AreaHost& area() { return _shell->area(); }

private:
    static Window::Wishes unseen() {
        setenv("SDL_VIDEODRIVER", "none", 1);
        return {};
    }
    void _sign_up(const Arguments& arguments) {
        AccountSession session;
        const auto wait_for = [&](const auto& task) { return until([&] { return session.frame(), task.done(); }); };
        wait_for(StandAlone::sign_in(session, arguments));
        wait_for(session.data->set_age_band(false));
    }

    const std::filesystem::path _folder = own_folder("whole-game");
    std::int64_t _last_us = Clock::now_us();
    std::string _port = "0";
    std::optional<Program> _realm;

public:
    App app{unseen()};

private:
    std::optional<Shell> _shell;
};
