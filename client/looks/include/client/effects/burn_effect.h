// A thing, or something that was picked up once, as it burns: it sinks in flames, or falls apart without any. It frees
// itself.
#pragma once

#include <memory>

#include "scene/node_3d.h"

class BurnEffect final : public Node3D {
public:
    static constexpr double SECONDS = 1.4, LOOT_LINGER = 0.25;
    static constexpr float SINK = 0.55f;
    static constexpr float LOOT_SCALE = 0.45f;

    // Without a model only the flames are seen. What is smaller than life waits a moment before it sinks, and smokes.
    explicit BurnEffect(std::unique_ptr<Node3D> model, bool flames = true, float model_scale = 1);
};
