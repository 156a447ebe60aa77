// An area that is the inside of a tent, a workshop or a home: its walls, and the ground that is seen past them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/ground/area_overlay.h"
#include "client/homes/enclosures.h"
#include "client/homes/worn_colours.h"
#include "rules/world/area_grid.h"
#include "scene/handle.h"

// They are out of the way wherever the camera looks in over them.
class RoomWalls final : public Node3D {
public:
    RoomWalls(const EnclosureStyle& style, const AreaGrid& grid);

    struct Wall {
        glm::vec3 at{0}, inward{0};
        float top = 0;    // of its roof edge
        float reach = 0;  // how far that hangs into the room, and a little more
    };
    static bool shows(const glm::vec3& eye, const Wall& wall);
    void look_from(const glm::vec3& eye);  // in its own frame

    // Of a wall with a window, as it runs: both ends, and beside the window.
    static std::vector<float> side_wall_posts(float run);

protected:
    void on_enter() override;

private:
    struct Standing {
        Node3D* node;
        Wall wall;
    };
    std::vector<Standing> _walls;
};

class Room final : public Node3D, public AreaOverlay {
public:
    Room(std::shared_ptr<const AreaGrid> grid, std::string kind, std::optional<WornColours> colours);

    void build() override;
    void recolour(std::optional<WornColours> colours);  // another one lives there

private:
    void _build_walls();
    void _build_surround();

    std::shared_ptr<const AreaGrid> _grid;
    const std::string _kind;
    std::optional<WornColours> _colours;
    Handle<RoomWalls> _walls;
};
