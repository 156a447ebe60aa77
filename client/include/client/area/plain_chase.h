// A camera that follows the player's body from above, and can't be turned.
#pragma once

#include "scene/camera.h"

class ClientMain;

class PlainChase final : public Node {
public:
    static constexpr glm::vec3 OFFSET{0, 9, 7};

    PlainChase(const ClientMain& client, Camera& camera) : _client(client), _camera(camera) { set_stepping(true); }

protected:
    void on_step(double seconds) override;

private:
    const ClientMain& _client;
    Camera& _camera;
    glm::vec3 _focus{0};
};
