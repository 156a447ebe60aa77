/*
 * Turns environment variables into settings and then does one of three jobs: films a shot of a
 * board frame by frame, takes pictures of an area from several cameras, or logs the area as a text
 * map. In a film each frame first steps the stage, which runs events and walks bodies, and then
 * the scene, whose camera signal makes the stage place its camera. A separate set of frame numbers
 * decides how far the film runs and what is saved. Input that can't be used goes to
 * ShotRun::give_up, and the lines after such a call count on it not coming back.
 */
#include "client/stage/film_run.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "client/session/device_choices.h"
#include "client/stage/film_stage.h"
#include "client/stage/model_still.h"
#include "client/stage/shot_run.h"
#include "client/stage/shot_scene.h"
#include "client/world_names.h"
#include "core/arguments.h"
#include "rules/world/ground_types.h"

namespace {

constexpr int PROGRESS_EVERY = 30;  // frames
constexpr float BLUNT = 0.01f;      // a camera that stands straight above what it looks at

// "2,9,7>2,0,0,45"
FilmScript::Look camera_in(const char* name, const std::string& text) {
    // The part before the sign is where the camera stands, the part after it what it looks at. The
    // fourth number there is the field of view in degrees and may be left out, which gives 45.
    const auto ends = Text::split(text, ">");
    if (ends.size() != 2) ShotRun::give_up("%s: \"%s\" is no camera, as 2,9,7>2,0,0,45 would be", name, text);
    const auto from = ShotRun::reals(name, ends[0], 3, 3), to = ShotRun::reals(name, ends[1], 3, 4);
    return {{from[0], from[1], from[2]}, {to[0], to[1], to[2]}, to.size() > 3 ? static_cast<float>(to[3]) : 45.0f};
}

void aim(Camera& camera, const FilmScript::Look& look) {
    camera.fov = glm::radians(look.fov);
    camera.set_position(look.from);
    // Looking straight down leaves look_at no level direction to keep the picture upright by, so
    // the turn is then set by hand.
    const glm::vec3 way = look.to - look.from;
    if (std::abs(way.x) < BLUNT && std::abs(way.z) < BLUNT)
        camera.set_turn({-PI / 2, 0, 0});  // north is at the top
    else
        camera.look_at(look.to);
}

}  // namespace

// --- What a run is told ---

FilmRun::Settings FilmRun::Settings::read() {
    // Starts from the defaults of Settings, and numbers that aren't told keep them.
    Settings told;
    const auto whole = [](const char* name, int otherwise, int least) {
        const int number = ShotRun::whole(name, environment(name), otherwise);
        if (number < least) ShotRun::give_up("%s: %d is too small", name, number);
        return number;
    };
    if (environment("TR_OUT").empty()) ShotRun::give_up("trailer: TR_OUT is not set");
    told.out = ShotRun::folder("TR_OUT", environment("TR_OUT"));
    told.width = whole("TR_W", told.width, 1);
    told.height = whole("TR_H", told.height, 1);
    told.fps = whole("TR_FPS", told.fps, 1);
    const int samples = whole("TR_MSAA", told.samples, 0);
    // Other counts are passed over without a message and leave the default in force.
    if (samples == 0 || samples == 2 || samples == 8) told.samples = samples;
    told.board = environment("TR_BOARD");
    told.shot = environment("TR_SHOT");
    told.stills = environment("TR_MODE") == "still";
    told.labels = environment("TR_LABELS") == "1";
    const std::string at = environment("TR_AT"), camera = environment("TR_CAM"), heights = environment("TR_HEIGHTS");
    // At least one time is always there, which Frames needs when it looks for the latest still.
    told.at = ShotRun::reals("TR_AT", at.empty() ? "0" : at, 1, 10'000);
    told.from = ShotRun::real("TR_FROM", environment("TR_FROM"), 0);
    // Below zero stands for the whole length of the shot, which is known only once its plan is
    // made.
    told.to = ShotRun::real("TR_TO", environment("TR_TO"), -1);
    told.step = whole("TR_STEP", 1, 1);
    if (!camera.empty()) told.camera = camera_in("TR_CAM", camera);
    told.area = environment("TR_AREA").empty() ? "village-of-tev" : environment("TR_AREA");
    told.sky = environment("TR_SKY");
    for (const std::string& entry : Text::split(environment("TR_CAMS"), ";")) {
        // Lets a list end in a semicolon or hold blank entries.
        if (Text::trim(entry).empty()) continue;
        const std::size_t sign = entry.find('=');
        if (sign == entry.npos) ShotRun::give_up("TR_CAMS: \"%s\" has no name", entry);
        told.cameras.emplace_back(Text::trim(entry.substr(0, sign)), camera_in("TR_CAMS", entry.substr(sign + 1)));
    }
    // Read by the map as left x, top y, right x and bottom y, both ends included.
    if (!heights.empty()) told.heights = ShotRun::wholes("TR_HEIGHTS", heights, 4, 4);
    return told;
}

FilmRun::Frames::Frames(const Settings& settings, const ShotPlan& plan) {
    const auto frame_of = [&settings](double time) { return static_cast<int>(std::lround(time * settings.fps)); };
    // The run-up before time 0 has negative frame numbers: 2 seconds at 30 frames a second start
    // at -60. Counting this way keeps time 0 exactly on frame 0.
    first = -static_cast<int>(plan.pre * settings.fps);
    if (settings.stills) {
        for (const double time : settings.at) _stills.push_back(frame_of(time));
        // The end is exclusive, so it lies one past the latest still. The times may be told in any
        // order.
        last = *std::max_element(_stills.begin(), _stills.end()) + 1;
    } else {
        _from = frame_of(settings.from);
        _step = settings.step;
        last = frame_of(settings.to < 0 ? plan.len : settings.to);
    }
}

bool FilmRun::Frames::saves(int frame) const {
    // A list of stills means that only those frames count. Otherwise the start is checked before
    // the remainder is taken: from frame 10 with step 5 it saves 10, 15, 20 and so on.
    if (!_stills.empty()) return std::find(_stills.begin(), _stills.end(), frame) != _stills.end();
    return frame >= _from && (frame - _from) % _step == 0;
}

// --- The run ---

namespace {

class Run {
public:
    // The settings are kept by reference and must outlive the run.
    explicit Run(const FilmRun::Settings& settings)
        : _settings(settings), _device(settings.width, settings.height, settings.samples) {
        // The camera is placed on the scene's signal and not in step, so it follows bodies where
        // the scene has them by then.
        _scene.scene.camera_due.connect([this](double) { _stage.place_camera(); });
    }

    void play(const FilmBoards& boards) {
        const auto made = boards.find(_settings.board);
        if (made == boards.end()) ShotRun::give_up("trailer: no board '%s'", _settings.board);
        // The board is held until the film is over, as its shots may go on using it through the
        // events they set.
        const std::unique_ptr<FilmBoard> board = made->second(_stage);
        const FilmBoard::Shots shots = board->shots();
        const auto shot = shots.find(_settings.shot);
        if (shot == shots.end()) {
            std::vector<std::string> names;
            for (const auto& [name, take] : shots) names.push_back(name);
            ShotRun::give_up("trailer: no shot '%s' (there are: %s)", _settings.shot, Text::join(names, ", "));
        }
        // Calling the shot sets up its stage and script and returns the plan; only then can frames
        // be counted.
        _film(shot->second());
    }

    void scout() {
        Film::Scenery scenery;
        scenery.sky = _settings.sky;
        scenery.houses = true;
        _stage.stage(_settings.area, scenery);
        _show_labels(false);
        _scene.pass(8 * ShotScene::FRAME);
        // Without told cameras the area is seen from its four corners and from above.
        for (const auto& [name, look] : _settings.cameras.empty() ? _around() : _settings.cameras) {
            // This aim holds because no camera moves were made: place_camera then finds nothing to
            // show and leaves the camera alone.
            aim(*_stage.cam, look);
            _scene.pass(3 * ShotScene::FRAME);
            ShotRun::save(Text::format("%s/%s-%s.jpg", _settings.out, _stage.slug, name), _picture(0));
            Log::line("TRAILER scout %s %s", _stage.slug, name);
        }
    }

    void map() {
        Film::Scenery scenery;
        scenery.items = false;
        _stage.stage(_settings.area, scenery);
        const AreaGrid& grid = *_stage.grid;
        // Four blanks match the width of the row numbers below, so the column digits stand over
        // their cells. Only the last digit of x is shown.
        std::string line(4, ' ');
        for (int x = 0; x < grid.width; ++x) line += static_cast<char>('0' + x % 10);
        Log::line("%s", line);
        for (int y = 0; y < grid.height; ++y) {
            line = Text::format("%3d ", y);
            for (int x = 0; x < grid.width; ++x) line += _sign_of({x, y});
            Log::line("%s", line);
        }
        if (_settings.heights.empty()) return;
        for (int y = _settings.heights[1]; y <= _settings.heights[3]; ++y) {
            line = Text::format("%3d ", y);
            // Heights are logged in tenths, so 1.5 is written as 15.
            for (int x = _settings.heights[0]; x <= _settings.heights[2]; ++x)
                line += Text::format("%4d", std::lround(_stage.ground_y({x, y}) * 10));
            Log::line("%s", line);
        }
    }

private:
    void _film(const ShotPlan& plan) {
        using Wall = std::chrono::steady_clock;
        // Comes after the shot has made its own moves, since fixing the camera throws those away.
        if (_settings.camera) _stage.fix_camera(*_settings.camera);
        const FilmRun::Frames frames(_settings, plan);
        const double seconds = 1.0 / _settings.fps;
        const auto began = Wall::now();
        bool has_saved = false;
        for (int frame = frames.first; frame < frames.last; ++frame) {
            const double time = frame * seconds;
            _stage.step(time);
            _show_labels(plan.labels);  // the stage may be another one now
            if (!frames.saves(frame)) {
                // Frames that aren't saved still take the same time step, because bodies and
                // effects at a saved frame depend on all the frames before it.
                _scene.frame(seconds, false);
                continue;
            }
            // Stills are named by their time, as in name-02.50.jpg, and film frames by their
            // number, as in f00075.png.
            const std::string name = _settings.stills ? Text::format("%s-%05.2f.jpg", _settings.shot, time)
                                                      : Text::format("f%05d.png", frame);
            ShotRun::save(_settings.out + "/" + name, _picture(seconds));
            has_saved = true;
            if (frame % PROGRESS_EVERY == 0)
                Log::line("TRAILER %s frame %d/%d  %.0fs", _settings.shot, frame, frames.last,
                          std::chrono::duration<double>(Wall::now() - began).count());
        }
        // Happens when the start lies at or after the end of the shot, for one.
        if (!has_saved) ShotRun::give_up("trailer: '%s' has no frame at that time", _settings.shot);
        Log::line("TRAILER %s done", _settings.shot);
    }

    // Pictures of things that are seen in it come first.
    Picture _picture(double seconds) {
        // Only this first picture is given the frame's seconds. It is taken again for as long as
        // stills of models are awaited in the world, and the last one is kept.
        Picture picture = _scene.shoot(seconds);
        while (ModelStill::awaited(_scene.world)) picture = _scene.shoot();
        return picture;
    }

    // The setting can add labels to a shot that has none, but can't take them away.
    void _show_labels(bool on) { WorldNames::show_on(_stage.cam, on || _settings.labels); }

    std::vector<std::pair<std::string, FilmScript::Look>> _around() const {
        const auto width = static_cast<float>(_stage.grid->width), height = static_cast<float>(_stage.grid->height);
        const glm::vec3 middle(width / 2, 0, height / 2);
        // The distance follows the longer side. An area of 20 by 12 has its middle at 10,6 and the
        // cameras 15 away, so c0 stands near 20.6,16.6 at height 8.25.
        const float reach = std::max(width, height), away = 0.75f * reach;
        std::vector<std::pair<std::string, FilmScript::Look>> all;
        for (int i = 0; i < 4; ++i) {
            const float angle = PI / 4 + static_cast<float>(i) * PI / 2;
            const glm::vec3 from(away * std::cos(angle), 0.55f * away, away * std::sin(angle));
            all.emplace_back(Text::format("c%d", i), FilmScript::Look{middle + from, middle, 45});
        }
        // The half unit along z is far more than BLUNT, so aim uses look_at here.
        all.emplace_back("top", FilmScript::Look{middle + glm::vec3(0, 1.3f * away, 0.5f), middle, 50});
        return all;
    }

    // The first match wins. Lava and water to swim in are asked about before liquids in general,
    // which would otherwise give them the same sign.
    char _sign_of(const Cell& cell) const {
        const AreaGrid& grid = *_stage.grid;
        const int kw = grid.ground_at(cell);
        if (!grid.has_ground(cell)) return ' ';
        if (grid.is_lava(cell)) return 'L';
        if (grid.is_swim(cell)) return 'W';
        if (grid.is_mountain(cell)) return '^';
        if (grid.is_liquid(cell)) return '~';
        if (!GroundTypes::is_passable(kw)) return '#';
        const auto height = static_cast<int>(std::lround(_stage.ground_y(cell)));
        // Heights are whole numbers here: 0 to 9 with 9 for all above, and below zero a for -1
        // down to e for -5 and deeper.
        return static_cast<char>(height < 0 ? 'a' + std::min(-height - 1, 4) : '0' + std::min(height, 9));
    }

    const FilmRun::Settings& _settings;
    // The order of these members matters: the scene is built on the device and the stage on the
    // scene's world, and they are torn down the other way round.
    ShotDevice _device;
    ShotScene _scene{_device};
    FilmStage _stage{_scene.world};
};

}  // namespace

int FilmRun::run(const Settings& settings, const FilmBoards& boards) {
    GraphicsTier::set_current(GraphicsTier::DETAILED);
    Run run(settings);
    // These two names are taken before any board is asked, so a board's shot called scout or map
    // can't be reached.
    if (settings.shot == "scout")
        run.scout();
    else if (settings.shot == "map")
        run.map();
    else
        run.play(boards);
    return 0;
}
