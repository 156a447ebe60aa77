// How the game of tag stands, below the player's health. A tap on its glove tells how many play.
#pragma once

#include "core/value.h"
#include "ui/label.h"
#include "ui/layouts.h"

class TagStrip final : public Row {
public:
    TagStrip();

    void set_tag_playing(bool on);  // the player takes part
    void set_tag_here(bool on);     // the area allows it
    void set_tag(const Value& state);
    void toggle_tag_count();

    struct Line {
        std::string words;
        enum Glove : unsigned char { SHOWN, DIMMED, HIDDEN } glove = SHOWN;
        bool counts = true;  // else the words are soft
    };
    static Line line_for(const Value& state, bool here, bool count);

private:
    void _show();

    Control& _glove;
    Label& _words;
    bool _playing = false, _here = true, _count = false;
    Value _state = Value::object();
};
