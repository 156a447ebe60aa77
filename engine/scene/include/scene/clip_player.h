// Plays clips on one skeleton, and lets each fade into the next.
#pragma once

#include "core/signal.h"
#include "scene/clip.h"

class ClipPlayer {
public:
    explicit ClipPlayer(std::shared_ptr<const Rig> rig) : _rig(std::move(rig)) {}

    // Clips are called by name; those of a library with a name, "library/clip".
    void add_library(std::string name, ClipLibrary clips);
    std::vector<std::string> names() const;  // in the order of the libraries
    const Clip* find(std::string_view name) const;
    float length(std::string_view name) const;  // 0: there is none

    struct How {
        float blend = 0;  // seconds until nothing is left of the clip before
        float speed = 1;  // below 0: backwards, from its end
        bool loops = false;
    };
    // One that plays already goes on, as it is told now. False, and nothing changes, when there is no such clip.
    bool play(std::string_view name, const How& how);
    bool play(std::string_view name) { return play(name, How()); }
    void seek(float seconds);
    void set_speed(float speed);
    void pause() { _paused = true; }
    void resume() { _paused = false; }

    const std::string& current() const { return _current; }  // the last one that was played
    bool playing() const;                                    // it has not come to its end
    bool paused() const { return _paused; }
    float at() const { return _layers.empty() ? 0 : _layers.back().time; }
    float speed() const { return _layers.empty() ? 0 : _layers.back().speed; }
    Signal<const std::string&> ended;

    // --- For the skeleton ---
    void advance(double seconds);
    void pose(std::vector<BonePlace>& places) const;  // of all bones

private:
    struct Layer {
        std::shared_ptr<const Clip> clip;
        std::vector<int> bones;                   // of each track
        mutable std::vector<std::uint32_t> near;  // the same
        float time = 0;
        float speed = 1;
        float blend = 0;
        float shown = 0;  // seconds since it came
        bool loops = false;
        bool done = false;
    };

    std::shared_ptr<const Clip> _find(std::string_view name) const;
    void _apply(const Layer& layer, std::vector<BonePlace>& places, float share) const;

    std::shared_ptr<const Rig> _rig;
    std::vector<std::pair<std::string, ClipLibrary>> _libraries;
    std::vector<Layer> _layers;           // the last one is current; the others fade below it
    mutable std::vector<BonePlace> _own;  // scratch
    std::string _current;
    bool _paused = false;
};
