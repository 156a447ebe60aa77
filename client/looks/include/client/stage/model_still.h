// Pictures of models: each is drawn once, off the screen, and then kept for everybody who shows it.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <tuple>

#include "core/colour.h"
#include "scene/node.h"

class Texture;

class ModelStill final : public Node {
public:
    // A square picture of so many pixels, the same for each asker. It is empty until it is drawn, and whatever shows it
    // follows; that of a model which nobody has drawn stays empty. Models and their colours: see `Models::make`.
    static std::shared_ptr<Texture> request(const Node& asker, const std::string& model, const Colour& colour, int px);
    static bool awaited(const Node& anywhere);  // some are still to be drawn

    static inline int supersample = 1;  // pixels for each of those, along a side

    ModelStill();

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    struct Subject {
        std::string model;
        std::string colour;
        int px = 0;
        friend bool operator<(const Subject& a, const Subject& b) {
            return std::tie(a.model, a.colour, a.px) < std::tie(b.model, b.colour, b.px);
        }
    };
    void _draw(const Subject& subject);
    void _draw_all_anew();

    std::map<Subject, std::shared_ptr<Texture>> _kept;
    std::deque<Subject> _waiting;
};
