// Draws a scene: the views off the screen, then the flat layers below 0, the main world and the flat layers above.
#pragma once

#include <memory>
#include <vector>

#include "render/device.h"
#include "render/flat_drawing.h"
#include "scene/scene.h"

class Renderer final : public SceneDrawer {
public:
    explicit Renderer(std::unique_ptr<Device> device);
    ~Renderer() override;  // before the context goes; what meshes and textures kept there is forgotten
    void begin_anew(std::unique_ptr<Device> device);  // the old one is lost, with all that lay there

    // The 2D screen puts its drawings here, in the order in which they are drawn. They must outlive the frame.
    std::vector<const FlatDrawing*> below;  // layers below 0, behind the world
    std::vector<const FlatDrawing*> above;

    void draw(Scene& scene) override;
    Picture read(const View& view) override;
    void warm_up(const Material& material) override;
    bool uses_processor() const override;
    void warm_up(const Mesh& mesh);  // takes it to the device

    struct Counts {
        int draw_calls = 0;
        int visuals = 0;  // within the camera's view
        std::uint64_t triangles = 0;
    };
    const Counts& counts() const;  // of the last frame

private:
    struct Inner;
    std::unique_ptr<Inner> _inner;
};
