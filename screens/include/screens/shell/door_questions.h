// What is asked at the doors of houses: whether to knock at somebody's, and whom to let in at one's own.
#pragma once

#include <map>
#include <string>
#include <utility>

#include "core/lifetime.h"
#include "scene/handle.h"
#include "ui/control.h"

class ClientMain;

class DoorQuestions {
public:
    DoorQuestions(ClientMain& client, Control& over);
    ~DoorQuestions();

private:
    void _ask_to_knock(const std::string& owner, int x, int y);
    void _ask_to_let_in(const std::string& knock, const std::string& from);
    void _show_knocks();
    void _forget_knocks();
    void _forget_all();

    ClientMain& _client;
    Control& _over;
    Handle<Control> _to_knock;
    std::map<std::string, Handle<Control>> _at_door;  // by the knock
    std::pair<std::string, bool> _answered;           // the last one, and whether they may come in
    Lifetime _life;
};
