// How well the area is heard, at the lower right: hardly there while all is well, and a button to the details when not.
#pragma once

#include <string>

#include "client/link/connection_health.h"
#include "ui/button.h"
#include "ui/label.h"

class ConnectionPill final : public Button {
public:
    ConnectionPill();
    void show(const ConnectionStatus& status);

    static Colour connection_colour(std::string_view state);
    static std::string connection_text(const ConnectionStatus& status);

private:
    Row& _line;
    Control& _dot;
    Label& _state;
    Colour _colour;
};

// The details, and the way to send them to whoever looks after the realm.
class ConnectionPanel final : public Panel {
public:
    ConnectionPanel();
    void set_open(bool open);
    void show(const ConnectionStatus& status);
    void show_diagnostics_result(bool sent);

    Signal<> send_requested;

    static std::string details(const ConnectionStatus& status);  // a line for each of the names beside them

private:
    Label* _details;
    Label* _result;
    ConnectionStatus _last;
};
