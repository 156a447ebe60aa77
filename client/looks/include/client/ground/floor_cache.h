// The ground of the first area, made ready while the title shows, and floors that are kept on the device.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/ground/floor_arrays.h"
#include "core/job.h"
#include "rules/world/area_grid.h"

// Which ground a floor is of.
struct GroundPlan {
    int width = 0, height = 0, layers = 0;
    std::vector<int> ground;  // a kw for each cell

    static GroundPlan of(const AreaGrid& grid);
    bool fits() const;
    AreaGrid grid() const;
    friend bool operator==(const GroundPlan&, const GroundPlan&) = default;
};

// Holds one floor at a time. It is handed over only for exactly the ground that it was made from.
class FloorCache {
public:
    static constexpr int KEEP = 6;  // floors on the device

    std::string store_dir = "floors";  // among the player's files
    std::optional<bool> threads_override;

    // The name by which the realm knows a ground too.
    static std::string digest_of(int width, int height, int layers, const std::vector<int>& ground);
    // Changes with the code and the tables that shape floors.
    static const std::string& stamp();

    // Begins to make it ready; without ground, from the floor on the device.
    void prepare(const std::string& digest, int width, int height, int layers, std::vector<int> ground);
    bool poll();  // whether it is; once a frame
    void clear();

    bool building(const AreaGrid& grid) const;
    std::shared_ptr<Mesh> mesh_for(const AreaGrid& grid);
    GroundMesh::PackedArea cells_for(const AreaGrid& grid);
    std::shared_ptr<AreaGrid> take_grid(int width, int height, int layers, const std::vector<int>& ground);  // once

    void store(const AreaGrid& grid, const std::shared_ptr<Mesh>& floor, const std::string& digest);
    std::vector<std::string> held_digests() const;  // on the device, the newest first

    // A file of a floor, which tells what it was made from. What is broken, or was made by other code, opens as
    // nothing.
    static std::string sealed(Mesh& floor, const GroundPlan& plan);
    static std::shared_ptr<Mesh> opened(std::string_view file);
    static GroundPlan plan_of(const Mesh& floor);

private:
    struct Work {
        AreaGrid grid;
        GroundMesh::PackedArea cells;
        Surface arrays;
    };
    struct Prepared {
        std::string digest;
        GroundPlan plan;
        std::unique_ptr<Job<Work>> job;  // until it is done
        std::shared_ptr<AreaGrid> grid = nullptr;
        std::shared_ptr<Mesh> mesh = nullptr;
        GroundMesh::PackedArea cells = {};
    };
    struct Stored {
        std::string digest;
        std::string path;
        std::int64_t at = 0;
        bool current = false;  // of this stamp
    };

    static Work _build(const GroundPlan& plan, bool with_floor);
    bool _is_ready_for(const GroundPlan& plan);
    std::string _path(const std::string& digest) const;
    std::shared_ptr<Mesh> _load(const std::string& digest) const;
    void _save(const std::string& digest, Mesh& floor, const GroundPlan& plan) const;
    std::vector<Stored> _stored() const;  // the newest first

    std::optional<Prepared> _prepared;
};
