// How an area's ground is drawn: as one floor, or in chunks that an edit redraws alone.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "client/ground/chunk_work.h"
#include "scene/visual.h"

// What is there already when an area is begun.
struct GroundStart {
    std::shared_ptr<Mesh> floor = nullptr;  // of an island or the cache; never changed
    GroundMesh::PackedArea cells = {};
    bool threaded = false;  // the floor may come in a later frame
    bool awaiting = false;  // the owner will hand it over
};

class GroundDrawing {
public:
    virtual ~GroundDrawing() = default;

    virtual void begin(GroundStart start) = 0;
    virtual void add_stages(std::vector<std::function<void()>>& stages) = 0;
    virtual bool ready() const = 0;    // there is floor to stand on
    virtual bool whole() const = 0;    // all of it
    virtual bool settled() const = 0;  // apart from the view's jobs
    virtual void redraw(std::vector<GroundChange> changes) = 0;
    virtual void repaint() = 0;  // another paint is for this device now
};
