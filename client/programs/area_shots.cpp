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
#include "client/bodies/person_node.h"
#include "client/ground/area_view.h"
#include "client/ground/ground_look.h"
#include "client/sky/sky_things_node.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "client/world_names.h"
#include "core/arguments.h"

namespace {

class Shots {
public:
    explicit Shots(const Arguments& arguments)
        : _arguments(arguments),
          _folder(ShotRun::folder("--save", arguments.get("save"))),
          _area(arguments.get("area", "village-of-tev")),
          _device(_whole("width", 1280), _whole("height", 720), arguments.get("rough").empty()) {
        GroundLook::simple = !arguments.get("simple").empty();
    }

    void save() {
        const auto grid = ShotRigs::ground_grid_of(_area);
        if (!grid) ShotRun::end();
        const std::string room = _arguments.get("room"), lamps = _arguments.get("lamps"),
                          sky = _arguments.get("sky", SkyPainted::DEFAULT);
        Node3D& root = ShotRigs::world_root(_scene.world, {lamps.empty() ? sky : "", room});
        Camera& camera = ShotRigs::chase_camera(root, {});
        WorldNames::show_on(&camera, false);
        const HouseRules::Houses houses = _houses();
        const Value owner = room == "player-home" ? Value::object({{"seed", "a"}}) : Value();
        AreaView& ground = ShotRigs::area_view(root, grid, room, {&houses, owner, !_arguments.get("live").empty()});
        if (!lamps.empty()) {
            const auto at = ShotRun::reals("--lamps", lamps, 2, 2);
            ShotRigs::hang_hour(root, ground, _area, {at[0], at[1], _real("elapsed", 500)});
        }
        if (_arguments.find("things")) _place_things(ground, *grid);
        _place_people(ground, *grid);
        _place_ring(ground, grid);
        SkyThingsNode& falls = ground.make<SkyThingsNode>();
        falls.ground_at = [&grid](const Cell& cell) {
            return glm::vec3(cell.x, ShotRigs::standing_y(*grid, cell), cell.y);
        };

        const std::string middle = Text::format("%d,%d", grid->width / 2, grid->height / 2);
        for (const std::string& place : Text::split(_arguments.get("at", middle), "/")) {
            const Cell cell = _cell("--at", place);
            _look_at(camera, {cell.x, ShotRigs::standing_y(*grid, cell), cell.y});
            falls.fall(Value::object({{"kind", _arguments.get("fall")}, {"x", cell.x}, {"y", cell.y - 2}}));
            _scene.pass(_real("seconds", 1), 0.05);
            const std::string* const quality = _arguments.find("quality");
            const std::string file =
                Text::format("%s/%s-%d-%d.%s", _folder, _area, cell.x, cell.y, quality ? "jpg" : "png");
            ShotRun::save(file, _scene.shoot(), static_cast<float>(_real("quality", 0.9)));
            Log::line("%s: %d calls, %d ms of processor time", file, _device.renderer.counts().draw_calls,
                      _cost_of_a_frame());
        }
    }

private:
    double _real(const std::string& key, double otherwise) const {
        return ShotRun::real("--" + key, _arguments.get(key), otherwise);
    }
    int _whole(const std::string& key, int otherwise) const {
        return ShotRun::whole("--" + key, _arguments.get(key), otherwise);
    }
    static Cell _cell(std::string_view name, const std::string& text) {
        const auto at = ShotRun::wholes(name, text, 2, 2);
        return {at[0], at[1]};
    }
    // "22,26,90/24,26,-90"
    std::vector<std::string> _places(std::string_view key) const {
        const std::string all = _arguments.get(key);
        return all.empty() ? std::vector<std::string>() : Text::split(all, "/");
    }

    HouseRules::Houses _houses() const {
        HouseRules::Houses all;
        for (const std::string& place : _places("houses")) {
            const auto parts = Text::split(place, ",");
            House house{
                _cell(
                    "--houses",
                    Text::join({parts.begin(), parts.begin() + std::min<int>(2, static_cast<int>(parts.size()))}, ",")),
                {}};
            if (parts.size() > 2)
                house.owner = Value::object({{"name", parts[2]}, {"seed", parts[2]}, {"online", parts[2] != "-"}});
            all.set(house.at, house);
        }
        return all;
    }

    void _place_things(AreaView& ground, const AreaGrid& grid) const {
        const auto things = ShotRigs::placed_in(_area);
        if (!things) ShotRun::end();
        int count = 0;
        for (const Value& row : (*things)["placements"].items())
            if (!text_of(row, "objectKind").empty())
                ShotRigs::place(ground, grid, row, Text::format("obj-%d", ++count));
    }

    void _place_people(AreaView& ground, const AreaGrid& grid) const {
        for (const std::string& place : _places("people")) {
            const auto told = ShotRun::wholes("--people", place, 3, 3);
            EntityLook look;
            look.id = look.seed = place;
            look.show_health_bar = false;
            const Cell cell(told[0], told[1]);
            EntityNode& body = ShotRigs::stand(ground, std::move(look), cell, ShotRigs::standing_y(grid, cell));
            dynamic_cast<PersonNode&>(body).look_toward(glm::radians(static_cast<float>(told[2])));
        }
    }

    void _place_ring(AreaView& ground, const std::shared_ptr<AreaGrid>& grid) const {
        const auto parts = Text::split(_arguments.get("ring"), ",");
        if (parts.size() < 5) return;
        const auto at = ShotRun::wholes("--ring", Text::join({parts.begin(), parts.begin() + 4}, ","), 4, 4);
        Region ring;
        ring.rect = {at[0], at[1], at[2], at[3]};
        const Value told = Value::object({{"state", parts[4]}, {"endsAt", 1}, {"left", 12'000}});
        ground.make<ArenaBoundary>(ring, grid).show_state(ArenaRules::held_state(told, Clock::now_ms(), nullptr));
    }

    glm::vec3 _point(const std::string& key) const {
        const auto at = ShotRun::reals("--" + key, _arguments.get(key), 3, 3);
        return {at[0], at[1], at[2]};
    }

    void _look_at(Camera& camera, const glm::vec3& body) const {
        if (!_arguments.find("from"))
            return ShotRigs::chase(camera, body, static_cast<float>(_real("zoom", 1)),
                                   glm::radians(static_cast<float>(_real("yaw", 0))));
        camera.fov = glm::radians(static_cast<float>(_real("fov", 40)));
        camera.set_position(_point("from"));
        camera.look_at(_point("look"));
    }

    // Without a graphics card, all of it is the processor's. The least of some, since other programs run beside this
    // one.
    int _cost_of_a_frame() {
        std::clock_t least = std::numeric_limits<std::clock_t>::max();
        for (int i = 0; i < 30; ++i) {
            const std::clock_t start = std::clock();
            _scene.shoot(0.016);  // waits until it is drawn
            const std::clock_t drawn = std::clock();
            _scene.world.read();  // which no player does
            least = std::min(least, drawn - start - (std::clock() - drawn));
        }
        return static_cast<int>(least * 1000 / CLOCKS_PER_SEC);
    }

    const Arguments& _arguments;
    const std::string _folder, _area;
    ShotDevice _device;
    ShotScene _scene{_device};
};

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    Shots(arguments).save();
    return 0;
}
