// Particles: smoke, mist, flames and sparks. Each is a small mesh, or a picture that faces the camera.
#pragma once

#include "core/random.h"
#include "scene/scene.h"
#include "scene/visual.h"

class Particles : public Visual, private Animated {
public:
    explicit Particles(std::shared_ptr<Texture> picture);  // each one unit wide for a size of 1
    Particles(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material);

    struct Range {
        float from = 0, to = 0;
    };

    // How they come and go. Whatever is changed while they fly holds for those that come next.
    int count = 8;         // alive at a time
    float life = 1;        // of each, in seconds
    bool endless = true;   // else each of them comes once
    float burst = 0;       // 0: they come evenly over one life; 1: all at once
    float head_start = 0;  // seconds that have passed already when the first are seen

    // Where from, and how they fly: as seen from the node.
    glm::vec3 box{0};  // half its size
    float ball = 0;    // a radius; without both, they leave from a point
    glm::vec3 direction{0, 1, 0};
    float spread = 0;  // how far they stray from the direction, in radians
    Range speed;
    glm::vec3 gravity{0};
    Range damping;           // speed that is lost each second
    bool with_node = false;  // else those that have left stay where they are in the world

    Range size{1, 1};
    struct Stop {
        float at;  // of its life, from 0 to 1
        float size;
    };
    void set_growth(const std::vector<Stop>& stops);  // factors of the size, with a smooth way from each to the next
    void set_colours(const std::vector<ColourStop>& stops);

    // They begin when the node enters the scene, unless it was stopped before.
    void start();                     // anew
    void stop();                      // no more come; those that fly end their lives
    void carry(const glm::vec3& by);  // those that fly: with the world around them
    bool emitting() const { return _emitting; }
    Signal<> ended;  // the last one is gone

    Box own_bounds() const override { return {}; }  // what flies about is not measured

private:
    struct One {
        glm::vec3 at{0};
        glm::vec3 speed{0};
        float age = 0;  // below 0 until it comes
        float size = 1;
        float damping = 0;
        bool flies = false;
    };

    void _scene_changed(Scene* was) override;
    void settle(double seconds) override;
    Box _drawn_bounds() const override { return _box; }
    void _set_out();
    void _step(float seconds);
    void _send(One& one);
    void _show();

    static constexpr std::size_t STEPS = 32;  // of a life, for what changes over it

    std::vector<One> _all;
    std::vector<MeshCopy> _copies;  // of those that fly
    std::vector<float> _growth;
    std::vector<glm::vec4> _colours;
    Box _box;
    Random _random;
    bool _emitting = true;
    bool _fresh = true;
};
