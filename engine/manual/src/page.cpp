/*
 * Keeps the ordered table of gallery pages and the helpers with which pages furnish a scene in
 * space. A page's on_build() calls set_stage() for light, floor and camera, then put(), shade()
 * and explain() for what stands on it. The helpers add their nodes to the page. The surroundings
 * belong to the scene's root instead, which is why set_stage() clears them before it sets its own.
 */
#include "manual/page.h"

#include <cmath>

#include "scene/shapes.h"
#include "text/world_text.h"

const std::vector<GalleryEntry>& gallery_pages() {
    // Built at the first call and kept for the whole run, so the returned reference stays valid.
    static const std::vector<GalleryEntry> pages = {
        {"shapes", shapes_page, 0.1},     {"materials", materials_page, 0.1}, {"textures", textures_page, 0.1},
        {"blending", blending_page, 0.1}, {"swarm", swarm_page, 1},           {"particles", particles_page, 2.2},
        {"signs", signs_page, 0.6},       {"skeleton", skeleton_page, 1},     {"views", views_page, 0.5},
        {"curves", curves_page, 1.2},     {"shaders", shaders_page, 1.6},     {"text", text_page, 0.1},
        {"layout", layout_page, 0.1},     {"controls", controls_page, 0.3},   {"drawing", drawing_page, 0.1},
        {"input", input_page, 0.1},       {"dragging", dragging_page, 0.1},
    };
    return pages;
}

MeshNode& GalleryPage::put(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, const glm::vec3& at) {
    MeshNode& node = make<MeshNode>(std::move(mesh), std::move(material));
    node.set_position(at);
    return node;
}

void GalleryPage::explain(const std::string& words, const glm::vec3& at) {
    TextStyle style;
    style.size = 24;
    style.colour = hex("f2ead8");
    style.outline = 6;
    style.outline_colour = hex("2b2540").with_alpha(0.7f);
    SignLook look{.pixel = 0.0011f, .constant_size = true, .over_all = true, .priority = 100};
    WorldText& text = make<WorldText>(words, style, look);
    // The text must exist before it can be measured. Its height is turned into pixels of the look
    // and halved: 0.044 / 0.0011 = 40, so it moves down by 20 and its top edge meets the place.
    look.offset.y = -text.size().y / look.pixel / 2;  // hangs from the place
    text.set_look(look);
    text.set_position(at);
}

void GalleryPage::shade(const glm::vec3& at, float wide) {
    // The gradient is the same for all shadows and is made once; the material around it is new for
    // each call.
    static const auto soft = Texture::make(radial_gradient(32, 32, {{0.3f, {0, 0, 0, 0.45f}}, {1, {0, 0, 0, 0}}}));
    const auto dark = PlainMaterial::unlit({0, 0, 0, 1}, Blending::ALPHA);
    dark->texture = soft;
    dark->priority = -10;
    // Lifted a little, because a shadow in the very plane of the floor would flicker against it.
    put(Shapes::plane({wide, wide}), dark, at + glm::vec3(0, 0.01f, 0));
}

Camera& GalleryPage::set_stage(const glm::vec3& looks_at, float distance, float pitch, float yaw) {
    Surroundings& around = scene()->root().surroundings;
    around = {};
    around.colour = hex("2b2540");
    around.ambient = hex("c9c4ff");
    around.ambient_strength = 0.35f;
    // The haze has the background's colour, so the floor melts into it. Its bounds move with the
    // camera: a distance of 10 gives 16 and 36.
    around.haze = {around.colour, 1, distance + 6, distance + 26};

    DirectionalLight& sun = make<DirectionalLight>("sun");
    sun.colour = hex("fff0d8");
    sun.strength = 0.95f;
    sun.set_turn({-0.95f, 0.6f, 0});
    DirectionalLight& behind = make<DirectionalLight>("behind");
    behind.colour = hex("8fa8ff");
    behind.strength = 0.25f;
    behind.set_turn({-0.4f, -2.4f, 0});

    put(Shapes::plane({80, 80}), PlainMaterial::lit(hex("4a4266")), {0, 0, 0}).set_name("floor");

    Camera& camera = make<Camera>("camera");
    camera.fov = 0.7f;
    // A direction of length 1, so the camera ends up exactly the given distance away. Yaw 0 puts
    // it on the +z side; a pitch of 0.42 at distance 10 raises it by about 4.1.
    const glm::vec3 way(std::sin(yaw) * std::cos(pitch), std::sin(pitch), std::cos(yaw) * std::cos(pitch));
    camera.set_position(looks_at + way * distance);
    camera.look_at(looks_at);
    camera.make_current();
    return camera;
}
