// What is made of cloth or boards around a space: tents and workshops as they stand somewhere, and how their insides
// look.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "core/colour.h"
#include "scene/node_3d.h"

struct EnclosureStyle {
    bool planks = false;  // else it is cloth in stripes
    Colour canvas, canvas2, trim, pole;
    float wall_height = 2.6f;  // as it stands somewhere
    float room_height = 5.2f;
    bool workshop = false;

    std::optional<Colour> roof;              // of a home's room
    float lean_in = 0.28f, lean_up = 0.17f;  // of a room's roof edge, for each unit of its height
};

namespace Enclosures {

bool is_room_kind(std::string_view kind);  // an area can be its inside
EnclosureStyle style_of(std::string_view kind);

// As it stands somewhere, around the middle of its footprint, open toward +z.
std::unique_ptr<Node3D> build_object(std::string_view kind);

}  // namespace Enclosures
