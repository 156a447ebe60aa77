// Over an area, at the top right: where the player is, who they are, and a menu behind their name.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "client/session/account_session.h"
#include "ui/button.h"
#include "ui/label.h"

class TopRow final : public Row {
public:
    explicit TopRow(AccountSession& session);

    void set_area_name(const std::string& name) { _area.set_text(name); }
    void give_way(float until);          // to what stands there at the top middle: the area's name first, then words
    void say(const std::string& words);  // until the session changes

    // In this order, under the player's name.
    struct Entry {
        std::string words;
        std::function<void()> chosen;
    };
    void set_menu(std::vector<Entry> entries) { _entries = std::move(entries); }
    void close_menu();

    void fade(bool shown, double seconds, double delay = 0);  // what can't be seen hears nothing

protected:
    void on_enter() override;
    void on_shown(bool shown) override;

private:
    void _fit();
    void _fit_words();
    void _follow(AccountSession::SessionState state);
    void _press_chip();
    void _open_menu();

    AccountSession& _session;
    Label& _area;
    Button& _chip;
    Button& _retry_button;
    std::vector<Entry> _entries;
    Handle<Control> _menu;
    float _taken_until = 0;  // at the top middle
};
