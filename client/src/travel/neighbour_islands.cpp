#include "client/travel/neighbour_islands.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/ground/ground_heights.h"
#include "core/text.h"
#include "scene/work.h"

namespace {

constexpr float COMES_IN_SEC = 1.5f;
constexpr float HASTE = 2.5f;  // the share of its way to another place that an island makes in each second
constexpr float IS_THERE = 0.01f;
constexpr double MS_A_FRAME = 2;  // where there are no threads

}  // namespace

NeighbourIslands::NeighbourIslands(IslandStore& store) : Node3D("NeighbourIslands"), _store(store) {}

NeighbourIslands::Island* NeighbourIslands::_find(std::string_view name) {
    const auto found = std::find_if(_islands.begin(), _islands.end(), [&](const auto& island) {
        return FlightPath::is_same_place(island->of.name, name);
    });
    return found == _islands.end() ? nullptr : found->get();
}

// --- Which there are ---

void NeighbourIslands::lay_out(const IslandLayout::Plot& here, const std::vector<Neighbour>& all) {
    auto before = std::exchange(_islands, {});
    std::vector<IslandLayout::Plot> plots;
    for (const Neighbour& neighbour : all) {
        if (_islands.size() == MOST) break;
        if (_find(neighbour.name)) continue;
        const auto known = std::find_if(before.begin(), before.end(), [&](const auto& island) {
            return island && island->of.name == neighbour.name;
        });
        _islands.push_back(known == before.end() ? std::make_unique<Island>() : std::move(*known));
        _islands.back()->of = neighbour;
        _islands.back()->grid = nullptr;
        plots.push_back({{neighbour.ground->width, neighbour.ground->height}, neighbour.map});
    }
    const std::vector<glm::vec3> origins = IslandLayout::origins(here, plots);
    for (std::size_t i = 0; i < _islands.size(); ++i) _islands[i]->origin = origins[i];
    for (const auto& island : before)
        if (island && island->node) island->node->free_now();
    set_stepping(true);
}

void NeighbourIslands::hold_at(std::string_view name, const glm::vec3& place) {
    Island* const island = _find(name);
    if (!island) return;
    island->held_at = place;
    island->seen = 1;
    if (const auto built = island->node ? nullptr : _store.built(island->of.digest)) _stand(*island, *built);
}

void NeighbourIslands::let_go(std::string_view name) {
    Island* const island = _find(name);
    if (!island) return;
    island->held_at.reset();
    if (!island->node) island->seen = 0;
    set_stepping(true);
}

void NeighbourIslands::clear() {
    for (const auto& island : std::exchange(_islands, {}))
        if (island->node) island->node->free_now();
}

void NeighbourIslands::drop(std::string_view name) {
    const Island* const island = _find(name);
    if (!island) return;
    if (island->node) island->node->free_now();
    std::erase_if(_islands, [island](const auto& one) { return one.get() == island; });
}

void NeighbourIslands::shift(const glm::vec3& by) {
    for (const auto& island : _islands) {
        island->origin += by;
        if (island->node) island->node->set_position(island->node->position() + by);
    }
}

void NeighbourIslands::set_paused(bool on) {
    _paused = on;
    set_stepping(true);
}

bool NeighbourIslands::stands(std::string_view name) const {
    const Island* const island = _find(name);
    return island && island->node;
}

std::size_t NeighbourIslands::standing() const {
    return static_cast<std::size_t>(
        std::count_if(_islands.begin(), _islands.end(), [](const auto& island) { return bool(island->node); }));
}

std::shared_ptr<const BuiltIsland> NeighbourIslands::built_for(std::string_view name, const AreaGrid& grid) const {
    const Island* const island = _find(name);
    return island && *island->of.ground == GroundPlan::of(grid) ? _store.built(island->of.digest) : nullptr;
}

// --- How they come ---

void NeighbourIslands::on_step(double seconds) {
    const auto passed = static_cast<float>(seconds);
    bool is_settled = true;
    for (const auto& island : _islands) {
        is_settled &= island->shown == island->of.digest;
        if (!island->node) continue;
        const glm::vec3 &at = island->node->position(), to = island->held_at.value_or(island->origin);
        const glm::vec3 left = to - at;
        if (left == glm::vec3(0) && island->seen == 1) continue;
        is_settled = false;
        const bool is_there = glm::length(left) < IS_THERE;
        island->node->set_position(is_there ? to : at + left * (1 - std::exp(-HASTE * passed)));
        if (shown()) _show(*island, island->seen + passed / COMES_IN_SEC);
    }
    if (!_paused && !_builds) _build_next();
    if (is_settled) set_stepping(false);
}

void NeighbourIslands::_build_next() {
    const auto next = std::find_if(_islands.begin(), _islands.end(),
                                   [](const auto& island) { return island->shown != island->of.digest; });
    if (next == _islands.end()) return;
    const Neighbour& of = (*next)->of;
    if (const auto built = _store.built(of.digest)) return _stand(**next, *built);
    _builds = true;
    work_in_steps<IslandBuild>(
        *this, IslandBuild(of.ground, _store.file_of(of.digest)), [](IslandBuild& build) { return build.step(); },
        [this, digest = of.digest](IslandBuild& build) {
            _builds = false;
            const auto built = build.take();
            _store.keep(digest, built);
            for (const auto& island : _islands)
                if (island->of.digest == digest && island->shown != digest) _stand(*island, *built);
        },
        MS_A_FRAME);
}

// In place of the ground that it had before.
void NeighbourIslands::_stand(Island& island, const BuiltIsland& built) {
    std::string name = Text::lower(island.of.name);
    std::replace(name.begin(), name.end(), ' ', '-');
    Node3D& node = make<Node3D>("island-" + name);
    node.set_position(island.node ? island.node->position() : island.held_at.value_or(island.origin));
    if (island.node) island.node->free_now();
    const GroundPlan& ground = *island.of.ground;
    MeshNode &floor = node.make<MeshNode>("floor"), &rim = node.make<MeshNode>("rim");
    GroundLook::FloorPaint(ground.width, ground.height, built.pictures).put_on(floor, built.floor);
    rim.set_mesh(built.rim);
    // While it comes in, the floor must be drawn first, or the cliffs behind it would shine through.
    Box whole = floor.own_bounds();
    whole.add(rim.own_bounds());
    for (MeshNode* const part : {&floor, &rim}) part->set_bounds(whole);
    island.node = node;
    island.shown = island.of.digest;
    _show(island, island.seen);
}

void NeighbourIslands::_show(Island& island, float seen) const {
    island.seen = std::min(seen, 1.0f);
    for (const auto& part : island.node->children())
        if (auto* const visual = dynamic_cast<Visual*>(part.get())) visual->tint.a = island.seen;
}

// --- Where flights go ---

FlightAim NeighbourIslands::aim_from(const glm::vec3& feet, const WayOut& way) const {
    FlightAim aim = FlightPath::aim_at_sky(feet);
    const Island* const island = _find(way.name);
    if (!island) return aim;
    const GroundPlan& ground = *island->of.ground;
    const glm::ivec2 size(ground.width, ground.height);
    aim.island = island->of.name;
    aim.origin = island->origin;
    const std::optional<Cell> cell = way.is_home ? FlightPath::home_arrival_cell(size) : way.arrival;
    if (cell && CellRect{0, 0, size.x, size.y}.holds(*cell)) {
        if (!island->grid) island->grid = std::make_shared<const AreaGrid>(ground.grid());
        const float y = GroundMesh::standing_height(*island->grid, {cell->x, cell->y});
        aim.to = aim.origin + glm::vec3(cell->x, y + FlightPath::HEAD_Y, cell->y);
        aim.is_exact = true;
    } else {
        aim.to = aim.origin + glm::vec3(size.x - 1, FlightPath::OUTBOUND_RISE, size.y - 1) * 0.5f;
    }
    return aim;
}
