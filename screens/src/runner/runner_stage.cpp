#include "screens/runner/runner_stage.h"

#include <algorithm>
#include <cmath>

#include "client/bodies/entity_models.h"
#include "client/ground/ground_look.h"
#include "client/models/models.h"
#include "client/world_names.h"
#include "scene/shapes.h"

using namespace RunnerRules;

namespace {

constexpr float VIEW_HEIGHT = 4.8f, CAMERA_PITCH = 18, CAMERA_DISTANCE = 12;
constexpr glm::vec3 AIM(3.6f, 1.85f, 0), PARKED(30, 0, 0);
constexpr float ROAD_LENGTH = 40, ROAD_START_X = -8, CLIFF_DROP = 0.85f;  // out of the picture
constexpr float MAX_SCALE = 2;
constexpr Colour EMBER{0.91f, 0.44f, 0.23f}, LEAF{0.37f, 0.6f, 0.29f}, TURF{0.47f, 0.76f, 0.35f};

const Stage::Look LIGHT{.lamps = {{-40, -30, 1.3f}, {-20, 150, 0.5f}}, .ambient = 0.45f};

// As large as its box, with its feet on the road.
std::unique_ptr<Node3D> fitted(const Obstacle& one) {
    auto holder = std::make_unique<Node3D>(one.model);
    const bool flies = one.lift > 0;
    auto model = Models::make(one.model, flies ? EMBER : LEAF);
    if (!model) return holder;
    if (flies) model->set_yaw(-PI / 2);  // toward the runner
    Node3D& stands = holder->add(std::move(model));
    const ::Box box = holder->bounds();
    const float scale = static_cast<float>(flies ? 2 * one.half_width / box.size().x : one.height / box.size().y);
    stands.set_scale(scale);
    const float feet = static_cast<float>(one.lift) - scale * box.low.y;
    stands.set_position({-scale * box.centre().x, feet, -scale * box.centre().z});
    return holder;
}

}  // namespace

RunnerStage::RunnerStage(RunnerSim& sim, const std::string& seed, const Appearance& appearance)
    : LiveView("RunnerStage"), _sim(sim), _stage(view(), LIGHT), _rider(view().make<Node3D>("Rider")) {
    set_finest(MAX_SCALE);
    Camera& camera = _stage.camera;
    const float pitch = glm::radians(CAMERA_PITCH);
    camera.lens = Camera::Lens::ORTHOGRAPHIC;
    camera.height = VIEW_HEIGHT;
    camera.near_plane = 1;
    camera.far_plane = 40;
    camera.set_position(AIM + CAMERA_DISTANCE * glm::vec3(0, std::sin(pitch), std::cos(pitch)));
    camera.look_at(AIM);
    WorldNames::show_on(&camera, false);
    _build_road();
    _build_body(seed, appearance);
    _build_obstacles();

    sim.started.connect(*this, [this] {
        _body->set_running(true);
        _body->set_treadmill(true);
    });
    sim.jumped.connect(*this, [this] { _body->play_jump(JUMP_TIME); });
    sim.crashed.connect(*this, [this](RunnerRules::Kind) {
        _body->set_treadmill(false);
        _body->set_running(false);
        _body->flash();
    });
    sim.spawned.connect(*this, [this](int slot) { _bind(slot); });
    sim.recycled.connect(*this, [this](int slot) { _release(slot); });
    mirror();
}

void RunnerStage::_build_road() {
    constexpr float MIDDLE = ROAD_START_X + ROAD_LENGTH / 2;
    _grass = PlainMaterial::lit();
    _grass->texture = Texture::load("ground/earth/earth.jpg", Texture::Sampling::MIPMAPPED, Texture::Edge::REPEAT);
    _grass->texture_scale = {ROAD_LENGTH, 1};
    view().make<MeshNode>(Shapes::plane({ROAD_LENGTH, 1}), _grass).set_position({MIDDLE, 0.002f, 0});
    _earth = std::dynamic_pointer_cast<ShaderMaterial>(GroundLook::skirt_material());
    auto& earth = view().make<MeshNode>(Shapes::box({ROAD_LENGTH, CLIFF_DROP, 1}), _earth);
    earth.set_position({MIDDLE, -CLIFF_DROP / 2, 0});
    earth.tint = TURF;  // which hangs over it
}

void RunnerStage::_build_body(const std::string& seed, const Appearance& appearance) {
    _rider.set_yaw(PI / 2);
    EntityLook look;
    look.id = "runner";
    look.show_health_bar = false;
    look.seed = seed;
    look.appearance = appearance;
    EntityNode& body = _rider.add(EntityModels::make(look));
    body.snap_to_cell({});
    _body = dynamic_cast<PersonNode*>(&body);
    _shadow = body.child<Node3D>("shadow");
    if (_shadow) _shadow_y = _shadow->position().y;
}

float RunnerStage::body_height() const { return _body->size(); }

void RunnerStage::_build_obstacles() {
    for (const RunnerRules::Kind kind : {ROUND_BUSH, SPIKY_BUSH, SMALL_TREE, DRAGON})
        for (int i = 0; i < RunnerSim::CAPACITY[kind]; ++i) {
            Node3D& model = view().add(fitted(obstacle(kind)));
            model.set_position(PARKED);
            model.set_visible(false);
            _models[kind].push_back(&model);
        }
}

// --- The run ---

void RunnerStage::_bind(int slot) {
    const auto place = static_cast<std::size_t>(slot);
    auto& models = _models[_sim.slots[place].kind];
    const auto free = std::find_if(models.begin(), models.end(), [](const Node3D* one) { return !one->visible(); });
    if (free == models.end()) return;
    (*free)->set_visible(true);
    _shown[place] = *free;
}

void RunnerStage::_release(int slot) {
    Node3D* const model = std::exchange(_shown[static_cast<std::size_t>(slot)], nullptr);
    if (!model) return;
    model->set_visible(false);
    model->set_position(PARKED);
}

void RunnerStage::scroll(double way) {
    _passed += way;
    _grass->texture_offset.x = static_cast<float>(std::fmod(_passed, 1));
    _earth->values.set("passed", _passed);
}

void RunnerStage::mirror() {
    const auto height = static_cast<float>(_sim.height);
    _rider.set_position({0, height, 0});
    if (_shadow) _shadow->set_position({0, _shadow_y - height, 0});
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        if (!_shown[i]) continue;
        const RunnerSim::Slot& slot = _sim.slots[i];
        _shown[i]->set_position({slot.x, slot.y, 0});
    }
    _mirror_boxes();
}

// --- The boxes in which things hit ---

void RunnerStage::show_boxes(bool on) {
    for (MeshNode* const box : std::exchange(_boxes, {})) box->free_now();
    if (!on) return;
    const auto glass = PlainMaterial::unlit({1, 0.1f, 0.1f, 0.35f}, Blending::ALPHA);
    glass->depth_test = DepthTest::OFF;
    for (int i = 0; i <= RunnerSim::MAX_SLOTS; ++i)
        _boxes.push_back(&view().make<MeshNode>(Shapes::box(glm::vec3(1)), glass));
    _mirror_boxes();
}

void RunnerStage::_mirror_boxes() {
    if (_boxes.empty()) return;
    const auto place = [](MeshNode& node, const RunnerRules::Box& box) {
        node.set_position({box.x + box.width / 2, box.y + box.height / 2, 0.6f});
        node.set_scale({box.width, box.height, 0.02f});
    };
    place(*_boxes[0], player_box(_sim.height, _sim.body_height));
    for (std::size_t i = 0; i < _sim.slots.size(); ++i) {
        const RunnerSim::Slot& slot = _sim.slots[i];
        _boxes[i + 1]->set_visible(slot.is_active());
        if (slot.is_active()) place(*_boxes[i + 1], obstacle_box(slot.kind, slot.x, slot.y));
    }
}
