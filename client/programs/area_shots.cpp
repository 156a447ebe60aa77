// Draws an area from its content files, and saves what the chase camera sees at each of some cells:
//   area_shots --area=village-of-tev --at=24,24/33,19 --zoom=0.7 --yaw=180 --save=pictures
// Behind it is one of the painted skies, --sky=cloud-sea, or that of an hour, whose lamps are held: --lamps=6.5,7.5
// What falls out of it is caught in the air, so many seconds later: --fall=star --seconds=0.9
// With --room=player-home it is the inside of one. Houses stand at --houses=3,4,ann/7,4/11,4,-, each lit for who is
// there, shut for -, or only marked.
// Flames stand around --ring=10,4,14,12,fighting, or "over" or "empty".
// With --things=1 all stands there that was placed; people do where they are put, turned by so many degrees from the
// south: --people=22,26,90/24,26,-90. The camera can stand anywhere: --from=25,8,41 --look=23,2,20 --fov=42. With
// --quality=0.8 the picture is a JPEG.
#include <algorithm>
#include <ctime>
#include <limits>

#include "client/arena/arena_boundary.h"
#include "client/bodies/entity_models.h"
#include "client/bodies/person_node.h"
#include "client/bodies/thing_node.h"
#include "client/control/chase_camera.h"
#include "client/ground/area_view.h"
#include "client/ground/ground_heights.h"
#include "client/ground/ground_look.h"
#include "client/ground/walls.h"
#include "client/homes/houses_view.h"
#include "client/homes/room.h"
#include "client/sky/atmosphere.h"
#include "client/sky/sky_things_node.h"
#include "client/world_look.h"
#include "client/world_names.h"
#include "core/arguments.h"
#include "core/clock.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"

namespace {

std::shared_ptr<AreaGrid> read_grid(const std::string& path) {
    const auto file = NativeFiles::read(path);
    const Value area = Json::read(file.content).value_or(Value());
    std::vector<int> ground;
    for (const Value& row : area["rows"].items())
        for (const std::string& kw : Text::split(row.as_text(), " "))
            if (!kw.empty()) ground.push_back(static_cast<int>(Text::to_int(kw).value_or(0)));
    const auto grid = std::make_shared<AreaGrid>(
        AreaGrid::build_for_area(int_of(area, "width"), int_of(area, "height"), int_of(area, "layers", 1)));
    return grid->apply_ground(ground) ? grid : nullptr;
}

class Shots {
public:
    explicit Shots(const Arguments& arguments)
        : _arguments(arguments),
          _width(static_cast<int>(_number("width", 1280))),
          _height(static_cast<int>(_number("height", 720))) {}

    int save() {
        const std::string area = _arguments.get("area", "village-of-tev"), folder = _arguments.get("save", ".");
        const bool smooth = _arguments.get("rough").empty();
        const auto gl = WindowlessGl::open(_width, _height, smooth);
        const auto grid = read_grid(_arguments.get("content", "content") + "/areas/" + area + ".ground.json");
        if (!gl || !grid) {
            Log::error(gl ? "there is no area %s" : "there is nothing to draw %s with", area);
            return 1;
        }
        Renderer renderer(Device::open_gl());
        Scene scene;
        scene.set_drawer(&renderer);
        View& world = scene.root();
        world.set_size(_width, _height);
        world.smooth_edges = smooth;
        Screen screen(scene);
        screen.draw_with(renderer);
        WorldLook::surround(world);
        WorldLook::add_sun(world);
        Camera& camera = WorldLook::add_camera(world);
        WorldNames::show_on(&camera, false);
        AreaView::threads_override = false;
        GroundLook::simple = !_arguments.get("simple").empty();
        AreaView& ground = world.make<AreaView>();
        ground.ground_live = !_arguments.get("live").empty();
        ground.make<Walls>(grid);
        if (const std::string* const room = _arguments.find("room"))
            ground.make<Room>(grid, *room, *room == "player-home" ? std::optional(_worn_by("a")) : std::nullopt);
        HousesView& houses = ground.make<HousesView>(grid, _houses());
        ground.build(grid);
        const Atmosphere& atmosphere = _hang_sky(world, camera, grid, ground);
        if (atmosphere.last) houses.set_glow(atmosphere.last->look.halos.value_or(0), atmosphere.last->grading);
        if (_arguments.find("things")) _place_things(ground, *grid, area);
        _place_people(ground, *grid);
        _place_ring(ground, grid);
        SkyThingsNode& falls = ground.make<SkyThingsNode>();
        falls.ground_at = [&grid](const Cell& cell) {
            return glm::vec3(cell.x, GroundMesh::standing_height(*grid, cell), cell.y);
        };

        const std::string middle = Text::format("%d,%d", grid->width / 2, grid->height / 2);
        for (const std::string& place : Text::split(_arguments.get("at", middle), "/")) {
            const auto parts = Text::split(place, ",");
            const Cell cell(static_cast<int>(Text::to_int(parts.front()).value_or(0)),
                            static_cast<int>(Text::to_int(parts.back()).value_or(0)));
            _look_at(camera, {cell.x, GroundMesh::standing_height(*grid, cell), cell.y});
            falls.fall(Value::object({{"kind", _arguments.get("fall")}, {"x", cell.x}, {"y", cell.y - 2}}));
            for (double left = _number("seconds", 1); left > 0; left -= 0.05) scene.frame(std::min(left, 0.05));
            const bool is_jpeg = _arguments.find("quality") != nullptr;
            const std::string file =
                Text::format("%s/%s-%d-%d.%s", folder, area, cell.x, cell.y, is_jpeg ? "jpg" : "png");
            const Picture picture = world.read();
            if (!NativeFiles::write(
                    file, is_jpeg ? picture.to_jpeg(static_cast<float>(_number("quality", 0.9))) : picture.to_png())) {
                Log::error("can't write %s", file);
                return 1;
            }
            Log::line("%s: %d calls, %d ms of processor time", file, renderer.counts().draw_calls,
                      _cost_of_a_frame(scene, world));
        }
        return 0;
    }

private:
    double _number(std::string_view key, double otherwise) const {
        return Text::to_real(_arguments.get(key)).value_or(otherwise);
    }

    Atmosphere& _hang_sky(View& world, Camera& camera, const std::shared_ptr<const AreaGrid>& grid,
                          AreaView& ground) const {
        auto hung = std::make_unique<SkyBackdrop>();
        SkyBackdrop& backdrop = *hung;
        SkyBackdrop::use_as_background(world.surroundings);
        Atmosphere& atmosphere = world.make<Atmosphere>();
        const std::string lamps = _arguments.get("lamps"), area = _arguments.get("area");
        if (lamps.empty()) backdrop.set_painted(_arguments.get("sky", SkyPainted::DEFAULT));
        backdrop.set_room(_arguments.get("room"));
        world.add(std::move(hung));  // with its picture, which else would come some frames later
        atmosphere.set_mood(area, !_arguments.get("room").empty());
        atmosphere.setup(world, camera, &backdrop);
        atmosphere.set_place(grid, area, &ground);
        if (lamps.empty()) return atmosphere;
        const auto at = Text::split(lamps, ",");
        atmosphere.pose(Atmosphere::Pose{Text::to_real(at.front()).value_or(0), Text::to_real(at.back()).value_or(0),
                                         _number("elapsed", 500)});
        return atmosphere;
    }

    static WornColours _worn_by(std::string_view seed) {
        return WornColours::of(Value::object({{"seed", std::string(seed)}}));
    }

    HouseRules::Houses _houses() const {
        HouseRules::Houses all;
        for (const std::string& place : Text::split(_arguments.get("houses"), "/")) {
            const auto parts = Text::split(place, ",");
            if (parts.size() < 2) continue;
            House house{{static_cast<int>(Text::to_int(parts[0]).value_or(0)),
                         static_cast<int>(Text::to_int(parts[1]).value_or(0))},
                        {}};
            if (parts.size() > 2)
                house.owner = Value::object({{"name", parts[2]}, {"seed", parts[2]}, {"online", parts[2] != "-"}});
            all.set(house.at, house);
        }
        return all;
    }

    void _place_things(AreaView& ground, const AreaGrid& grid, const std::string& area) const {
        const auto file = NativeFiles::read(_arguments.get("content", "content") + "/areas/" + area + ".placed.json");
        const Value things = Json::read(file.content).value_or(Value());
        for (const Value& row : things["placements"].items()) {
            EntityLook look;
            look.kind = text_of(row, "objectKind");
            look.facing = way_named(text_of(row, "facing"));
            if (look.kind.empty()) continue;
            EntityNode& node = _put(ground, grid, std::move(look), {int_of<int>(row, "x"), int_of<int>(row, "y")});
            if (auto* const thing = dynamic_cast<ThingNode*>(&node)) thing->set_words(text_of(row, "title"), "");
        }
    }

    void _place_people(AreaView& ground, const AreaGrid& grid) const {
        for (const std::string& place : Text::split(_arguments.get("people"), "/")) {
            const auto parts = Text::split(place, ",");
            if (parts.size() < 3) continue;
            EntityLook look;
            look.seed = place;
            EntityNode& node = _put(ground, grid, std::move(look),
                                    {static_cast<int>(Text::to_int(parts[0]).value_or(0)),
                                     static_cast<int>(Text::to_int(parts[1]).value_or(0))});
            const double degrees = Text::to_real(parts[2]).value_or(0);
            dynamic_cast<PersonNode&>(node).look_toward(glm::radians(static_cast<float>(degrees)));
        }
    }

    void _place_ring(AreaView& ground, const std::shared_ptr<AreaGrid>& grid) const {
        const auto parts = Text::split(_arguments.get("ring"), ",");
        if (parts.size() < 5) return;
        const auto number = [&parts](std::size_t i) { return static_cast<int>(Text::to_int(parts[i]).value_or(0)); };
        Region ring;
        ring.rect = {number(0), number(1), number(2), number(3)};
        const Value told = Value::object({{"state", parts[4]}, {"endsAt", 1}, {"left", 12'000}});
        ground.make<ArenaBoundary>(ring, grid).show_state(ArenaRules::held_state(told, Clock::now_ms(), nullptr));
    }

    static EntityNode& _put(AreaView& ground, const AreaGrid& grid, EntityLook look, const Cell& cell) {
        look.id = Text::format("%s-%d-%d", look.kind, cell.x, cell.y);
        look.show_health_bar = false;
        EntityNode& node = ground.add(EntityModels::make(look));
        node.snap_to_cell(cell, GroundMesh::standing_height(grid, cell));
        return node;
    }

    // "1,2,3"
    glm::vec3 _point(std::string_view key) const {
        glm::vec3 point(0);
        const auto parts = Text::split(_arguments.get(key), ",");
        for (std::size_t i = 0; i < std::min<std::size_t>(parts.size(), 3); ++i)
            point[static_cast<int>(i)] = static_cast<float>(Text::to_real(parts[i]).value_or(0));
        return point;
    }

    void _look_at(Camera& camera, const glm::vec3& body) const {
        if (_arguments.find("from")) {
            camera.fov = glm::radians(static_cast<float>(_number("fov", 40)));
            camera.set_position(_point("from"));
            return camera.look_at(_point("look"));
        }
        const auto zoom = static_cast<float>(_number("zoom", 1));
        const glm::vec3 focus = body + ChaseCamera::focus_lift(zoom);
        camera.set_position(focus + ChaseCamera::offset(zoom, glm::radians(static_cast<float>(_number("yaw", 0)))));
        camera.look_at(focus);
    }

    // Without a graphics card, all of it is the processor's. The least of some, since other programs run beside this
    // one.
    static int _cost_of_a_frame(Scene& scene, const View& world) {
        std::clock_t least = std::numeric_limits<std::clock_t>::max();
        for (int i = 0; i < 30; ++i) {
            const std::clock_t start = std::clock();
            scene.frame(0.016);
            world.read();  // waits until it is drawn
            const std::clock_t drawn = std::clock();
            world.read();  // which no player does
            least = std::min(least, drawn - start - (std::clock() - drawn));
        }
        return static_cast<int>(least * 1000 / CLOCKS_PER_SEC);
    }

    const Arguments& _arguments;
    const int _width, _height;
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    return Shots(arguments).save();
}
