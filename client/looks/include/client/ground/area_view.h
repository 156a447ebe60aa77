// An area as players see it: its ground, and what others lay over it. It is drawn in stages, so that an arrival
// never stalls a frame, and what is heavy is worked out beside the main loop.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/ground/ground_drawing.h"
#include "client/ground/ground_look.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/world/area_grid.h"
#include "scene/handle.h"
#include "scene/visual.h"
#include "scene/work.h"

class LavaLakes;
class WholeGround;

class AreaView : public Node3D {
public:
    AreaView() : Node3D("AreaRoot") {}

    // --- To be set before `begin` ---
    bool ground_live = false;  // it may change while it is shown
    Cell arrival_cell;         // the chunks around it are drawn first
    std::string enclosure;     // the kind of room, or none

    // The first stage: the floor, or the first chunks. The grid stays the owner's.
    void begin(std::shared_ptr<AreaGrid> grid, GroundStart start = {});
    // All others, each to be run once, in this order.
    std::vector<std::function<void()>> deferred_stages();
    void build(std::shared_ptr<AreaGrid> grid);  // all at once

    bool ground_ready() const { return _ground && _ground->ready(); }
    bool ground_whole() const { return _ground && _ground->whole(); }
    bool settled() const { return _jobs == 0 && (!_ground || _ground->settled()); }  // nothing is being drawn
    Signal<> ground_built;  // the first floor has come, perhaps even within `begin`; not when it was there at once

    // Of ground that is not live: the awaited floor comes, or does not.
    void adopt_floor(std::shared_ptr<Mesh> floor, GroundMesh::PackedArea cells = {});
    void build_floor_off_thread();
    std::shared_ptr<Mesh> floor_mesh() const;

    // Layer, x, y and ground of each edit. The grid has them at once, the drawing follows. What did change.
    std::vector<GroundChange> apply_ground_changes(const std::vector<int>& cells);
    Signal<const CellRect&> ground_redrawn;  // what lies there has moved along

    // Where the lava of the volcano with that key cell stands; nothing when it is not drawn.
    const glm::vec3* crater_pool(const Cell& key) const { return _crater_pools.find(key); }
    glm::vec3 thrown_from(const Cell& source) const;  // out of the volcano there, else from above the ground

    // The job works on copies; its result is dropped when the view has left the scene by then.
    template <class T>
    void off_thread(std::function<T()> job, std::function<void(T)> install) {
        if (!has_threads()) return install(job());
        ++_jobs;
        work<T>(*this, std::move(job), [this, install = std::move(install)](T result) {
            --_jobs;
            install(std::move(result));
        });
    }
    static bool has_threads();
    static inline std::optional<bool> threads_override;  // false: whatever is drawn stands when the call returns

    void repaint();                              // as `GroundLook::simple` wants it now
    void regrow();                               // as `GroundLook::sparse` does
    void set_ground_animation(bool on);          // of all ground in its world
    static inline bool ground_animation = true;  // of the views to come

    // --- For what draws the ground ---
    const std::shared_ptr<AreaGrid>& grid() const { return _grid; }
    GroundLook::FloorPaint paint() const;
    const std::shared_ptr<Texture>& cells() const { return _pictures.cells; }
    const GroundLook::CellPictures& pictures() const { return _pictures; }
    void set_cells(GroundMesh::PackedArea packed);  // ignored when they are not the grid's
    void show_lava(const LavaWork& lava);           // what has not changed goes on as it was
    void tell_redrawn(const CellRect& changed);

protected:
    void on_enter() override;
    void on_leave() override { _jobs = 0; }

private:
    std::shared_ptr<AreaGrid> _grid;
    GroundLook::CellPictures _pictures;
    std::unique_ptr<GroundDrawing> _ground;
    WholeGround* _whole = nullptr;  // the same, when it is one floor
    Handle<LavaLakes> _lava;
    OrderedMap<Cell, glm::vec3> _crater_pools;
    int _jobs = 0;
};
