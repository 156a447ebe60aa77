// Ground that changes while it is shown. One job draws at a time; what comes meanwhile waits together for the next.
#pragma once

#include "client/ground/area_view.h"
#include "client/ground/ground_chunks.h"

class LiveGround final : public GroundDrawing {
public:
    explicit LiveGround(AreaView& view);

    void begin(GroundStart start) override;  // the chunks around the arrival
    void add_stages(std::vector<std::function<void()>>& stages) override;
    bool ready() const override { return _chunks.chunk_count() > 0; }
    bool whole() const override { return _chunks.complete(); }
    bool settled() const override { return !_busy && !_waiting; }
    void redraw(std::vector<GroundChange> changes) override;
    void repaint() override;

private:
    struct Request {
        std::vector<GroundChange> changes = {};
        std::vector<ChunkKey> keys = {};
        bool lava = false;
    };
    void _submit(Request request, bool threaded = true);
    void _start(bool threaded);
    struct Drawn {
        ChunkResult result;
        ChunkFloors floors;
    };
    static Drawn _draw(ChunkJob job, const GroundMesh::PackedArea& shown);
    void _install(Drawn drawn);

    AreaView& _view;
    GroundChunks& _chunks;
    std::vector<ChunkKey> _rest;  // for the later stages
    std::optional<Request> _waiting;
    bool _busy = false;
};
