// Whose home the area is, who knocks there, and doors that stay shut.
#pragma once

#include <string>

#include "core/signal.h"

class ClientMain;

class Houses {
public:
    explicit Houses(ClientMain& client);

    Signal<const std::string&, const std::string&> house_knock_request;  // knock, who it is
    Signal<const std::string&> house_knock_gone;
    Signal<const std::string&> house_notice;
};
