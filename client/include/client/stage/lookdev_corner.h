// The bodies of a look-development round, lined up in a corner of the village: three rows, without an outline, with a
// thin one and with a wider one.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "client/stage/lookdev.h"
#include "rules/world/cell.h"
#include "scene/node_3d.h"

class LookdevCornerScript final : public Node3D {
public:
    static constexpr Cell ORIGIN{4, 29};  // of the first body
    static constexpr int ROW_STEP = 2;

    LookdevCornerScript() : Node3D("LookdevCorner") {}

    static bool wanted(std::string_view area_slug);
    using StandingY = std::function<float(const Cell& cell)>;
    void build(const StandingY& standing_y, const std::vector<Lookdev::Option>& options = Lookdev::options());
};
