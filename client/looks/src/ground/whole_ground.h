// Ground that stays as it is: one floor with its rim, its lava and its glow.
#pragma once

#include "client/ground/area_view.h"

class WholeGround final : public GroundDrawing {
public:
    explicit WholeGround(AreaView& view);
    void begin(GroundStart start) override;
    void add_stages(std::vector<std::function<void()>>& stages) override;
    bool ready() const override { return _mesh != nullptr; }
    bool whole() const override { return ready(); }
    bool settled() const override { return true; }
    void redraw(std::vector<GroundChange> changes) override;  // whole; only stages for pictures do this
    void repaint() override;

    void adopt_floor(std::shared_ptr<Mesh> floor, GroundMesh::PackedArea cells);
    void build_off_thread();
    const std::shared_ptr<Mesh>& floor_mesh() const { return _mesh; }

private:
    template <class T>
    void _work(std::function<T(const AreaGrid&)> job, std::function<void(T)> install);
    void _show(std::shared_ptr<Mesh> floor);
    void _build_rim();
    void _build_mountains();
    void _build_glow_marks();

    AreaView& _view;
    GroundLook::FloorPaint _paint;
    MeshNode& _floor;
    std::shared_ptr<Mesh> _mesh;  // the floor as it came
    int _drawings = 0;            // results of an earlier one come too late
};
