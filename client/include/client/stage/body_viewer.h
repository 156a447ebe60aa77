// A window for whoever makes bodies and clips: one of them walks a small ring in the village, in the game's own light
// and on its ground, or a model file plays its clips there. The camera turns around it.
#pragma once

#include <functional>
#include <string>

#include "client/bodies/entity_node.h"
#include "rules/world/area_grid.h"
#include "scene/camera.h"
#include "scene/handle.h"
#include "ui/label.h"

class Skeleton;

class BodyViewer final : public Control {
public:
    // As the environment tells it, by names that begin with TEV_VIEWER_. What can't be understood ends the run.
    struct Wishes {
        std::string set, kind, model_file, model, clip, shot;
        double attack_sec = 6;
        bool stands = false, emerges = false;
        float height = 0, focus_y = 0.9f, yaw = 0.6f, distance = 4.5f;  // in radians
        double shot_every = 0;
        int shots = 1;

        static Wishes read();
        std::string name() const;  // of what is shown
    };
    BodyViewer(Wishes wishes, std::function<void()> quit);

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    void _stand_body();
    void _show_model();
    void _play(std::size_t clip);
    void _walk_on();
    void _emerge();
    void _punch();
    void _place_camera();
    void _hear(ScreenEvent& event);
    void _save(int number);
    glm::vec3 _at(const Cell& cell) const;

    const Wishes _wishes;
    const std::function<void()> _quit;
    std::shared_ptr<AreaGrid> _grid;
    Cell _centre;  // of what is shown: it is level all around where players begin
    Node3D* _root = nullptr;
    Camera* _camera = nullptr;
    Label* _caption = nullptr;

    EntityNode* _body = nullptr;
    Node3D* _model = nullptr;  // in its place
    Skeleton* _skeleton = nullptr;
    std::size_t _clip = 0;
    std::size_t _next = 0;  // cell of the ring
    bool _walks = true;
    double _punch_in = 0;

    glm::vec3 _focus{0};
    float _yaw, _pitch = 0.35f, _distance;
    bool _is_dragged = false;
};
