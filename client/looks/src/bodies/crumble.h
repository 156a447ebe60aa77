// What is left of a tower for a moment: chunks that fall into a heap, and the dust that they raise.
#pragma once

#include <functional>
#include <string_view>

#include "client/models/tower_looks.h"
#include "scene/visual.h"

class Crumble final : public Node3D {
public:
    // The same tower always crumbles alike. `done` is called when nothing is left.
    Crumble(std::string_view id, const TowerMaterial& material, float height, std::function<void()> done);
};
