// The window, or the page's canvas: its picture, its input, and the platform's answers.
#pragma once

#include <memory>
#include <string>

#include "scene/platform.h"

class Scene;

class Window : public Platform {
public:
    // Of the 3D world, for each of the platform's own, along a side. Phones have more, and only the 2D screen takes
    // them.
    static constexpr float MOST_PIXELS = 2;

    struct Wishes {
        std::string title = "Quillhaven";
        int width = 1280;  // in the platform's own units; a page decides for itself
        int height = 720;
        // Above 0: the share of each of the screen's sides that it takes instead, though no more than that where the
        // processor draws.
        float of_screen = 0;
        int others = 0;  // that stand there already: it leaves each of them in sight
        bool resizable = true;
        bool smooth_edges = true;
    };

    // With a graphics context that is the thread's own. Nothing when there is no screen, with the reason in the log.
    static std::unique_ptr<Window> open(const Wishes& wishes);

    virtual void put_input_into(Scene& scene) = 0;          // all that happened since the last time
    virtual bool can_draw() const = 0;                      // neither minimised nor without its graphics context
    virtual void show() = 0;                                // what was drawn
    virtual bool waits_for_screen() const { return true; }  // `show` sets the pace

    virtual void set_title(const std::string& title) = 0;

    Signal<> context_lost;  // with all that lay on the graphics card
    Signal<> context_renewed;
};
