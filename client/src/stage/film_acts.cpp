// What the bodies on a film's stage do.
#include <cmath>

#include "client/bodies/health_bar.h"
#include "client/bodies/person_node.h"
#include "client/rigged/rigged_person.h"
#include "client/stage/film_stage.h"
#include "client/travel/light_ball.h"
#include "client/units.h"
#include "core/numbers.h"
#include "core/text.h"
#include "rules/bodies/rest_rules.h"
#include "rules/things/kinds.h"
#include "rules/things/placement_rules.h"
#include "rules/world/ground_types.h"

namespace {

constexpr float ROUTE_LEAD = 1.3f;  // how far ahead of a walking body its target is
// Seconds for which a flight keeps placing its body after t1. At 30 frames a second the frames lie
// 0.033 apart, so one of them falls in this window and sets the body down exactly at its end, even
// when no frame hits t1 itself.
constexpr double FLIES_ON = 0.04;
// LEVEL takes the height out of a vector when multiplied with it. HANDS is where a bolt starts on
// a body that has no bolt origin of its own.
constexpr glm::vec3 LEVEL{1, 0, 1}, HANDS{0, 1.2f, 0};

// A ball of light is drawn where it is told to be; its node stays.
glm::vec3 place_of(const Node3D& body) {
    const auto* const ball = dynamic_cast<const LightBall*>(&body);
    return ball ? ball->at() : body.position();
}

// The ball is asked first, as setting its node's position would not shift the light that place_of
// reads back. Walkers are put down through their own interface, and only what is neither gets a
// plain position.
void move(Node3D& body, const glm::vec3& to) {
    if (auto* const ball = dynamic_cast<LightBall*>(&body)) return ball->fly_to(to);
    if (auto* const walker = body.offers<Walks>()) return walker->put_at(to);
    body.set_position(to);
}

}  // namespace

// Events run before routes are steered, so a go or halt called by an event counts in the same
// frame.
void FilmStage::step(double time) {
    _play(time);
    _steer();
}

// A tracked id that has no body gives no place, and then seen_at uses the move's points as they
// stand. With no camera moves at all the camera stays where it was last put.
void FilmStage::place_camera() {
    const auto look = seen_at(t_now(), [this](std::string_view id) {
        const Node3D* const node = body(id);
        return node ? std::optional(place_of(*node)) : std::nullopt;
    });
    if (!look || !cam) return;
    cam->fov = glm::radians(look->fov);
    cam->set_position(look->from);
    // Two points this close give no direction to look in, so the old turn is kept.
    if (glm::distance(look->from, look->to) > 0.01f) cam->look_at(look->to);
}

// --- Ways ---

void FilmStage::go(const std::string& id, float x, float z, bool run) {
    if (!body(id)) return;
    if (auto* const person = dynamic_cast<PersonNode*>(body(id))) person->set_running(run);
    // A second go for the same body replaces its route. Nothing walks yet: _steer hands out the
    // targets, frame by frame.
    _routes[id] = at(x, z);
}

void FilmStage::halt(const std::string& id) {
    _routes.erase(id);
    // Dropping the route is not enough, since the walker still has a target up to ROUTE_LEAD
    // ahead. Its own place as the new target stops it.
    if (auto* const walker = _offers<Walks>(id)) walker->walk_to(body(id)->position());
}

// Keeps each walker's target a short way ahead instead of giving it the far end at once. A body at
// x 2 bound for x 8 on the same z has 6 left, so its next target is x 3.3, at the ground height of
// the nearest cell.
void FilmStage::_steer() {
    for (auto route = _routes.begin(); route != _routes.end();) {
        const Node3D* const node = body(route->first);
        auto* const walker = _offers<Walks>(route->first);
        const glm::vec3 way = walker ? (route->second - node->position()) * LEVEL : glm::vec3(0);
        const float left = glm::length(way);
        if (walker && left > ROUTE_LEAD) {
            const glm::vec3 next = node->position() + way * (ROUTE_LEAD / left);
            walker->walk_to(at(next.x, next.z));
            ++route;
            continue;
        }
        // Within ROUTE_LEAD the true end is handed over and the route is done. Routes whose body
        // is gone or cannot walk are dropped here too. The erase returns the next route, so this
        // branch must not advance again.
        if (walker) walker->walk_to(route->second);
        route = _routes.erase(route);
    }
}

// People without bones keep theirs.
void FilmStage::pace(const std::string& id, float cells_per_sec) {
    auto* const node = dynamic_cast<EntityNode*>(body(id));
    if (!node || (dynamic_cast<PersonNode*>(node) && !dynamic_cast<RiggedPerson*>(node))) return;
    // The pace is told as a factor of the kind's own speed: 3 cells a second for a kind with speed
    // 2 gives 1.5. A kind without a speed is measured against MOVE_SPEED, which also avoids
    // dividing by zero.
    const auto own = static_cast<float>(Kinds::row(node->kind).speed);
    if (auto* const paced = node->offers<Paced>())
        paced->set_status_pace(cells_per_sec / (own > 0 ? own : Bodies::MOVE_SPEED));
}

void FilmStage::face(const std::string& id, const glm::vec3& toward) {
    Node3D* const node = body(id);
    if (!node) return;
    const glm::vec3 way = toward - node->position();
    // Yaw 0 looks along +z and a quarter turn along +x, hence x before z.
    const float yaw = std::atan2(way.x, way.z);
    if (auto* const walker = node->offers<Walks>()) return walker->look_toward(yaw);
    node->set_yaw(yaw);
}

// Adds a callback that looks the body up by its id in each frame, so a body that is gone is
// skipped.
void FilmStage::fly(const std::string& id, double t0, double t1, const glm::vec3& to, float rise) {
    every_frame([=, this, from = std::optional<glm::vec3>()](double time) mutable {
        Node3D* const node = body(id);
        if (!node || time < t0 || time > t1 + FLIES_ON) return;
        // The start is taken in the first frame of the flight, not when fly is called, so the body
        // may still move until t0.
        if (!from) from = place_of(*node);
        // The lower bound of 0.001 keeps a flight with equal times from dividing by zero. The
        // share is then eased: a quarter of the time covers about 0.16 of the way, while the sine
        // lifts the body most at half time and not at the ends.
        const auto share = static_cast<float>(Numbers::hold_between((time - t0) / std::max(0.001, t1 - t0), 0.0, 1.0));
        move(*node,
             glm::mix(*from, to, share * share * (3 - 2 * share)) + glm::vec3(0, rise * std::sin(share * PI), 0));
    });
}

void FilmStage::swim(const std::string& id) {
    auto* const swimmer = _offers<Swims>(id);
    if (!swimmer) return;
    // The depth comes from the ground under the body now, so it has to stand in the water before
    // this is called.
    const int kw = grid->ground_at(Units::cell_of(body(id)->position()));
    swimmer->set_swimming(true, SwimLook::surface_above_feet(GroundTypes::wade_of(kw), GroundTypes::sink_of(kw)),
                          SwimLook::AT_ONCE);
}

void FilmStage::rest(const std::string& id, const std::string& on_id, const std::string& pose) {
    auto* const person = dynamic_cast<PersonNode*>(body(id));
    const auto on = _furniture.find(on_id);
    // Only what furnish has set up can be rested on, as the kind, facing and size are read from
    // its record. The seat offset is multiplied by that size because the piece itself was scaled.
    if (!person || on == _furniture.end() || !body(on_id)) return;
    const auto& [kind, cell, facing, size] = on->second;
    const auto [x, height, z] = RestRules::seat_offset(kind, facing);
    person->set_pose(pose, body(on_id)->position() + glm::vec3(x, height, z) * size,
                     static_cast<float>(PlacementRules::yaw_of(kind, facing)), true);
}

void FilmStage::react(const std::string& id, const std::string& clip, const glm::vec3& toward) {
    if (auto* const person = dynamic_cast<RiggedPerson*>(body(id))) person->react(clip, toward);
}

void FilmStage::health(const std::string& id, int hp, int hp_max) {
    auto* const node = dynamic_cast<EntityNode*>(body(id));
    if (!node) return;
    // Shown again here because being hides the bar of a body whose health was not told.
    if (auto* const bar = node->child<HealthBar>("HealthBar")) bar->set_visible(true);
    node->set_health(hp, hp_max);
}

// --- Spells ---

std::vector<Cell> FilmStage::path(const Cell& from, const Step& step, int count) {
    std::vector<Cell> cells;
    for (int i = 0; i < count; ++i) cells.push_back(from + step * i);
    return cells;
}

// Leaves out the first cell and ends on the last. From 0,0 to 4,2 it takes four steps: 1,1 then
// 2,1 then 3,2 then 4,2, with halves rounded away from zero. Equal cells give an empty path, and
// the division by count is never reached.
std::vector<Cell> FilmStage::path_between(const Cell& from, const Cell& to) {
    std::vector<Cell> cells;
    const int count = chebyshev(from, to);
    const auto part = [count](int way, int i) { return static_cast<int>(std::lround(double(way) * i / count)); };
    for (int i = 1; i <= count; ++i) cells.push_back(from + Step{part(to.x - from.x, i), part(to.y - from.y, i)});
    return cells;
}

void FilmStage::cast(const std::string& caster, const std::string& spell_id, const Cell& to, const Film::Hit& hit,
                     double speed) {
    const Node3D* const from = body(caster);
    if (!from) return;
    const Cell cell = Units::cell_of(from->position());
    const glm::vec3 target = at(static_cast<float>(to.x), static_cast<float>(to.y));
    // The start and the landing of one cast carry the same id, and the counter keeps casts apart.
    const std::string cast_id = Text::format("tc%d", ++_casts);
    if (auto* const strikes = _offers<Strikes>(caster)) strikes->attack(target - from->position());

    Value way = Value::array();
    for (const Cell& one : path_between(cell, to)) way.push(Value::object({{"x", one.x}, {"y", one.y}}));
    fx->casts.cast(Value::object({{"spellId", spell_id},
                                  {"castId", cast_id},
                                  {"casterId", caster},
                                  {"x", cell.x},
                                  {"y", cell.y},
                                  {"delivery", "ahead"},
                                  {"speed", speed},
                                  {"facing", "east"},
                                  {"shots", Value::array({Value::object({{"shot", 0}, {"path", way}})})}}));

    Value hits = Value::array();
    // An empty id means the spell hits nobody; it still lands, with an empty list of hits.
    if (!hit.id.empty()) {
        Value told = Value::object({{"entityId", hit.id}, {"damage", hit.damage}});
        if (!hit.matchup.empty()) told.set("matchup", hit.matchup);
        if (hit.healed > 0) told.set("healed", hit.healed);
        hits.push(told);
    }
    const Value landed = Value::object(
        {{"castId", cast_id}, {"spellId", spell_id}, {"shot", 0}, {"x", to.x}, {"y", to.y}, {"hits", hits}});
    // The landing is timed by the straight distance, not by the cells of the path: 6 units at
    // speed 12 land after half a second. The speed must be above zero.
    on(t_now() + glm::distance(from->position(), target) / speed, [this, landed] { fx->casts.land(landed); });
}

void FilmStage::bolt(const std::string& from_id, const std::string& to_id, const std::string& type_id, int damage,
                     float scale, const std::string& matchup) {
    auto* const from = dynamic_cast<EntityNode*>(body(from_id));
    auto* const to = dynamic_cast<EntityNode*>(body(to_id));
    if (!from || !to) return;
    auto* const strikes = from->offers<Strikes>();
    // Other shooters send their bolt without an attack motion.
    if (strikes && from->kind.ends_with("-dragon")) strikes->attack(to->position() - from->position());
    Value told = Value::object({{"from", from_id}, {"to", to_id}, {"damage", damage}, {"type", type_id}});
    if (scale > 1) told.set("scale", scale);
    if (!matchup.empty()) told.set("matchup", matchup);
    const auto* const shoots = from->offers<Shoots>();
    fx->strikes.show({type_id, shoots ? shoots->bolt_origin() : from->position() + HANDS, *to, told});
}
