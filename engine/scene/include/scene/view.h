// A view: a 3D world of its own, with its surroundings, and the picture that a camera takes of it.
#pragma once

#include <memory>
#include <vector>

#include "scene/camera.h"
#include "scene/light.h"
#include "scene/shader_values.h"
#include "scene/texture.h"
#include "scene/visual.h"

struct Haze {
    Colour colour{0, 0, 0, 1};
    float amount = 0;  // at `far` and beyond
    float near = 16;
    float far = 70;
};

struct Surroundings {
    enum class Background { COLOUR, CLEAR, LAYERS };  // LAYERS: the 2D layers below 0 (of the main view)
    enum class Tone { PLAIN, FILMIC };

    Background background = Background::COLOUR;
    Colour colour{0.3f, 0.3f, 0.3f, 1};
    Colour ambient;
    float ambient_strength = 0;
    Tone tone = Tone::PLAIN;
    float exposure = 1;
    Haze haze;
};

// All 3D nodes below it, down to the next view, stand in its world. The root of a scene is the main view, which
// draws to the window; every other draws off the screen, to `texture`.
class View : public Node {
public:
    enum class Drawing { NEVER, ONCE, WHILE_SEEN, ALWAYS };

    explicit View(std::string name = {}, int width = 512, int height = 512);
    ~View() override;

    Surroundings surroundings;
    ShaderValues shared;  // for all shaders of this world
    int samples = 4;      // of each pixel, for smooth edges; 0 leaves them as they are
    // Of the main view's world, below a 2D screen that has all the window's pixels: how many it has for each of them,
    // along a side, as far as the window wants it; and the share of that which weak devices take.
    float sharpness = 1;
    float detail = 1;

    void set_drawing(Drawing drawing) { _drawing = drawing; }
    Drawing drawing() const { return _drawing; }
    bool draws_world = true;  // off: only what is flat is drawn

    void set_size(int width, int height);  // in pixels of the device
    int width() const { return _width; }
    int height() const { return _height; }
    // What the camera's screen points are counted in; the window's view has the canvas' logical size.
    void set_screen_size(const glm::vec2& size) { _screen_size = size; }
    glm::vec2 screen_size() const { return _screen_size.x > 0 ? _screen_size : glm::vec2(_width, _height); }
    Signal<> size_changed;

    Camera* camera() const;  // none is legal: nothing of the world is drawn
    void set_camera(Camera& camera);

    const std::shared_ptr<Texture>& texture() const { return _texture; }
    void draw_to(std::shared_ptr<Texture> texture);  // somebody else's, which keeps the picture when the view goes
    void seen() { _seen = true; }                    // by whoever shows the texture, each frame

    // Once it has been drawn: the picture, with straight alpha. Empty before, and where nothing draws.
    Picture read() const;

    // --- For the renderer, which is the only one to call these ---
    const std::vector<Visual*>& visuals() const { return _visuals; }
    const std::vector<DirectionalLight*>& lights() const { return _lights; }
    bool due() const;
    void drawn();
    int drawn_count() const { return _drawn_count; }
    mutable OnDevice::Slot device;

private:
    friend class Camera;
    friend class DirectionalLight;
    friend class Visual;

    void _remove(Camera& camera);

    std::vector<Visual*> _visuals;  // in no order
    std::vector<DirectionalLight*> _lights;
    std::vector<Camera*> _cameras;
    Handle<Camera> _camera;
    std::shared_ptr<Texture> _texture;
    Drawing _drawing = Drawing::ALWAYS;
    int _width;
    int _height;
    glm::vec2 _screen_size{0};
    int _drawn_count = 0;
    bool _seen = false;
};
