#include "client/things/brewing.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/area/entities.h"
#include "client/area/footing.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/client_main.h"
#include "client/control/chase_camera.h"
#include "client/control/controls.h"
#include "client/homes/house_shape.h"
#include "client/units.h"
#include "rules/things/kinds.h"

namespace {

constexpr double EASE_SEC = 0.7;
constexpr float ZOOM = 0.36f;
constexpr float PAIR_LIFT = 0.65f;
constexpr float FOV = glm::radians(40.0f);
constexpr glm::vec2 OFF_CENTRE{-0.5f, 0.2f};
constexpr float UPRIGHT_FARTHER = 1.45f;  // else a narrow screen cuts the pot off
constexpr float RIM_UP = 0.72f, RIM_HALF = 0.45f;

// Whether it is seen from there, with a little on both sides.
bool is_in_sight(const glm::vec3& what, const glm::vec3& from, const Brewing::Skyline& skyline) {
    constexpr float SIDE = 0.4f, UP = 0.5f, NEAR = 0.75f, STEP = 0.25f;
    const glm::vec3 way = glm::normalize(from - what);
    const float whole = glm::distance(from, what);
    for (float away = NEAR; away < whole; away += STEP)
        for (const float side : {-SIDE, SIDE}) {
            const glm::vec3 point = what + way * away + glm::vec3(side, UP, 0);
            if (skyline(Units::cell_of(point)) > point.y) return false;
        }
    return true;
}

}  // namespace

Brewing::Brewing(ClientMain& client) : _client(client) {
    HeardMessages& messages = client.game.messages;
    messages.on("cauldron_opened", [this](const Value& payload) { _hear_opened(payload); });
    messages.on("cauldron_dropped", [this](const Value& payload) { _hear_dropped(payload); });
    messages.on("brew_result", [this](const Value& payload) { _hear_result(payload); });
    messages.on("brew_offer", [this](const Value& payload) { brew_offered(payload); });
    messages.on("cauldron_drop_result", [this](const Value& payload) {
        if (!flag_of(payload, "ok"))
            cauldron_drop_refused(int_of<int>(payload, "kw"), text_of(payload, "reason"), text_of(payload, "message"));
    });
    messages.on("cauldron_closed", [this](const Value& payload) {
        const bool was_out = is_out();
        _forget();
        _client.log("CLIENT_EVENT type=cauldron_closed reason=%s lost=%d open=%s", text_of(payload, "reason"),
                    int_of(payload, "lost"), was_out);
        cauldron_closed(text_of(payload, "reason"), int_of<int>(payload, "lost"));
    });
    messages.on("cauldron_keep_result", [this](const Value& payload) {
        if (!flag_of(payload, "ok")) cauldron_keep_refused(text_of(payload, "reason"), text_of(payload, "message"));
    });
    client.game.lost.connect([this](GameLink::Loss) { _leave(); });  // and the area puts it away
}

// --- What the player does ---

// Whoever went on walking would lose it at once.
bool Brewing::open_cauldron() {
    if (_client.footing->swims) return false;
    _client.controls->approach.give_up();
    return _client.game.send("cauldron_open");
}

bool Brewing::cauldron_drop(int kw) {
    return is_out() && !cauldron_done() && _client.game.send("cauldron_drop", Value::object({{"kw", kw}}));
}

bool Brewing::close_cauldron() {
    if (!is_out()) return false;
    _forget();
    return _client.game.send("cauldron_close");
}

bool Brewing::keep_brewed_spell(const std::string& spell) {
    return _client.game.send("cauldron_keep", Value::object({{"spellId", spell}}));
}

bool Brewing::decline_brewed_spell(const std::string& spell) {
    return _client.game.send("cauldron_decline", Value::object({{"spellId", spell}}));
}

// --- What the area says ---

// The same one told again keeps what is in it.
void Brewing::_hear_opened(const Value& told) {
    if (!flag_of(told, "ok")) return cauldron_open_refused(text_of(told, "reason"), text_of(told, "message"));
    const EntityId& id = text_of(told, "entityId");
    if (std::exchange(_id, id) != id) _tosses.clear();
    _cell = {int_of<int>(told, "x"), int_of<int>(told, "y"), int_of<int>(told, "layer")};
    _find_tilt();
    _client.controls->viewpoint.take(Viewpoint::CAULDRON, _life, [this] { return _view(); }, EASE_SEC);
    const int count = int_of<int>(told, "n");
    _client.log("CLIENT_EVENT type=cauldron_opened id=%s n=%d", id, count);
    cauldron_opened(id, count);
}

void Brewing::_hear_dropped(const Value& told) {
    const bool is_mine = is_out() && text_of(told, "cauldronId") == _id;
    if (is_mine) _tosses.push_back(int_of<int>(told, "kw"));
    cauldron_dropped(told, is_mine);
}

void Brewing::_hear_result(const Value& told) {
    const EntityId& by = text_of(told, "by");
    const bool is_mine = (!by.empty() && by == _client.me.id) || (is_out() && text_of(told, "cauldronId") == _id);
    _client.log("CLIENT_EVENT type=brew_result kind=%s mine=%s", text_of(told, "kind"), is_mine);
    if (is_mine) _forget();
    brew_resulted(told, is_mine);
}

// The camera swings back from where it stood.
void Brewing::_forget() {
    _id.clear();
    _tosses.clear();
    _client.controls->viewpoint.give_back(Viewpoint::CAULDRON, EASE_SEC);
}

void Brewing::_leave() {
    const auto lost = static_cast<int>(_tosses.size());
    const bool was_out = is_out();
    _forget();
    _client.controls->viewpoint.give_back(Viewpoint::CAULDRON);
    if (was_out) cauldron_closed("left", lost);
}

// --- How it is looked at ---

CameraPose Brewing::cauldron_frame(const glm::vec3& me, const glm::vec3& pot, float aspect, float tilt) {
    const float farther = std::tan(glm::radians(WorldLook::FOV_DEG) / 2) / std::tan(FOV / 2);
    CameraPose pose;
    pose.focus = (me + pot) / 2.0f + glm::vec3(0, PAIR_LIFT, 0);
    pose.place = pose.focus + ChaseCamera::offset(ZOOM, 0, tilt) * farther * (aspect < 1 ? UPRIGHT_FARTHER : 1);
    pose.fov = FOV;
    pose.off_centre = OFF_CENTRE;
    return pose;
}

float Brewing::clear_tilt(const glm::vec3& me, const glm::vec3& pot, const Skyline& skyline) {
    constexpr float STEP = glm::radians(12.0f), MOST = 3 * STEP, BODY = 1.5f;
    float tilt = 0;
    const auto over_me = [&, my_cell = Units::cell_of(me)](const Cell& cell) {
        return cell == my_cell ? me.y + BODY : skyline(cell);
    };
    const auto is_clear = [&] {
        const glm::vec3 from = cauldron_frame(me, pot, 1, tilt).place;
        return is_in_sight(pot, from, over_me) && is_in_sight(me, from, skyline);
    };
    while (tilt < MOST && !is_clear()) tilt += STEP;
    return tilt;
}

// Whatever walks will be gone soon.
void Brewing::_find_tilt() {
    constexpr int CROWN_FROM = 4;  // a tree of that height is wider than its cell
    const AreaGrid& grid = *_client.area.grid;
    const Footing& footing = *_client.footing;
    _tilt = 0;
    if (!grid.in_bounds(_cell) || !grid.in_bounds(_client.me.cell)) return;  // else there would be no end of looking
    OrderedMap<Cell, float> tops;
    const auto raise = [&](const Cell& cell, float height) {
        const float top = footing.standing_y(cell) + height;
        if (const float* const known = tops.find(cell); !known || *known < top) tops.set(cell, top);
    };
    for (const auto& [id, thing] : _client.entities->all) {
        const auto height = static_cast<float>(thing.kind->height.value_or(0));
        if (thing.kind->family == Family::CREATURE || thing.cell.same_spot(_cell) || height == 0) continue;
        const int aside = height < CROWN_FROM ? 0 : 1;
        for (const Cell& cell : thing.cells())
            for (int dx = -aside; dx <= aside; ++dx) raise(cell + Step{dx, 0}, height);
    }
    for (const auto& [at, house] : _client.houses->all)
        if (house.is_owned())
            for (const Cell& cell : HouseRules::site_cells(at)) raise(cell, HouseShape::HEIGHT);

    _tilt = clear_tilt(footing.place_of(_client.me.cell), footing.place_of(_cell), [&](const Cell& cell) {
        const float* const top = tops.find(cell);
        return top ? *top : grid.in_bounds(cell) ? footing.standing_y(cell) : -1e9f;
    });
}

const EntityNode* Brewing::pot() const { return is_out() ? _client.entities->node_of(_id) : nullptr; }

void Brewing::_find_pot() {
    const EntityNode* const node = pot();
    _pot = node ? node->position() : _client.footing->place_of(_cell);
}

std::optional<CameraPose> Brewing::_view() {
    const PersonNode* const body = _client.body->node();
    if (!body) return std::nullopt;
    if (is_out()) _find_pot();
    const glm::vec2 screen = _client.scene->camera().view()->screen_size();
    return cauldron_frame(body->position(), _pot, screen.x / std::max(screen.y, 1.0f), _tilt);
}

Rect Brewing::cauldron_rim_on_screen() const {
    const Camera& camera = _client.scene->camera();
    if (!is_out() || !_client.body->node() || !camera.in_scene()) return {};
    const glm::vec3 middle = _pot + glm::vec3(0, RIM_UP, 0);
    glm::vec2 from = camera.to_screen(middle), to = from;
    for (const glm::vec3& way : {glm::vec3(RIM_HALF, 0, 0), glm::vec3(0, 0, RIM_HALF)})
        for (const float side : {-1.0f, 1.0f}) {
            const glm::vec2 at = camera.to_screen(middle + way * side);
            from = glm::min(from, at);
            to = glm::max(to, at);
        }
    return {from, to - from};
}
