// The houses of an area's players, as they stand in its view: lit while their owner is in the game, shut and small
// while he is away. Where nobody lives yet, the corners are marked.
#pragma once

#include <memory>
#include <vector>

#include "client/ground/area_overlay.h"
#include "core/ordered_map.h"
#include "rules/homes/house_rules.h"
#include "rules/world/area_grid.h"
#include "scene/handle.h"
#include "scene/visual.h"

class HousesView final : public Node3D, public AreaOverlay {
public:
    HousesView(std::shared_ptr<const AreaGrid> grid, HouseRules::Houses houses);

    enum class State { SITE, OFFLINE, ONLINE };
    static State state_of(const House& house);

    void setup(HouseRules::Houses houses);  // in place of those that stood there
    void apply_rows(const std::vector<House>& changed);

    // The nearest lit house that the ray meets; nothing where there is none.
    const House* online_house_hit(const Ray& ray) const;
    void outline_at(const Cell& house);  // of a lit one; for any other, there is none
    void clear_outline();

    std::vector<Node3D*> standing() const;

    // How strongly windows shine into the air at this hour, and whether it colours the world.
    void set_glow(double halos, bool grading);

    void build() override;
    void reseat(const CellRect& changed) override;

private:
    struct Standing {
        Node3D* node;
        glm::vec3 at;
        MeshSwarm *halos = nullptr, *glow_marks = nullptr;  // of its windows, while its owner is in the game
    };
    glm::vec3 _centre_of(const Cell& house) const;
    void _put_up(const House& house);
    void _pull_down(const Cell& house);
    static void _light_windows(Standing& house);
    void _mark_sites();
    void _cast_shadows();
    void _show_glow() const;

    std::shared_ptr<const AreaGrid> _grid;
    HouseRules::Houses _houses;
    OrderedMap<Cell, Standing> _standing;
    Handle<Node> _sites, _shadows;
    Handle<Node> _outline;
    std::optional<Cell> _outlined;
    double _halo_strength = 0;
    bool _grading = false;
};
