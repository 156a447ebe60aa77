#include "client/homes/houses_view.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "../bodies/blob_shadow.h"
#include "boards.h"
#include "client/ground/ground_heights.h"
#include "client/ground/ground_look.h"
#include "client/homes/house_shape.h"
#include "client/homes/worn_colours.h"
#include "client/sky/atmosphere.h"
#include "scene/shapes.h"
#include "text/world_text.h"

namespace {

// Red, green and blue of the light that falls out of the windows.
const std::shared_ptr<PlainMaterial>& halo_paint() {
    static const auto paint = Atmosphere::halo_material({1, 0.74f, 0.38f});
    return paint;
}

// How far away the ray enters the box; nothing when it misses.
std::optional<float> entry(const Ray& ray, const Box& box) {
    constexpr float ALONG = 1e-6f;
    float near = 0, far = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(ray.along[axis]) < ALONG) {
            if (ray.from[axis] < box.low[axis] || ray.from[axis] > box.high[axis]) return std::nullopt;
            continue;
        }
        const float a = (box.low[axis] - ray.from[axis]) / ray.along[axis],
                    b = (box.high[axis] - ray.from[axis]) / ray.along[axis];
        near = std::max(near, std::min(a, b));
        far = std::min(far, std::max(a, b));
        if (near > far) return std::nullopt;
    }
    return near;
}

void drop(const Handle<Node>& node) {
    if (node) node->free_now();
}

}  // namespace

HousesView::HousesView(std::shared_ptr<const AreaGrid> grid, HouseRules::Houses houses)
    : Node3D("Houses"), _grid(std::move(grid)), _houses(std::move(houses)) {}

HousesView::State HousesView::state_of(const House& house) {
    if (!house.is_owned()) return State::SITE;
    return flag_of(house.owner, "online") ? State::ONLINE : State::OFFLINE;
}

glm::vec3 HousesView::_centre_of(const Cell& house) const {
    return {house.x + 1, GroundMesh::standing_height(*_grid, house), static_cast<float>(house.y) + 0.5f};
}

std::vector<glm::vec3> HousesView::_centres(State state) const {
    std::vector<glm::vec3> centres;
    for (const auto& [cell, house] : _houses)
        if (state_of(house) == state) centres.push_back(_centre_of(cell));
    return centres;
}

// --- What stands there ---

void HousesView::setup(HouseRules::Houses houses) {
    _houses = std::move(houses);
    build();
}

void HousesView::build() {
    clear_outline();
    for (const auto& [cell, online] : _online) online.node->free_now();
    _online.clear();
    for (const auto& [cell, house] : _houses)
        if (state_of(house) == State::ONLINE) _add_online(house);
    _mark_sites();
    _show_offline();
    _light_windows();
    _cast_shadows();
}

void HousesView::apply_rows(const std::vector<House>& changed) {
    bool sites = false, offline = false;
    for (const House& house : changed) {
        const House* const known = _houses.find(house.at);
        const State before = known ? state_of(*known) : State::SITE, now = state_of(house);
        _houses.set(house.at, house);
        sites |= before == State::SITE || now == State::SITE;
        offline |= before == State::OFFLINE || now == State::OFFLINE;
        const bool is_outlined = _outlined == house.at;
        if (is_outlined) clear_outline();
        if (const Online* const online = _online.find(house.at)) {
            online->node->free_now();
            _online.erase(house.at);
        }
        if (now == State::ONLINE) _add_online(house);
        if (is_outlined) outline_at(house.at);
    }
    if (sites) _mark_sites();
    if (offline) _show_offline();
    _light_windows();
    _cast_shadows();
}

void HousesView::reseat(const CellRect& changed) {
    for (const auto& [cell, house] : _houses) {
        if (!changed.holds(cell)) continue;
        const std::optional<Cell> outlined = _outlined;
        build();
        if (outlined) outline_at(*outlined);
        return;
    }
}

void HousesView::_add_online(const House& house) {
    const WornColours worn = WornColours::of(house.owner);
    Node3D& node = add(HouseShape::build(HouseLook::awake(worn.walls, worn.roof)));
    node.add(HouseShape::label(text_of(house.owner, "name")));
    node.set_position(_centre_of(house.at));
    _online.set(house.at, {&node, node.position()});
}

void HousesView::_mark_sites() {
    drop(_sites);
    const std::vector<glm::vec3> centres = _centres(State::SITE);
    if (!centres.empty()) _sites = add(HouseShape::site_marks(centres));
}

void HousesView::_show_offline() {
    drop(_offline);
    const std::vector<glm::vec3> centres = _centres(State::OFFLINE);
    if (centres.empty()) return;
    MeshSwarm& all = make<MeshSwarm>(HouseShape::mesh_of(HouseLook::asleep()), centres.size(), Boards::tiled_paint());
    all.set_name("offline");
    for (std::size_t i = 0; i < centres.size(); ++i) all.place(i, centres[i], HouseShape::ASLEEP_SCALE);
    _offline = all;
}

// Lights cast no shadows: without these, houses would hover over the grass.
void HousesView::_cast_shadows() {
    constexpr glm::vec3 REACH(2.5f, 1, 2);
    drop(_shadows);
    const std::vector<glm::vec3> asleep = _centres(State::OFFLINE);
    if (asleep.empty() && _online.empty()) return;
    const auto disc = blob_shadow(1);
    MeshSwarm& all = make<MeshSwarm>(disc->mesh(), asleep.size() + _online.size(), disc->material());
    all.set_name("shadows");
    std::size_t i = 0;
    const auto lay = [&](const glm::vec3& at, float scale) {
        all.place(i++, placement(at + disc->position(), glm::vec3(0), REACH * scale));
    };
    for (const glm::vec3& at : asleep) lay(at, HouseShape::ASLEEP_SCALE);
    for (const auto& [cell, online] : _online) lay(online.at, 1);
    _shadows = all;
}

// --- Light ---

void HousesView::_light_windows() {
    static const auto glow = Shapes::quad({1.15f, 1.15f}), pane = Shapes::quad({1, 1});
    constexpr float OUT = 0.25f, BEFORE = 0.03f, FAINT = 0.55f;
    if (_halos) _halos->free_now();
    if (_glow_marks) _glow_marks->free_now();
    if (_online.empty()) return;
    const auto& windows = HouseShape::windows();
    const auto seen = static_cast<std::size_t>(
        std::count_if(windows.begin(), windows.end(), std::mem_fn(&HouseWindow::faces_camera)));
    MeshSwarm& halos = make<MeshSwarm>(glow, _online.size() * seen, halo_paint());
    MeshSwarm& marks = make<MeshSwarm>(pane, _online.size() * windows.size(), GroundLook::glow_mask_material());
    halos.set_name("WindowHalos");
    marks.set_name("WindowGlowMarks");
    std::size_t halo = 0, mark = 0;
    for (const auto& [cell, online] : _online)
        for (const HouseWindow& window : windows) {
            const glm::vec3 centre = online.at + window.centre;
            marks.place(mark++, glm::mat4(glm::vec4(window.right * window.width, 0), {0, window.height, 0, 0},
                                          glm::vec4(window.out, 0), glm::vec4(centre + window.out * BEFORE, 1)));
            if (!window.faces_camera()) continue;
            halos.place(halo, centre + window.out * OUT);
            halos.set_colour(halo++, Colour().with_alpha(FAINT));
        }
    _halos = halos;
    _glow_marks = marks;
    _show_glow();
}

void HousesView::set_glow(double halos, bool grading) {
    _halo_strength = halos;
    _grading = grading;
    _show_glow();
}

void HousesView::_show_glow() {
    if (!_halos) return;
    _halos->set_visible(_halo_strength > 0.01);
    halo_paint()->colour = Colour().with_alpha(static_cast<float>(std::clamp(_halo_strength, 0.0, 1.0)));
    _glow_marks->set_visible(_grading);
}

// --- The one that is tapped ---

const House* HousesView::online_house_hit(const Ray& ray) const {
    constexpr glm::vec3 HALF(1.5f, 0, 1);
    const House* hit = nullptr;
    float nearest = std::numeric_limits<float>::infinity();
    for (const auto& [cell, online] : _online) {
        const Box box{online.at - HALF, online.at + HALF + glm::vec3(0, HouseShape::HEIGHT, 0)};
        const auto away = entry(ray, box);
        if (!away || *away >= nearest) continue;
        nearest = *away;
        hit = _houses.find(cell);
    }
    return hit;
}

void HousesView::outline_at(const Cell& house) {
    if (_outlined == house) return;
    clear_outline();
    const Online* const online = _online.find(house);
    if (!online) return;
    _outlined = house;
    _outline = online->node->add(HouseShape::outline());
}

void HousesView::clear_outline() {
    drop(_outline);
    _outlined.reset();
}
