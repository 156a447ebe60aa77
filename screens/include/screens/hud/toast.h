// A few words low on the screen, for some seconds: why something didn't work, or what has just happened. They keep out
// of the way of what lies under the thumbs.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/label.h"
#include "ui/layouts.h"

class Toast final : public Panel {
public:
    static constexpr double SECONDS = 3.5;
    static constexpr float FOOT = 46;  // above the screen's lower edge

    Toast();

    void show(const std::string& message, double seconds = SECONDS, const std::string& detail = {});

    // What comes again and again: it takes the place of its own words alone.
    void show_unless_busy(const std::string& message, double seconds);

    bool is_busy() const { return visible() && !_is_fleeting; }
    bool says(const std::string& message) const;
    void take_back(const std::string& message);  // if it still stands there

    void set_foot(float above_edge);

    std::function<std::vector<Rect>()> thumbs;  // what is drawn for them, where it stands itself

    struct Span {
        float from, to;
    };
    static Span free_span(const glm::vec2& view, const std::vector<Rect>& taken, float top, float foot);
    static float centre_in(float view_width, const Span& span, float width);

private:
    void _place();
    void _fit_detail(float room, const glm::vec2& view);

    Column& _lines;
    Label& _title;
    Label& _detail;
    float _foot = FOOT;
    bool _is_fleeting = false;
};
