// At the top middle: how long a fight goes on, or whom one waits for.
#pragma once

#include <string>

#include "ui/label.h"
#include "ui/layouts.h"

class ArenaLine final : public Panel {
public:
    static constexpr float TOP = 12;

    ArenaLine();
    void set_line(const std::string& text, bool urgent = false);  // "": none
    const std::string& text() const { return _text.text(); }

private:
    Label& _text;
};
