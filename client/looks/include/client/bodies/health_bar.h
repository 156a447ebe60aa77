// A bar over whoever was hurt, and below it the strip of a thing that lasts a limited time.
#pragma once

#include "scene/visual.h"

// A change draws a handful of corners anew; standing still costs nothing.
class HealthBar final : public Node3D {
public:
    static constexpr float TOP = 0.23f;  // over its place

    // So far above its owner's feet. Without health, only the strip is shown.
    explicit HealthBar(float height, bool show_health = true);

    void set_height(float height);
    void set_health(int hp, int hp_max);
    void set_life(double left_ms, double total_ms);  // from here it runs down by itself
    float life_ratio() const { return _life; }       // what is left of the strip; below 0 without one

private:
    void _draw();

    MeshNode& _bar;
    const bool _shows_health;
    float _health = 1;
    float _life = -1;
};
