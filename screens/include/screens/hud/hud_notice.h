// A line of the HUD that stays for as long as there is something to say.
#pragma once

#include <string>

#include "ui/label.h"
#include "ui/layouts.h"

class HudNotice final : public Panel {
public:
    explicit HudNotice(std::string name);
    void say(const std::string& words);  // "": nothing any more

private:
    Label& _words;
};
