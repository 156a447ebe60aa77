// Still pictures of heads and creatures, for cards that show who somebody is.
#pragma once

#include <functional>
#include <memory>

#include "client/bodies/person_node.h"
#include "scene/handle.h"

class Stage;
class Texture;
class View;

// Straight before the face, so that the picture goes from the frame's top to its bottom.
struct PortraitAim {
    glm::vec3 eye, look;
    float face = 0, eyes = 0;  // how far down the picture, from 0 to 1
};
PortraitAim camera_for(const PersonNode::TalkFrame& frame, float fov);

// It draws one picture, tells of it once, and frees itself.
class Portrait final : public Node {
public:
    struct Picture {
        std::shared_ptr<Texture> texture;  // nothing: it could not be drawn
        float eyes = 0.3f;                 // how far down; −1 for bodies without a face of their own
    };
    using Told = std::function<void(const Picture& picture)>;

    // A square of so many pixels. Who looks right stands on the left. What is told must outlive nobody but the scene.
    static void render(const Node& anywhere, EntityLook look, int px, bool looks_right, Told told);

    struct Frame {
        glm::vec3 eye, look;
    };
    static Frame frame_for(const Box& body);  // a tall one from the chest up, a wide one whole

    Portrait(EntityLook look, int px, bool looks_right, Told told);
    ~Portrait() override;

protected:
    void on_enter() override;
    void on_step(double seconds) override;

private:
    void _aim();
    void _tell(const Picture& picture);

    const EntityLook _look;
    const int _px;
    const float _side;  // 1 for who looks right, else −1
    Told _told;
    View* _view = nullptr;
    std::unique_ptr<Stage> _stage;
    EntityNode* _body = nullptr;
    Picture _picture;
    int _frames = 0;
    std::int64_t _begun_ms = 0;
};
