// The neighbouring areas, seen beyond the edge of the one that the player is in: each its real ground, as an island. It
// looks as the area itself does, or one would see the change from one to the other.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/travel/flight_path.h"
#include "client/travel/island_layout.h"
#include "client/travel/island_store.h"
#include "scene/handle.h"
#include "scene/visual.h"

class NeighbourIslands final : public Node3D {
public:
    static constexpr std::size_t MOST = 9;

    struct Neighbour {
        std::string name, digest;
        std::shared_ptr<const GroundPlan> ground;
        glm::vec2 map{0};
    };

    explicit NeighbourIslands(IslandStore& store);

    // Those that are in sight already keep their nodes and move; the others come out of the haze as they get ready.
    void lay_out(const IslandLayout::Plot& here, const std::vector<Neighbour>& all);
    // An area that was left is still there: its island comes just in its place, and only leaves that when it may.
    void hold_at(std::string_view name, const glm::vec3& place);
    void let_go(std::string_view name);
    void clear();
    void drop(std::string_view name);
    void shift(const glm::vec3& by);  // with the world around them
    void set_paused(bool on);         // nothing is begun meanwhile

    bool stands(std::string_view name) const;
    std::size_t standing() const;
    // The ground of an area that stands there as an island; nothing when it isn't exactly that.
    std::shared_ptr<const BuiltIsland> built_for(std::string_view name, const AreaGrid& grid) const;

    // Where a flight through a door goes. Islands are found by their display names.
    FlightAim aim_from(const glm::vec3& feet, const WayOut& way) const;

private:
    struct Island {
        Neighbour of;
        glm::vec3 origin{0};  // of its cell (0, 0), where it belongs
        std::optional<glm::vec3> held_at = {};
        Handle<Node3D> node = {};
        std::string shown = {};                                  // the digest of the ground that stands there
        float seen = 0;                                          // of 1
        mutable std::shared_ptr<const AreaGrid> grid = nullptr;  // for heights, once they are asked for
    };

    void on_step(double seconds) override;
    void _build_next();
    void _stand(Island& island, const BuiltIsland& built);
    void _show(Island& island, float seen) const;
    Island* _find(std::string_view name);
    const Island* _find(std::string_view name) const { return const_cast<NeighbourIslands*>(this)->_find(name); }

    IslandStore& _store;
    std::vector<std::unique_ptr<Island>> _islands;
    bool _paused = false;
    bool _builds = false;
};
