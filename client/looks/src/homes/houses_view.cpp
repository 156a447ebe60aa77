/*
 * Shows the houses of an area and keeps them in step with their rows. _houses holds the data, free
 * plots included, while _standing holds a node for each owned house; the two share their cells as
 * keys. build puts up everything anew and apply_rows replaces single houses, after which the site
 * marks and shadows, shared by all houses, are redrawn. An online house gets a label and window
 * lights, and the presence of its halos is what later tells it from one that is offline.
 */
#include "client/homes/houses_view.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "../bodies/blob_shadow.h"
#include "boards.h"
#include "client/effects/ground_light.h"
#include "client/ground/ground_heights.h"
#include "client/ground/ground_look.h"
#include "client/homes/house_shape.h"
#include "client/homes/worn_colours.h"
#include "client/sky/atmosphere.h"
#include "scene/rays.h"
#include "scene/shapes.h"
#include "text/world_text.h"

namespace {

constexpr Colour WARM{1, 0.74f, 0.38f};  // the light that falls out of the windows

// One paint for all halos, so _show_glow can fade them together by changing its colour once.
const std::shared_ptr<PlainMaterial>& halo_paint() {
    static const auto paint = Atmosphere::halo_material(WARM);
    return paint;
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
    // Cells have their middles at whole numbers and the house reaches from its own cell over 3 by
    // 2: the one at (4, 7) gets its middle at x 5, z 7.5.
    return {house.x + 1, GroundMesh::standing_height(*_grid, house), static_cast<float>(house.y) + 0.5f};
}

std::vector<Node3D*> HousesView::standing() const {
    std::vector<Node3D*> houses;
    for (const auto& [cell, house] : _standing) houses.push_back(house.node);
    return houses;
}

// --- What stands there ---

void HousesView::setup(HouseRules::Houses houses) {
    _houses = std::move(houses);
    build();
}

void HousesView::build() {
    // The outline hangs under a house's node, so it goes first.
    clear_outline();
    for (const auto& [cell, house] : _standing) house.node->free_now();
    _standing.clear();
    for (const auto& [cell, house] : _houses) _put_up(house);
    _mark_sites();
    _cast_shadows();
}

void HousesView::apply_rows(const std::vector<House>& changed) {
    bool sites = false;
    for (const House& house : changed) {
        const House* const known = _houses.find(house.at);
        // Has to be read before set overwrites the row that known points to. A house not known yet
        // counts as a site, so the marks are redrawn for it.
        const State before = known ? state_of(*known) : State::SITE, now = state_of(house);
        _houses.set(house.at, house);
        sites |= before == State::SITE || now == State::SITE;
        // The outline would go down with the old node. outline_at puts it back on the new one,
        // unless the house is no longer online.
        const bool is_outlined = _outlined == house.at;
        if (is_outlined) clear_outline();
        _pull_down(house.at);
        _put_up(house);
        if (is_outlined) outline_at(house.at);
    }
    if (sites) _mark_sites();
    // Redrawn even if no site changed, because a sleeping house has another scale and its shadow
    // follows that.
    _cast_shadows();
}

void HousesView::reseat(const CellRect& changed) {
    for (const auto& [cell, house] : _houses) {
        if (!changed.holds(cell)) continue;
        // A copy, because build clears _outlined. One build reseats all houses, so the search ends
        // at the first one found.
        const std::optional<Cell> outlined = _outlined;
        build();
        if (outlined) outline_at(*outlined);
        return;
    }
}

void HousesView::_put_up(const House& house) {
    const State state = state_of(house);
    if (state == State::SITE) return;
    const WornColours worn = WornColours::of(house.owner);
    const bool is_lit = state == State::ONLINE;
    Node3D& node = add(HouseShape::build(is_lit ? HouseLook::awake(worn.walls, worn.roof) : HouseLook::asleep()));
    node.set_name(is_lit ? "online" : "offline");
    node.set_position(_centre_of(house.at));
    Standing& standing = _standing.set(house.at, {.node = &node, .at = node.position()});
    // An offline house ends here without label or halos.
    if (!is_lit) return node.set_scale(HouseShape::ASLEEP_SCALE);
    node.add(HouseShape::label(text_of(house.owner, "name")));
    _light_windows(standing);
    // The new swarms have yet to take on the strength that set_glow stored.
    _show_glow();
}

void HousesView::_pull_down(const Cell& house) {
    if (const Standing* const there = _standing.find(house)) there->node->free_now();
    _standing.erase(house);
}

void HousesView::_mark_sites() {
    // With no site left, the old marks go and nothing replaces them.
    drop(_sites);
    std::vector<glm::vec3> centres;
    for (const auto& [cell, house] : _houses)
        if (state_of(house) == State::SITE) centres.push_back(_centre_of(cell));
    if (!centres.empty()) _sites = add(HouseShape::site_marks(centres));
}

// Lights cast no shadows: without these, houses would hover over the grass.
void HousesView::_cast_shadows() {
    constexpr glm::vec3 REACH(2.5f, 1, 2);
    drop(_shadows);
    if (_standing.empty()) return;
    const auto disc = blob_shadow(1);
    MeshSwarm& all = make<MeshSwarm>(disc->mesh(), _standing.size(), disc->material());
    all.set_name("shadows");
    std::size_t i = 0;
    for (const auto& [cell, house] : _standing)
        all.place(i++, placement(house.at + disc->position(), glm::vec3(0), REACH * house.node->scale().x));
    _shadows = all;
}

// --- Light ---

void HousesView::_light_windows(Standing& house) {
    static const auto glow = Shapes::quad({1.15f, 1.15f}), pane = Shapes::quad({1, 1});
    constexpr float OUT = 0.25f, BEFORE = 0.03f, FAINT = 0.55f, AHEAD = 0.5f, REACH = 1.3f;
    const auto& windows = HouseShape::windows();
    // Halos and ground lights are made for just the windows that face the camera, and the swarms'
    // sizes must equal what the loop below places. Glow marks cover all the windows.
    const auto seen = static_cast<std::size_t>(
        std::count_if(windows.begin(), windows.end(), std::mem_fn(&HouseWindow::faces_camera)));
    house.halos = &house.node->make<MeshSwarm>(glow, seen, halo_paint());
    house.glow_marks = &house.node->make<MeshSwarm>(pane, windows.size(), GroundLook::glow_mask_material());
    MeshSwarm& lights = house.node->add(GroundLight::swarm(seen));
    house.halos->set_name("WindowHalos");
    house.glow_marks->set_name("WindowGlowMarks");
    std::size_t halo = 0, mark = 0;
    for (const HouseWindow& window : windows) {
        // The columns stretch a pane of 1 by 1 along the window's right and up, then move it to
        // just before the wall. A window of 0.46 by 0.5 gives a pane of that size.
        house.glow_marks->place(mark++,
                                glm::mat4(glm::vec4(window.right * window.width, 0), {0, window.height, 0, 0},
                                          glm::vec4(window.out, 0), glm::vec4(window.centre + window.out * BEFORE, 1)));
        if (!window.faces_camera()) continue;
        house.halos->place(halo, window.centre + window.out * OUT);
        lights.place(halo, glm::vec3(window.centre.x, 0, window.centre.z) + window.out * AHEAD, REACH);
        lights.set_colour(halo, WARM);
        // Counts on last, since the lines above need the same index.
        house.halos->set_colour(halo++, Colour().with_alpha(FAINT));
    }
}

void HousesView::set_glow(double halos, bool grading) {
    _halo_strength = halos;
    _grading = grading;
    _show_glow();
}

void HousesView::_show_glow() const {
    // Held between 0 and 1: a strength of 1.4 shows as 1. At 0.01 or less the halos are hidden
    // altogether.
    halo_paint()->colour = Colour().with_alpha(static_cast<float>(std::clamp(_halo_strength, 0.0, 1.0)));
    for (const auto& [cell, house] : _standing) {
        if (!house.halos) continue;
        house.halos->set_visible(_halo_strength > 0.01);
        house.glow_marks->set_visible(_grading);
    }
}

// --- The one that is tapped ---

const House* HousesView::online_house_hit(const Ray& ray) const {
    constexpr glm::vec3 HALF(1.5f, 0, 1);
    const House* hit = nullptr;
    float nearest = std::numeric_limits<float>::infinity();
    for (const auto& [cell, house] : _standing) {
        // The whole plot of 3 by 2, up from the ground the house stands on.
        const Box box{house.at - HALF, house.at + HALF + glm::vec3(0, HouseShape::HEIGHT, 0)};
        const auto away = meets(ray, box);
        if (!house.halos || !away || *away >= nearest) continue;
        nearest = *away;
        // Points into _houses, so it holds only until the rows change. Null means that no online
        // house was hit.
        hit = _houses.find(cell);
    }
    return hit;
}

void HousesView::outline_at(const Cell& house) {
    if (_outlined == house) return;
    // Comes before the checks, so asking for a site or a sleeping house still takes the old
    // outline away.
    clear_outline();
    const Standing* const there = _standing.find(house);
    if (!there || !there->halos) return;
    _outlined = house;
    _outline = there->node->add(HouseShape::outline());
}

void HousesView::clear_outline() {
    drop(_outline);
    _outlined.reset();
}
