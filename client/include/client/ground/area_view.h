// An area as players see it: its ground, and what others lay over it. It is drawn in stages, so that an arrival
// never stalls a frame, and what is heavy is worked out beside the main loop.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/ground/chunk_work.h"
#include "core/signal.h"
#include "core/value.h"
#include "rules/area_grid.h"
#include "scene/visual.h"
#include "scene/work.h"

// How an area's ground is drawn: as one floor, or in chunks that an edit redraws alone.
class GroundDrawing {
public:
    virtual ~GroundDrawing() = default;
    virtual void add_stages(std::vector<std::function<void()>>& stages) = 0;
    virtual bool ready() const = 0;    // there is floor to stand on
    virtual bool settled() const = 0;  // nothing is under way
    virtual void redraw(std::vector<GroundChange> changes) = 0;
    virtual void animate(bool on) = 0;
};

class WholeGround;
class LiveGround;

class AreaView : public Node3D {
public:
    AreaView();
    ~AreaView() override;

    // --- To be set before `begin` ---
    bool ground_live = false;  // it may change while it is shown
    Cell arrival_cell;         // the chunks around it are drawn first
    std::string enclosure;     // the kind of room, or none
    Value enclosure_overrides;

    // What stands already when the view begins.
    struct Start {
        std::shared_ptr<Mesh> floor;      // of an island or the cache; never changed
        bool threaded = false;            // the floor may come in a later frame
        bool awaiting = false;            // the owner will hand it over
        std::vector<std::uint8_t> cells;  // packed
    };

    // The first stage: the floor, or the first chunks. The grid is the owner's own.
    void begin(std::shared_ptr<AreaGrid> grid, Start start);
    void begin(std::shared_ptr<AreaGrid> grid) { begin(std::move(grid), Start()); }
    // All others, each to be run once, in this order.
    std::vector<std::function<void()>> deferred_stages();
    void build(std::shared_ptr<AreaGrid> grid, std::shared_ptr<Mesh> floor = nullptr);  // all at once

    bool ground_ready() const;
    bool settled() const;  // nothing is being drawn any more
    // The first floor has come. It can be told within `begin`.
    Signal<> ground_built;

    // Of a ground that is not live: an awaited floor comes, or doesn't.
    void adopt_floor(std::shared_ptr<Mesh> floor, const std::vector<std::uint8_t>& cells = {});
    void build_floor_off_thread();
    std::shared_ptr<Mesh> floor_mesh() const;

    // Changes the grid at once, by layer, x, y and ground; the drawing follows. What did change.
    std::vector<GroundChange> apply_ground_changes(const std::vector<int>& cells);
    Signal<const CellRect&> ground_redrawn;  // and what lies there was moved along

    // Work on copies, and its result on the main loop: dropped when the view has left its scene by then.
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
    static std::optional<bool> threads_override;  // false: all is drawn when a call returns

    void set_ground_animation(bool on);
    static bool ground_animation();  // of all views, also of later ones
    static void set_ground_animation_of_all(bool on);

    // --- For what draws the ground ---
    const std::shared_ptr<AreaGrid>& grid() const { return _grid; }
    const std::shared_ptr<Texture>& cells() const { return _cells; }
    bool has_cells() const { return !_cells->empty(); }
    void set_cells(const std::vector<std::uint8_t>& bytes);  // of any other length, they are ignored
    void pack_again(const AreaGrid& from, const std::vector<GroundChange>& changes);
    void tell_redrawn(const CellRect& changed);

protected:
    void on_leave() override { _jobs = 0; }

private:
    std::shared_ptr<AreaGrid> _grid;
    std::shared_ptr<Texture> _cells = std::make_shared<Texture>();
    std::unique_ptr<GroundDrawing> _ground;
    WholeGround* _whole = nullptr;  // one of them is the ground
    LiveGround* _live = nullptr;
    int _jobs = 0;
};
