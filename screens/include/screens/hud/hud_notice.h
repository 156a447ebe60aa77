// Words of the HUD that stay for as long as there is something to say.
#pragma once

#include <limits>
#include <string>

#include "ui/label.h"
#include "ui/layouts.h"

class HudNotice final : public Panel {
public:
    explicit HudNotice(std::string name);
    void say(const std::string& words);  // "": nothing any more
    float whole_width() const;           // on one line
    void set_room(float width);

private:
    Label& _words;
    float _room = std::numeric_limits<float>::max();
};
