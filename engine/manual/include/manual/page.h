// The gallery: the engine's manual by example. Each page shows one thing that it does.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "scene/scene.h"

class Renderer;

// A page builds its world below itself when it enters the main view, and takes all of it along when it goes.
class GalleryPage : public Node {
public:
    explicit GalleryPage(std::string name) : Node(std::move(name)) {}

    Renderer* renderer = nullptr;  // for what is flat

protected:
    // A floor, a sun with a little light from behind, and a camera that looks at a point from above.
    Camera& set_stage(const glm::vec3& looks_at, float distance, float pitch = 0.45f, float yaw = 0);
    MeshNode& put(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, const glm::vec3& at);
    void explain(const std::string& words, const glm::vec3& at);
    void shade(const glm::vec3& at, float wide);  // a soft shadow on the floor
};

struct GalleryEntry {
    std::string name;
    std::function<std::unique_ptr<GalleryPage>()> make;
    double shown_at = 1;  // seconds into it, when it is saved as a picture
};

const std::vector<GalleryEntry>& gallery_pages();

// The pages, by file.
std::unique_ptr<GalleryPage> shapes_page();
std::unique_ptr<GalleryPage> materials_page();
std::unique_ptr<GalleryPage> textures_page();
std::unique_ptr<GalleryPage> blending_page();
std::unique_ptr<GalleryPage> swarm_page();
std::unique_ptr<GalleryPage> particles_page();
std::unique_ptr<GalleryPage> signs_page();
std::unique_ptr<GalleryPage> skeleton_page();
std::unique_ptr<GalleryPage> views_page();
std::unique_ptr<GalleryPage> curves_page();
std::unique_ptr<GalleryPage> shaders_page();
std::unique_ptr<GalleryPage> text_page();
std::unique_ptr<GalleryPage> layout_page();
std::unique_ptr<GalleryPage> controls_page();
std::unique_ptr<GalleryPage> drawing_page();
std::unique_ptr<GalleryPage> input_page();
std::unique_ptr<GalleryPage> dragging_page();
