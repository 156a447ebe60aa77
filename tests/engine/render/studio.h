// A small world with a camera, whose pictures tests look at.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <ostream>

#include "render/renderer.h"
#include "render/windowless.h"
#include "scene/scene.h"
#include "scene/shapes.h"

// Devices round differently, so a colour equals another that is a shade away.
struct Seen {
    Colour colour;
    friend bool operator==(const Seen& seen, const char* wanted) {
        const Colour want = hex(wanted);
        const auto off = [](float a, float b) { return std::abs(a - b) > 2.5f / 255; };
        return !off(seen.colour.r, want.r) && !off(seen.colour.g, want.g) && !off(seen.colour.b, want.b) &&
               !off(seen.colour.a, want.a);
    }
    friend std::ostream& operator<<(std::ostream& to, const Seen& seen) { return to << seen.colour.to_hex(true); }
};

struct Studio {
    static constexpr int SIZE = 64;

    Studio() {
        view().set_size(SIZE, SIZE);
        view().surroundings.colour = {0, 0, 0, 1};
        view().samples = 0;
        scene.set_drawer(renderer.get());
        camera.lens = Camera::Lens::ORTHOGRAPHIC;
        camera.height = 4;  // one unit is 16 pixels
        camera.near_plane = 0.1f;
        camera.far_plane = 100;
        camera.set_position({0, 0, 10});
    }
    View& view() { return scene.root(); }
    MeshNode& put(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, const glm::vec3& at = glm::vec3(0)) {
        MeshNode& node = scene.root().make<MeshNode>(std::move(mesh), std::move(material));
        node.set_position(at);
        return node;
    }
    const Picture& shoot() {
        scene.frame(0);
        return picture = view().read();
    }
    // What stands at a point of the plane z = 0.
    Seen at(float x, float y) const {
        return {picture.colour(static_cast<int>(32 + x * 16), static_cast<int>(32 - y * 16))};
    }

    std::unique_ptr<WindowlessGl> gl = WindowlessGl::open(SIZE, SIZE);
    std::unique_ptr<Renderer> renderer = std::make_unique<Renderer>(Device::open_gl());
    Scene scene;
    Camera& camera = scene.root().make<Camera>();
    Picture picture;
};
