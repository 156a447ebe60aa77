/*
 * Prepares the floor of one area ahead of its use and keeps finished floors as files on the
 * device. prepare() loads a floor or starts a job that builds its arrays; poll() takes the job's
 * result, makes the mesh and saves it. The getters poll first and give something out only if the
 * plan they are asked for equals the prepared one. A file is found by the digest of its ground and
 * a tag of the build's stamp, and is checked against both when it is read.
 */
#include "client/ground/floor_cache.h"

#include <algorithm>

#include "client/ground/packed_cells.h"
#include "client/ground/rim.h"
#include "core/digest.h"
#include "core/files.h"
#include "core/text.h"
#include "rules/wire/build_id.h"
#include "scene/platform.h"

namespace {

// Part of the stamp, so another number makes the files stored under this one count as foreign.
constexpr int FORMAT = 1;
constexpr std::size_t SEAL = 32;  // letters of the digest that a file begins with
constexpr std::string_view ENDING = ".floor";

// What a floor over every ground and its rim look like with the code and the tables as they are.
std::string shape_digest() {
    AreaGrid sample(16, 16);
    // Each ground fills a block of two by two cells, numbered from 1 to 64. Cell (3, 5) gets 1 + 2
    // * 8 + 1 = 18.
    for (int y = 0; y < sample.height; ++y)
        for (int x = 0; x < sample.width; ++x) sample.set_ground({x, y}, 1 + y / 2 * 8 + x / 2);
    FloorWork work = GroundMesh::floor_work(sample);
    RimArrays rim = GroundRim::rim_arrays(sample, GroundMesh::landform_parts(sample), GroundMesh::whole(sample),
                                          GroundRim::SKIRT_DEPTH);
    Mesh drawn(std::move(work.arrays));
    drawn.add(std::move(rim.rock));
    drawn.add(std::move(rim.falls));
    return Digest::md5(write_mesh(drawn) + std::string(work.cells.cells.begin(), work.cells.cells.end()));
}

// Ends each file name of this stamp, as a dash, eight letters of its digest and the ending.
// _stored() tells current files from foreign ones by it.
std::string tag() { return "-" + Digest::md5(FloorCache::stamp()).substr(0, 8) + std::string(ENDING); }

// The digest of the ground that it was made from.
std::string name_of(const Mesh& floor) {
    const GroundPlan plan = FloorCache::plan_of(floor);
    return FloorCache::digest_of(plan.width, plan.height, plan.layers, plan.ground);
}

}  // namespace

// An area of 2 by 1 cells in one layer with grounds 5 and 7 is hashed as "2x1x1|[5,7]", and the
// first 16 hex letters are kept. A change to this text gives every floor another name.
std::string FloorCache::digest_of(int width, int height, int layers, const std::vector<int>& ground) {
    std::string text = Text::format("%dx%dx%d|[", width, height, layers);
    for (std::size_t i = 0; i < ground.size(); ++i) text += (i ? "," : "") + std::to_string(ground[i]);
    return Digest::sha1(text + "]").substr(0, 16);
}

const std::string& FloorCache::stamp() {
    // A dev build has the same commit name whatever its code does, so the digest of a sample floor
    // stands in for it there. That floor is built once, at the first call.
    static const std::string stamp = Text::format("%d|%s", FORMAT, BuildId::COMMIT) +
                                     (BuildId::COMMIT == "dev" ? "|" + shape_digest() : std::string());
    return stamp;
}

GroundPlan GroundPlan::of(const AreaGrid& grid) {
    return {grid.width, grid.height, grid.layers, {grid.ground.begin(), grid.ground.end()}};
}

bool GroundPlan::fits() const {
    const bool sound = width > 0 && height > 0 && layers > 0 && width <= AreaGrid::MAX_SIDE &&
                       height <= AreaGrid::MAX_SIDE && layers <= AreaGrid::MAX_LAYERS;
    // Comes after the checks of the sides, so no negative number is turned into a size. An empty
    // plan, as plan_of() gives for a floor without a proper size, does not fit.
    return sound && ground.size() == static_cast<std::size_t>(width) * static_cast<std::size_t>(height) *
                                         static_cast<std::size_t>(layers);
}

AreaGrid GroundPlan::grid() const {
    AreaGrid grid = AreaGrid::build_for_area(width, height, layers);
    grid.apply_ground(ground);
    return grid;
}

// Empty ground means that the floor should be on the device: if it is not, nothing is prepared.
// Given ground is built without a look at the stored files.
void FloorCache::prepare(const std::string& digest, int width, int height, int layers, std::vector<int> ground) {
    if (digest.empty() || !threads_override.value_or(has_threads())) return;
    // Asking again for the same digest leaves a running job alone. For another one, clear() waits
    // for the old job before the new one starts.
    if (_prepared && _prepared->digest == digest) return;
    clear();
    std::shared_ptr<Mesh> floor;
    if (ground.empty()) {
        floor = _load(digest);
        if (!floor) return;
        ground = plan_of(*floor).ground;
    }
    GroundPlan plan{width, height, layers, std::move(ground)};
    if (!plan.fits()) {
        if (floor) PlayerFiles::remove(_path(digest));
        return;
    }
    // The job gets its own copy of the plan, since the original moves into _prepared on the next
    // line. A loaded floor still needs the job for its grid and packed cells.
    auto job = std::make_unique<Job<Work>>([plan, with_floor = !floor] { return _build(plan, with_floor); });
    _prepared = Prepared{digest, std::move(plan), std::move(job)};
    _prepared->mesh = std::move(floor);
}

// Runs in the job and works from the plan alone, without the cache's members.
FloorCache::Work FloorCache::_build(const GroundPlan& plan, bool with_floor) {
    Work work{plan.grid(), {}, {}};
    if (with_floor) {
        FloorWork floor = GroundMesh::floor_work(work.grid);
        work.cells = std::move(floor.cells);
        work.arrays = std::move(floor.arrays);
    } else {
        work.cells = GroundMesh::pack(work.grid);
    }
    return work;
}

// Returns whether the prepared area is complete. The first call after the job has finished takes
// over its result, and the mesh is made and saved in the caller's thread; later calls return at
// once.
bool FloorCache::poll() {
    if (!_prepared) return false;
    if (!_prepared->job) return true;
    if (!_prepared->job->finished()) return false;
    Work work = _prepared->job->take();
    _prepared->job.reset();
    _prepared->grid = std::make_shared<AreaGrid>(std::move(work.grid));
    _prepared->cells = std::move(work.cells);
    // A mesh that is already there came from the device and needs neither building nor saving.
    if (!_prepared->mesh) {
        _prepared->mesh = GroundMesh::mesh_from_arrays(std::move(work.arrays));
        _save(_prepared->digest, *_prepared->mesh, _prepared->plan);
    }
    return true;
}

void FloorCache::clear() { _prepared.reset(); }  // which waits for its job

// Does not poll, so it stays true for a finished job until something else calls poll().
bool FloorCache::building(const AreaGrid& grid) const {
    return _prepared && _prepared->job && _prepared->plan == GroundPlan::of(grid);
}

bool FloorCache::_is_ready_for(const GroundPlan& plan) { return poll() && _prepared->plan == plan; }

std::shared_ptr<Mesh> FloorCache::mesh_for(const AreaGrid& grid) {
    return _is_ready_for(GroundPlan::of(grid)) ? _prepared->mesh : nullptr;
}

GroundMesh::PackedArea FloorCache::cells_for(const AreaGrid& grid) {
    return _is_ready_for(GroundPlan::of(grid)) ? _prepared->cells : GroundMesh::PackedArea();
}

std::shared_ptr<AreaGrid> FloorCache::take_grid(int width, int height, int layers, const std::vector<int>& ground) {
    // Hands the grid over once. A second call gets null, while the mesh and the cells remain.
    return _is_ready_for({width, height, layers, ground}) ? std::exchange(_prepared->grid, nullptr) : nullptr;
}

// --- On the device ---

void FloorCache::store(const AreaGrid& grid, const std::shared_ptr<Mesh>& floor, const std::string& digest) {
    if (floor) _save(digest, *floor, GroundPlan::of(grid));
}

std::string FloorCache::_path(const std::string& digest) const {
    std::string name = digest;
    // The digest becomes part of a file name, so "a/b" turns into "a_b". The hex letters of
    // digest_of() pass unchanged.
    for (char& letter : name)
        if (!std::isalnum(static_cast<unsigned char>(letter))) letter = '_';
    return store_dir + "/" + name + tag();
}

// Writes the marks into the given floor itself, then puts the digest of the content before the
// content. The marks must be set first, since the digest covers them.
std::string FloorCache::sealed(Mesh& floor, const GroundPlan& plan) {
    floor.marks.set("stamp", stamp());
    floor.marks.set("ground", Value::array(plan.ground));
    floor.marks.set("size", Value::array({plan.width, plan.height, plan.layers}));
    const std::string content = write_mesh(floor);
    return Digest::md5(content) + content;
}

std::shared_ptr<Mesh> FloorCache::opened(std::string_view file) {
    // A file shorter than the seal leaves empty content here, whose digest of 32 letters cannot
    // equal the short rest, so it is refused.
    const std::string_view content = file.substr(std::min(SEAL, file.size()));
    if (Digest::md5(content) != file.substr(0, SEAL)) return nullptr;
    auto floor = read_mesh(content);
    return floor && text_of(floor->marks, "stamp") == stamp() ? floor : nullptr;
}

GroundPlan FloorCache::plan_of(const Mesh& floor) {
    const auto& size = floor.marks["size"].items();
    if (size.size() != 3) return {};
    GroundPlan plan{size[0].as_int<int>(), size[1].as_int<int>(), size[2].as_int<int>(), {}};
    for (const Value& kw : floor.marks["ground"].items()) plan.ground.push_back(kw.as_int<int>(-1));
    return plan;
}

void FloorCache::_save(const std::string& digest, Mesh& floor, const GroundPlan& plan) const {
    if (digest.empty() || Platform::current().has_feature("web")) return;
    if (!PlayerFiles::write(_path(digest), sealed(floor, plan))) return;
    int kept = 0;
    // The list runs from newest to oldest. Files with another tag go and are not counted; of the
    // current ones the first KEEP stay.
    for (const Stored& stored : _stored())
        if (!stored.current || ++kept > KEEP) PlayerFiles::remove(stored.path);
}

// A broken one goes at once: the realm would go on believing that it is here.
std::shared_ptr<Mesh> FloorCache::_load(const std::string& digest) const {
    const std::string path = _path(digest);
    const auto file = PlayerFiles::read(path);
    if (!file) return nullptr;
    auto floor = opened(file.content);
    if (floor && floor->surfaces().size() == 1 && name_of(*floor) == digest) return floor;
    PlayerFiles::remove(path);
    return nullptr;
}

std::vector<FloorCache::Stored> FloorCache::_stored() const {
    std::vector<Stored> all;
    const std::string own = tag();
    for (const PlayerFiles::Entry& entry : PlayerFiles::list(store_dir)) {
        if (entry.is_folder || !entry.name.ends_with(ENDING)) continue;
        const bool current = entry.name.ends_with(own);
        // What precedes the tag is the digest as _path() wrote it. Files with another tag get
        // none.
        all.push_back({current ? entry.name.substr(0, entry.name.size() - own.size()) : "",
                       store_dir + "/" + entry.name, entry.changed_ms, current});
    }
    std::sort(all.begin(), all.end(), [](const Stored& a, const Stored& b) { return a.at > b.at; });
    return all;
}

std::vector<std::string> FloorCache::held_digests() const {
    std::vector<std::string> digests;
    for (const Stored& stored : _stored())
        if (stored.current) digests.push_back(stored.digest);
    return digests;
}
