#include "client/stage/body_viewer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/bodies/entity_models.h"
#include "client/models/models.h"
#include "client/rigged/rigged_creature.h"
#include "client/rigged/rigged_person.h"
#include "client/stage/shot_rigs.h"
#include "client/stage/shot_run.h"
#include "core/arguments.h"
#include "core/files.h"
#include "scene/skeleton.h"

namespace {

constexpr std::string_view VILLAGE = "village-of-tev";
constexpr std::array<Step, 8> AROUND = {{{2, 0}, {1, 1}, {0, 2}, {-1, 1}, {-2, 0}, {-1, -1}, {0, -2}, {1, -1}}};
constexpr float THERE = 0.15f, FOV = 40;
constexpr float YAW = 0.6f, PITCH = 0.35f, DISTANCE = 4.5f, NEAREST = 1.5f, FARTHEST = 14, ZOOM = 0.9f;
constexpr float LOWEST = -0.2f, HIGHEST = 1.3f;
constexpr glm::vec3 FLAT{1, 0, 1}, NORTH{0, 0, -1};
constexpr double FIRST_SHOT = 4;

}  // namespace

BodyViewer::Wishes BodyViewer::Wishes::read() {
    const auto told = [](const std::string& name) { return environment(("TEV_VIEWER_" + name).c_str()); };
    const auto real = [&told](const std::string& name, double otherwise) {
        return ShotRun::real("TEV_VIEWER_" + name, told(name), otherwise);
    };
    Wishes wishes;
    wishes.set = told("SET").empty() ? "braids" : told("SET");
    wishes.kind = told("KIND").empty() ? "player" : told("KIND");
    wishes.model_file = told("GLB");
    wishes.model = told("SCENE");
    wishes.clip = told("CLIP");
    wishes.shot = told("SHOT");
    wishes.stands = !told("STILL").empty();
    wishes.emerges = !told("EMERGE").empty();
    wishes.attack_sec = real("ATTACK_SEC", 6);
    wishes.height = static_cast<float>(real("HEIGHT", 0));
    wishes.focus_y = static_cast<float>(real("FOCUS_Y", 0.9));
    wishes.yaw = told("YAW").empty() ? YAW : glm::radians(static_cast<float>(real("YAW", 0)));
    wishes.distance = static_cast<float>(real("DIST", DISTANCE));
    wishes.shot_every = real("SHOT_EVERY", 0);
    wishes.shots = ShotRun::whole("TEV_VIEWER_SHOT_COUNT", told("SHOT_COUNT"), 1);
    return wishes;
}

std::string BodyViewer::Wishes::name() const {
    if (!model_file.empty()) return model_file.substr(model_file.rfind('/') + 1);
    return model.empty() ? set : model;
}

BodyViewer::BodyViewer(Wishes wishes, std::function<void()> quit)
    : _wishes(std::move(wishes)), _quit(std::move(quit)), _yaw(_wishes.yaw), _distance(_wishes.distance) {
    fill();
}

glm::vec3 BodyViewer::_at(const Cell& cell) const { return {cell.x, ShotRigs::standing_y(*_grid, cell), cell.y}; }

void BodyViewer::on_enter() {
    _grid = ShotRigs::ground_grid_of(VILLAGE);
    if (!_grid) ShotRun::end();
    _centre = ShotRigs::entry_of(VILLAGE);
    _root = &ShotRigs::world_root(*view(), {.daylight = true});
    ShotRigs::area_view(*_root, _grid);
    _camera = &_root->make<Camera>("viewer");
    _camera->fov = glm::radians(FOV);
    _camera->make_current();

    _walks = !_wishes.stands;
    _punch_in = _wishes.attack_sec;
    if (_wishes.model_file.empty() && _wishes.model.empty())
        _stand_body();
    else
        _show_model();
    _focus = _at(_centre) + glm::vec3(0, _wishes.focus_y, 0);

    TextStyle style;
    style.size = 14;
    style.outline = 4;
    style.outline_colour = {0, 0, 0};
    const char* const acts = !_model ? "Space walk/stand, A punch, " : _skeleton ? "Space next clip, " : "";
    _caption = &make<Label>(
        Text::format("%s — drag to orbit, wheel to zoom, %sR reset camera, Esc quit", _wishes.name(), acts), style);
    _caption->pin({0, 0}, {10, 8});
    if (_skeleton) _play(_clip);
    screen()->listen(*this, [this](ScreenEvent& event) { _hear(event); });
    set_stepping(true);

    if (_wishes.shot.empty()) return;
    if (_wishes.emerges) after(FIRST_SHOT, [this] { _emerge(); });
    for (int i = 0; i < std::max(1, _wishes.shots); ++i)
        after(FIRST_SHOT + i * _wishes.shot_every, [this, i] { _save(i); });
}

// --- Who is shown ---

void BodyViewer::_stand_body() {
    EntityLook look;
    look.id = "viewer-" + _wishes.set;
    look.kind = _wishes.kind;
    look.seed = look.display_name = _wishes.set;
    look.show_health_bar = false;
    std::unique_ptr<EntityNode> body;
    if (auto set = BodySets::get(_wishes.set); !set) {
        Log::error("viewer: no body set %s", _wishes.set);
        body = EntityModels::make(look);
    } else if (set->is_four_legged) {
        body = std::make_unique<RiggedCreature>(look, std::move(set));
    } else {
        body = std::make_unique<RiggedPerson>(look, std::move(set), 1.0f);
    }
    _body = &_root->add(std::move(body));
    const Cell first = _walks ? _centre + AROUND[0] : _centre;
    _body->snap_to_cell(first, _at(first).y);
    if (_walks) _walk_on();
    if (_wishes.emerges) _emerge();
}

void BodyViewer::_show_model() {
    std::unique_ptr<Node3D> shown;
    if (!_wishes.model_file.empty()) {
        const auto file = NativeFiles::read(_wishes.model_file);
        const auto read = file ? Model::read(file.content, _wishes.model_file) : nullptr;
        if (!read) ShotRun::give_up("viewer: could not read %s", _wishes.model_file);
        shown = read->make();
    } else if (!(shown = Models::make(_wishes.model, Colour()))) {
        ShotRun::give_up("viewer: there is no model %s", _wishes.model);
    }
    const Box box = shown->bounds();
    const float scale = _wishes.height > 0 && box.size().y > 0 ? _wishes.height / box.size().y : 1;
    const glm::vec3 size = box.size();
    Log::line("viewer: %s bounds (%.3f, %.3f, %.3f) -> scale %.3f", _wishes.name(), size.x, size.y, size.z, scale);
    _skeleton = shown->first<Skeleton>();
    _model = &_root->add(std::move(shown));
    _model->set_scale(scale);
    _model->set_position(_at(_centre) - glm::vec3(0, box.low.y * scale, 0));
    if (!_skeleton) return;
    const auto clips = _skeleton->clips.names();
    Log::line("viewer: clips %s", Text::join(clips, ", "));
    for (std::size_t i = 0; i < clips.size() && !_wishes.clip.empty(); ++i)
        if (clips[i] == _wishes.clip || clips[i].ends_with("|" + _wishes.clip) ||
            clips[i].ends_with("/" + _wishes.clip))
            _clip = i;
}

void BodyViewer::_play(std::size_t clip) {
    const auto clips = _skeleton->clips.names();
    if (clips.empty()) return;
    _clip = clip % clips.size();
    _skeleton->clips.play(clips[_clip], {.loops = true});
    Log::line("viewer: playing %s", clips[_clip]);
    _caption->set_text(_caption->text().substr(0, _caption->text().find('\n')) + "\n" + clips[_clip]);
}

// --- What it does ---

void BodyViewer::_walk_on() {
    _next = (_next + 1) % AROUND.size();
    const Cell cell = _centre + AROUND[_next];
    _body->set_target_cell(cell, _at(cell).y);
}

void BodyViewer::_emerge() {
    if (auto* const emerges = _body ? _body->offers<Emerges>() : nullptr) emerges->emerge_from(_at(_centre));
}

void BodyViewer::_punch() {
    if (auto* const strikes = _body ? _body->offers<Strikes>() : nullptr) strikes->attack(NORTH);
}

void BodyViewer::on_step(double seconds) {
    if (_body) {
        const auto* const person = dynamic_cast<PersonNode*>(_body);
        const glm::vec3 left = (_at(_centre + AROUND[_next]) - _body->position()) * FLAT;
        if (_walks && !(person && person->in_flight()) && glm::length(left) < THERE) _walk_on();
        if (_wishes.attack_sec > 0 && (_punch_in -= seconds) <= 0) {
            _punch_in += _wishes.attack_sec;
            _punch();
        }
    }
    const glm::vec3 to = (_body ? _body->position() : _at(_centre)) + glm::vec3(0, _wishes.focus_y, 0);
    _focus += (to - _focus) * std::min(1.0f, 4 * static_cast<float>(seconds));
    _place_camera();
}

// --- The camera ---

void BodyViewer::_place_camera() {
    _camera->set_position(_focus + _distance * glm::vec3(std::sin(_yaw) * std::cos(_pitch), std::sin(_pitch),
                                                         std::cos(_yaw) * std::cos(_pitch)));
    _camera->look_at(_focus);
}

void BodyViewer::_hear(ScreenEvent& event) {
    using enum InputEvent::Type;
    if (event.presses()) _is_dragged = true;
    if (event.type == POINTER_UP || event.type == TOUCH_UP) _is_dragged = false;
    if (_is_dragged && (event.type == POINTER_MOVE || event.type == TOUCH_MOVE)) {
        _yaw -= 0.008f * event.by.x;
        _pitch = std::clamp(_pitch + 0.006f * event.by.y, LOWEST, HIGHEST);
    }
    if (event.type == WHEEL && event.by.y != 0)
        _distance = std::clamp(event.by.y > 0 ? _distance * ZOOM : _distance / ZOOM, NEAREST, FARTHEST);
    if (event.key_pressed(Key::ESCAPE)) _quit();
    if (event.key_pressed(Key::SPACE)) {
        if (_skeleton) return _play(_clip + 1);
        if (!_body) return;
        _walks = !_walks;
        if (_walks) _walk_on();
    }
    if (event.key_pressed(Key::A)) _punch();
    if (event.key_pressed(Key::E)) _emerge();
    if (event.key_pressed(Key::R)) _yaw = YAW, _pitch = PITCH, _distance = DISTANCE;
}

void BodyViewer::_save(int number) {
    std::string file = _wishes.shot;
    if (_wishes.shots > 1) {
        const std::size_t dot = std::min(file.rfind('.'), file.size());
        file.insert(dot, Text::format("-%02d", number));
    }
    ShotRun::save(file, view()->read());
    if (number + 1 >= _wishes.shots) _quit();
}
