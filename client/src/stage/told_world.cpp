#include "client/stage/told_world.h"

#include <algorithm>
#include <cmath>

#include "client/area/arrival.h"
#include "client/area/footing.h"
#include "client/area/local_body.h"
#include "client/area/world_scene.h"
#include "client/sky/sky_look.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "client/travel/travel.h"
#include "rules/homes/house_rules.h"
#include "rules/things/kinds.h"
#include "rules/wire/protocol.h"

namespace {

constexpr int MEADOW_SIDE = 24, GRASS = 2;
constexpr std::int64_t NEWS_MS = 100;
constexpr double SETTLES_SEC = 0.5, PATIENCE_SEC = 120, HAZE_SEC = 2;

const Value& world_file() {
    static const Value file = [] {
        auto read = ShotRigs::world_file();
        if (!read) ShotRun::end();
        return *std::move(read);
    }();
    return file;
}

const Value& area_row(std::string_view slug) {
    static const Value none = Value::object();
    for (const Value& area : world_file()["areas"].items())
        if (text_of(area, "slug") == slug) return area;
    return none;
}

Value cells_of(const AreaGrid& grid) {
    Value ground = Value::array();
    for (const int kw : grid.ground) ground.push(kw);
    return ground;
}

// As the realm tells of an area, whoever asks.
Value floor_of(std::string_view slug) {
    const auto grid = ShotRigs::ground_grid_of(slug);
    if (!grid) ShotRun::end();
    const Value& row = area_row(slug);
    return Value::object({{"areaId", slug},
                          {"name", row["name"]},
                          {"digest", slug},
                          {"gridWidth", grid->width},
                          {"gridHeight", grid->height},
                          {"mapX", row["mapX"]},
                          {"mapY", row["mapY"]},
                          {"ground", cells_of(*grid)}});
}

Value doors_of(std::string_view slug) {
    Value doors = Value::array();
    for (const Value& row : world_file()["portals"].items()) {
        if (text_of(row, "fromAreaSlug") != slug) continue;
        const Value::Array &from = row["fromCell"].items(), &to = row["toCell"].items();
        Value door = Value::object({{"x", from[0]}, {"y", from[1]}, {"look", row["look"]}});
        const Value& beyond = area_row(text_of(row, "toAreaSlug"));
        door.set("name", beyond["name"].as_text("Home"));
        door.set("interior", row.has("toSpecial") || !beyond["parentAreaSlug"].is_null());  // home is a room, too
        if (to.size() == 2) door.set("arriveX", to[0]), door.set("arriveY", to[1]);
        doors.push(std::move(door));
    }
    return doors;
}

// All that was placed in an area, by who tells of it.
struct Placed {
    Value things = Value::array(), items = Value::array(), scrolls = Value::array(), houses = Value::array();
};
Placed placed_in(std::string_view slug) {
    Placed placed;
    const auto file = ShotRigs::placed_in(slug);
    if (!file) ShotRun::end();
    int count = 0;
    for (Value row : (*file)["placements"].items()) {
        const std::string sort = text_of(row, "kind"), kind = text_of(row, "objectKind");
        const std::string id = Text::format("obj-%d", ++count);
        row.set("layer", 0);
        if (kind == HouseRules::KIND) {
            placed.houses.push(row);
        } else if (sort == "object") {
            row.set("entityId", id);
            row.set("kind", kind);
            if (Kinds::row(kind).family == Family::CREATURE) row.set("displayName", Kinds::name_of(kind));
            placed.things.push(std::move(row));
        } else if (sort == "spell") {
            placed.scrolls.push(std::move(row));
        } else {
            for (int i = int_of<int>(row, "count", 1); i > 0; --i) {
                row.set("id", Text::format("%s-%d", id, i));
                placed.items.push(row);
            }
        }
    }
    return placed;
}

PlayerAccount player() {
    PlayerAccount account;
    account.id = "shots";
    account.session_token = "shots";
    account.display_name = "Oba";
    account.character_seed = "shot-seed";
    account.login_provider = "email";
    account.login_identity_email = "oba@post.tev.example";
    return account;
}

}  // namespace

ToldWorld::ToldWorld(ShotScene& picture, std::string_view area, const Cell& at)
    : _picture(picture), _area(area), _at(at), _session([this](const std::string&) {
          return std::make_unique<PlayedLine>(
              [this](const std::string& type, const Value&) { return _answer_as_realm(type); });
      }) {
    _session.director.connect();
    _session.adopt(player());
    ClientSettings settings;
    settings.area_id = area;
    _client = std::make_unique<ClientMain>(_session, settings, [this](const std::string&) {
        _post = std::make_shared<std::deque<std::string>>();
        return std::make_unique<PlayedLine>(
            [this](const std::string& type, const Value& asked) { return _answer_as_area(type, asked); }, _post);
    });
    _client->scene->show_in(picture.world);
    _client->sky->atmosphere().set_enabled(false);
    picture.scene.sockets_due.connect(_life, [this] {
        if (_post && Clock::now_ms() >= _next_news_ms) _tell_news();
        _session.frame();
        _client->frame(ShotScene::FRAME);
    });
    _client->start();
    _wait_until([this] { return _client->scene->shows_area() && _client->body->node(); });
}

void ToldWorld::pass(double seconds) { _picture.pass(seconds); }

void ToldWorld::await_islands() {
    _wait_until([this] { return _client->travel->islands().standing() >= _neighbours; });
    pass(HAZE_SEC);  // they come out of it
}

void ToldWorld::settle() {
    pass(SETTLES_SEC);
    _wait_until([this] { return _client->arrival->jobs.empty(); });
}

void ToldWorld::_wait_until(const std::function<bool()>& so) {
    for (double left = PATIENCE_SEC; !so(); left -= ShotScene::FRAME) {
        if (left < 0) ShotRun::give_up("nobody arrives in %s", _area);
        _picture.frame(ShotScene::FRAME, false);
    }
}

ToldWorld::~ToldWorld() = default;

// --- What the realm says ---

DirectorAnswer ToldWorld::_answer_as_realm(const std::string& type) {
    if (type == "join_area") return {"area_state", Value::object({{"areaId", _area}, {"gamePort", 1}})};
    if (type != "get_neighbours" || _area == MEADOW) return DirectorAnswer::error("UNKNOWN_TYPE", "");
    Value neighbours = Value::array();
    for (const Value& area : world_file()["areas"].items())
        if (area["mapX"].is_number() && text_of(area, "slug") != _area)
            neighbours.push(floor_of(text_of(area, "slug")));
    _neighbours = neighbours.size();
    const Value& here = area_row(_area);
    return {"area_neighbours", Value::object({{"areaId", _area},
                                              {"mapX", here["mapX"]},
                                              {"mapY", here["mapY"]},
                                              {"neighbours", std::move(neighbours)}})};
}

DirectorAnswer ToldWorld::_answer_as_area(const std::string& type, const Value& asked) {
    if (type == "hello") return {"hello_ack", _welcome()};
    if (type == "ping") return {"pong"};
    if (type != "move_intent") return {};
    _at = _at + step_of(way_named(text_of(asked, "direction")));
    return {"intent_ack", Value::object({{"entityId", ME}, {"seq", asked["seq"]}, {"x", _at.x}, {"y", _at.y}})};
}

Value ToldWorld::_welcome() const {
    Value welcome = Value::object({{"entityId", ME},
                                   {"x", _at.x},
                                   {"y", _at.y},
                                   {"layer", 0},
                                   {"placed", Value::array()},
                                   {"sky", Value::object({{"mode", "cycle"}})}});
    Value area = Value::object({{"areaId", _area}, {"slug", _area}, {"rules", Value::array({"harm", "jump"})}});
    if (_area == MEADOW) {
        area.set("groundLive", true);
        area.set("width", MEADOW_SIDE);
        area.set("height", MEADOW_SIDE);
        area.set("ground", Value::array(std::vector<int>(MEADOW_SIDE * MEADOW_SIDE, GRASS)));
    } else {
        const Value &row = area_row(_area), floor = floor_of(_area);
        const Placed placed = placed_in(_area);
        for (const char* const key : {"name", "areaType", "regions", "enclosure"}) area.set(key, row[key]);
        area.set("isInterior", !row["enclosure"].is_null());
        area.set("width", floor["gridWidth"]);
        area.set("height", floor["gridHeight"]);
        area.set("ground", floor["ground"]);
        area.set("portals", doors_of(_area));
        area.set("groundItems", placed.items);
        area.set("spells", placed.scrolls);
        area.set("houses", placed.houses);
        welcome.set("placed", placed.things);
    }
    welcome.set("area", std::move(area));
    return welcome;
}

void ToldWorld::tell(std::string_view type, const Value& payload) {
    _post->push_back(Protocol::encode(type, "news", payload));
}

void ToldWorld::_tell_news() {
    _next_news_ms = Clock::now_ms() + NEWS_MS;
    Value rows = Value::array();
    for (const Body& body : bodies) {
        const int gone = static_cast<int>((t_now() - body.since) * 1000 / body.cell_ms);
        const Cell cell = body.cell + body.way * std::clamp(gone, 0, body.cells);
        Value row = Value::object({{"entityId", body.id},
                                   {"kind", body.kind},
                                   {"seed", body.id},
                                   {"displayName", body.id},
                                   {"x", cell.x},
                                   {"y", cell.y},
                                   {"layer", 0},
                                   {"hp", body.hp},
                                   {"hpMax", 20},
                                   {"statuses", body.statuses}});
        for (const auto& [key, value] : body.more.entries()) row.set(key, value);
        rows.push(std::move(row));
    }
    Value own = mine;
    own.set("entityId", ME);
    own.set("x", _at.x);
    own.set("y", _at.y);
    rows.push(std::move(own));
    tell("area_update", Value::object({{"entities", std::move(rows)}}));
}

// --- What happens ---

ToldWorld::Body& ToldWorld::body(std::string_view id) {
    const auto found = std::find_if(bodies.begin(), bodies.end(), [id](const Body& one) { return one.id == id; });
    if (found != bodies.end()) return *found;
    Body& newcomer = bodies.emplace_back();
    newcomer.id = id;
    newcomer.since = t_now();
    return newcomer;
}

glm::vec3 ToldWorld::place_of(const Cell& cell) const { return _client->footing->place_of(cell); }

void ToldWorld::walk(Way way) { _client->body->step(way); }

void ToldWorld::open_door(std::string_view area, const Cell& at) {
    _area = area;
    _at = at;
    tell("portal_result", Value::object({{"entityId", ME},
                                         {"destAreaId", area},
                                         {"destGamePort", 1},
                                         {"joinGrant", "shots"},
                                         {"interior", !area_row(area)["enclosure"].is_null()}}));
}

void ToldWorld::hold_hour(const Atmosphere::Pose& lamps) {
    _client->sky->atmosphere().set_enabled(true);
    _client->sky->atmosphere().pose(lamps);
}

void ToldWorld::place_camera() {
    const auto look = seen_at(t_now(), [](std::string_view) { return std::optional<glm::vec3>(); });
    if (!look) return;
    Camera& camera = _client->scene->camera();
    camera.fov = glm::radians(look->fov);
    camera.set_position(look->from);
    camera.look_at(look->to);
}
