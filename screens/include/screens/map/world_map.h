// The world's map, as the realm draws it: areas on a plane, the roads between them, and where the player's house
// stands.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "scene/texture.h"
#include "ui/rect.h"

// What can be seen of an area with holes: its ground and the edges of that, in cells.
struct MapShape {
    glm::ivec2 cells{0};
    std::vector<bool> solid;  // by cell
    std::vector<Rect> runs;   // of ground cells, side by side
    struct Edge {
        glm::vec2 from{0}, to{0};
    };
    std::vector<Edge> edges;

    bool is_solid(const glm::ivec2& cell) const;
    static MapShape read(const glm::ivec2& cells, const Value& holes);
};

struct MapArea {
    static constexpr float UNITS_PER_CELL = 2;  // as far apart as the islands beyond an area's edge are seen
    static constexpr int MOST_CELLS = 1024;     // along a side: what claims to be larger has no size

    std::string id, name, type;
    bool is_public = false, is_fogged = false, is_land = false, is_yours = false;
    bool hurts = false;       // players can hurt each other there
    glm::ivec2 cells{0};      // 0: nobody has told
    std::optional<Rect> box;  // on the plane; none for what lies inside another area
    std::shared_ptr<Texture> ground;
    std::optional<MapShape> shape;

    static MapArea read(const Value& told);
    static bool players_can_hurt(const Value& told);
};

struct MapRoad {
    std::string id;
    int from = 0, to = 0;  // areas
    bool leads_home = false;
    bool is_private = false, is_one_way = false, is_gated = false;
};

struct WorldMap {
    static constexpr std::size_t MOST_AREAS = 500;

    std::string server;
    std::vector<MapArea> areas;
    std::vector<MapRoad> roads;

    // A spot of an area, as shares of its width and height.
    struct Spot {
        int area = 0;
        glm::vec2 share{0.5f};
    };
    std::optional<Spot> house;

    static WorldMap read(const Value& document);
    int find(std::string_view id) const;                       // -1 for none
    int own_land() const;                                      // -1 for none
    std::optional<Spot> find_player(const Value& info) const;  // as the client tells where they are

private:
    void _place_areas(const Value& told);
    void _read_road(const Value& told);
};
