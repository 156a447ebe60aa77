#include "client/control/seen_through.h"

#include <algorithm>
#include <array>

#include "client/area/entities.h"
#include "client/area/houses.h"
#include "client/area/local_body.h"
#include "client/area/portals.h"
#include "client/area/world_scene.h"
#include "client/bodies/health_bar.h"
#include "client/bodies/thing_node.h"
#include "client/client_main.h"
#include "client/effects/ground_light.h"
#include "client/things/brewing.h"
#include "rules/things/kinds.h"
#include "scene/rays.h"
#include "scene/sign.h"
#include "ui/rect.h"

namespace {

constexpr double SECONDS = 0.15;
constexpr double HELD_SEC = 0.3;             // else whatever has gaps would flicker
constexpr float THIN = 0.25f, GLASS = 0.5f;  // the latter for what must be seen itself
constexpr float SMALL = 0.25f;               // what hides nobody
constexpr float CUT = 0.4f;                  // nothing is drawn that is so near to the camera

// How far away from the line, seen from above, something stands.
float beside(const glm::vec3& at, const glm::vec3& from, const glm::vec3& to) {
    const glm::vec2 way(to.x - from.x, to.z - from.z), there(at.x - from.x, at.z - from.z);
    const float along = std::clamp(glm::dot(there, way) / std::max(glm::dot(way, way), 1e-6f), 0.0f, 1.0f);
    return glm::distance(there, way * along);
}

bool is_solid(const Visual& visual) {
    const Material* const worn = visual.drawn_material(0);
    return visual.mesh() && (!worn || worn->blending == Blending::SOLID);
}

// The camera is in it, and would see it cut open. Whoever is in there, too, wants to see it.
bool is_around(const Node3D& thing, const glm::vec3& eye, const glm::vec3& body) {
    const auto holds = [](const Box& box, const glm::vec3& at) {
        return glm::all(glm::greaterThan(at, box.low)) && glm::all(glm::lessThan(at, box.high));
    };
    bool found = false;
    thing.walk([&](const Node& node) {
        const auto* const visual = dynamic_cast<const Visual*>(&node);
        if (visual && visual->visible() && is_solid(*visual)) {
            const Box& box = visual->world_bounds();
            found |= holds(box.widened(CUT), eye) && !holds(box, body);
        }
        return node.visible() && !found;
    });
    return found;
}

}  // namespace

bool SeenThrough::hides(const Node3D& thing, const glm::vec3& from, const glm::vec3& to) {
    const auto stops = [](std::optional<float> away) { return away && *away <= 1; };
    bool hidden = false;
    thing.walk([&](const Node& node) {
        const auto* const visual = dynamic_cast<const Visual*>(&node);
        if (visual && visual->visible() && is_solid(*visual) &&
            stops(meets({from, to - from}, visual->world_bounds()))) {
            const glm::vec3 start = visual->to_own(from);
            const Ray way{start, visual->to_own(to) - start};
            const Mesh& roughly = visual->mesh()->without(SMALL);
            for (const Surface& surface : roughly.surfaces()) hidden |= stops(meets(way, surface));
        }
        return node.visible() && !hidden;
    });
    return hidden;
}

void SeenThrough::set_density(Node& thing, float density) {
    const auto set = [density](Node& node) {
        auto* const visual = dynamic_cast<Visual*>(&node);
        if (visual && !GroundLight::is_one(*visual)) visual->density = density;
    };
    const bool is_name = dynamic_cast<const Sign*>(&thing);
    set(thing);
    thing.walk([&](Node& node) {
        if (dynamic_cast<const HealthBar*>(&node)) {
            set_density(node, std::min(density / GLASS, 1.0f));  // it is read through glass as well
            return false;
        }
        const auto* const sign = dynamic_cast<const Sign*>(&node);
        if (is_name || !sign || !sign->look().over_all) set(node);  // names stay, but not what is written on a board
        return true;
    });
}

void SeenThrough::frame(double seconds) {
    _look();
    for (Thin& thin : _thin) {
        if (!thin.node) continue;
        thin.held -= seconds;
        const float step = static_cast<float>(seconds / SECONDS) * (1 - thin.least);
        thin.density += std::clamp((thin.held > 0 ? thin.least : 1) - thin.density, -step, step);
        set_density(*thin.node, thin.density);
    }
    std::erase_if(_thin, [](const Thin& thin) { return !thin.node || (thin.density >= 1 && thin.held <= 0); });
}

void SeenThrough::_thin_out(Node3D& node, float least) {
    auto thin = std::find_if(_thin.begin(), _thin.end(), [&](const Thin& one) { return one.node.get() == &node; });
    if (thin == _thin.end()) thin = _thin.insert(thin, Thin{.node = node, .least = least});
    thin->held = HELD_SEC;
    thin->least = least;
}

void SeenThrough::_look() {
    const PersonNode* const body = _client.body->node();
    if (!body || !body->visible()) return;
    _clear_way_to_foes();  // first: what hides the player as well gets thinner
    _clear_way_to(*body, false);
    if (const EntityNode* const pot = _client.brewing->pot()) _clear_way_to(*pot, true);
    _look_at_names(*body);
}

bool SeenThrough::_is_in_the_way(const Node3D& thing, const EntityNode& seen) const {
    constexpr float NEAR = 3;  // as far as anything reaches from its middle
    const glm::vec3 eye = _client.scene->camera().position(), feet = seen.position();
    const float top = seen.body_top();
    if (beside(thing.world_position(), feet, eye) > NEAR) return false;
    if (is_around(thing, eye, feet + glm::vec3(0, top / 2, 0))) return true;
    constexpr std::array SHARES = {0.3f, 0.55f, 0.8f};  // of its height
    return std::count_if(SHARES.begin(), SHARES.end(),
                         [&](float share) { return hides(thing, feet + glm::vec3(0, share * top, 0), eye); }) > 1;
}

void SeenThrough::_clear_way_to(const EntityNode& seen, bool also_bodies) {
    const glm::vec3 eye = _client.scene->camera().position(), feet = seen.position();
    const auto look_at = [&](Node3D& thing) {
        if (_is_in_the_way(thing, seen)) _thin_out(thing, THIN);
    };
    // Its name is for whoever comes toward it.
    const auto look_at_door = [&](Node3D& door) {
        look_at(door);
        auto* const sign = dynamic_cast<Sign*>(door.find("portal_sign"));
        if (sign && glm::distance(sign->world_position(), eye) < glm::distance(feet, eye)) _thin_out(*sign, 0);
    };
    for (const auto& [id, entity] : _client.entities->all) {
        EntityNode* const node = entity.node.get();
        if (!node || node == &seen || !(also_bodies || dynamic_cast<const ThingNode*>(node))) continue;
        entity.kind->door.empty() ? look_at(*node) : look_at_door(*node);
    }
    if (const HousesView* const houses = _client.houses->view())
        for (Node3D* const house : houses->standing()) look_at(*house);
    if (const Portals* const portals = _client.scene->portals())
        for (Node3D* const door : portals->doors()) look_at_door(*door);
}

// Whoever attacks what the player guards stands around it, and it is large.
void SeenThrough::_clear_way_to_foes() {
    const auto& all = _client.entities->all;
    const auto away = [eye = _client.scene->camera().position()](const Entity& one) {
        return glm::distance(one.node->position(), eye);
    };
    for (const auto& [foe_id, foe] : all) {
        if (!foe.node || foe.kind->targets.empty()) continue;
        for (const auto& [id, guarded] : all) {
            if (!guarded.node || guarded.look.kind != foe.kind->targets || away(guarded) > away(foe)) continue;
            if (_is_in_the_way(*guarded.node, *foe.node)) return _thin_out(*guarded.node, GLASS);
        }
    }
}

// None hides the player, and where two run into each other, the nearer one is read.
void SeenThrough::_look_at_names(const PersonNode& body) {
    constexpr float SHOULDERS = 0.6f;
    struct Name {
        Sign* sign;
        float away;
        Rect place;
    };
    const Camera& camera = _client.scene->camera();
    const glm::mat3 turn = glm::transpose(glm::mat3(camera.view_matrix()));
    const auto place_of = [&](const glm::vec3& middle, const glm::vec2& size) {
        const glm::vec3 reach = turn * glm::vec3(size.x / 2, -size.y / 2, 0);
        const glm::vec2 from = camera.to_screen(middle - reach);
        return Rect{from, camera.to_screen(middle + reach) - from};
    };
    const float height = body.body_top(), away = glm::distance(body.position(), camera.position());
    const Rect player = place_of(body.position() + glm::vec3(0, height / 2, 0), {SHOULDERS, height});

    std::vector<Name> names;
    const auto look_at = [&](Node* found) {
        auto* const sign = dynamic_cast<Sign*>(found);
        if (!sign || !sign->shown() || camera.behind(sign->world_position())) return;
        const glm::vec3 at = sign->world_position();
        const float scale = sign->look().constant_size ? -(camera.view_matrix() * glm::vec4(at, 1)).z : 1;
        const Name name{sign, glm::distance(at, camera.position()), place_of(at, sign->size() * scale)};
        if (!sign->is_under(body) && name.away < away && name.place.meets(player))
            _thin_out(*sign, 0);
        else
            names.push_back(name);
    };
    look_at(body.find("Name"));
    for (const auto& [id, entity] : _client.entities->all)
        if (const auto* const person = dynamic_cast<const PersonNode*>(entity.node.get()))
            look_at(person->find("Name"));
    if (const HousesView* const houses = _client.houses->view())
        for (const Node3D* const house : houses->standing()) look_at(house->find("label"));
    std::sort(names.begin(), names.end(), [](const Name& a, const Name& b) { return a.away < b.away; });
    for (auto name = names.begin(); name != names.end(); ++name)
        if (std::any_of(names.begin(), name, [&](const Name& nearer) { return nearer.place.meets(name->place); }))
            _thin_out(*name->sign, THIN);
}
