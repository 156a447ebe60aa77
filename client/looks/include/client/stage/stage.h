// A small stage beside the world, for pictures of single things and bodies: a camera, lights that stay where they are,
// and a turntable for whoever is shown.
#pragma once

#include <vector>

#include "scene/view.h"

class Stage {
public:
    struct Lamp {
        float pitch = 0, yaw = 0;  // degrees
        float strength = 1;
        Colour colour{};
    };
    struct Look {
        float fov = 38;  // degrees, from the top to the bottom
        std::vector<Lamp> lamps = {{-40, -30, 1.1f}, {-20, 150, 0.5f}};
        float ambient = 0.3f;
    };

    explicit Stage(View& view) : Stage(view, Look()) {}
    Stage(View& view, const Look& look);

    Camera& camera;
    Node3D& turntable;

    // In place of what stood there; nothing leaves the stage empty. All of the model is seen and little more, however
    // it turns or just as it stands. It keeps still, but for the turntable.
    enum class Seen { TURNING, STANDING };
    void show(std::unique_ptr<Node3D> model, Seen seen = Seen::TURNING);
    void frame();  // again when the picture's shape has changed
    static glm::vec3 eye_for(const glm::vec3& size, float fov, float width_by_height);

private:
    void _close_in(float width_by_height);

    View& _view;
    const float _fov;
    Node3D* _model = nullptr;
    Seen _seen = Seen::TURNING;
};
