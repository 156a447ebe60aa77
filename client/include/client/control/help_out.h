// Help for whoever pushes and gets nowhere: the area judges whether any way leads on from there.
#pragma once

#include "core/signal.h"

class ClientMain;

class HelpOut {
public:
    static constexpr double PATIENCE_SEC = 2, LATER_SEC = 30;

    explicit HelpOut(ClientMain& client);

    void pushed_in_vain(double seconds);
    Signal<> offered;  // no way leads out
    void accept();     // the area sets the body down beside
    void decline() { _pushed_sec = -LATER_SEC; }

private:
    ClientMain& _client;
    double _pushed_sec = 0;
};
