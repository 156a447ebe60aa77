// The other look of a door between areas: tall and golden, with thorns, pearls and a swirl of blue in it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/models/portal_node.h"

class GreatDoor final : public Node3D {
public:
    explicit GreatDoor(const PortalNode::Look& look);

    void set_open(float amount);   // how wide awake the swirl is, from 0 to 1
    void show_name(float amount);  // from 0 to 1
    static float middle_height();  // of the opening, over the ground

private:
    std::shared_ptr<ShaderMaterial> _swirl;
    WorldText* _sign = nullptr;
};
