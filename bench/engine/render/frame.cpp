// A busy area, drawn to a device that draws nothing: what a frame costs before the graphics card has its turn.
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <new>

#include "core/random.h"
#include "render/renderer.h"
#include "scene/shapes.h"

namespace {

std::size_t allocations = 0;

constexpr int BODIES = 60;
constexpr int BONES = 50;
constexpr int FRAMES = 600;

// Stands for a skeleton: as many matrices as one has, each turned anew and carried by the one above.
class Puppet final : public Node3D, public BonePose {
public:
    Puppet() : _bones(BONES), _shown(BONES) { set_stepping(true); }
    const std::vector<glm::mat4>& bone_matrices() const override { return _shown; }

protected:
    void on_step(double seconds) override {
        _time += static_cast<float>(seconds);
        set_position({std::sin(_time) * 10, 0, std::cos(_time) * 10});
        for (std::size_t i = 0; i < BONES; ++i) {
            _bones[i] =
                placement({0, 0.04f, 0}, {std::sin(_time + static_cast<float>(i)) * 0.2f, 0, 0.1f}, glm::vec3(1));
            if (i > 0) _bones[i] = _bones[i / 2] * _bones[i];
            _shown[i] = _bones[i] * _rest;
        }
    }

private:
    std::vector<glm::mat4> _bones, _shown;
    glm::mat4 _rest = placement({0, -0.04f, 0}, glm::vec3(0), glm::vec3(1));
    float _time = 0;
};

}  // namespace

void* operator new(std::size_t size) {
    ++allocations;
    if (void* const memory = std::malloc(size)) return memory;
    std::abort();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

int main() {
    Renderer renderer(Device::open_nothing());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(1280, 720);
    Camera& camera = scene.root().make<Camera>();
    camera.set_position({0, 25, 30});
    camera.look_at({0, 0, 0});
    scene.root().make<DirectionalLight>();

    Random random(1);
    std::vector<std::shared_ptr<PlainMaterial>> materials;
    for (int i = 0; i < 60; ++i) {
        materials.push_back(PlainMaterial::lit({static_cast<float>(random.real()), 0.5f, 0.5f, 1}));
        if (i % 10 == 0) materials.back()->blending = Blending::ALPHA;
        if (i % 4 == 0) materials.back()->texture = Texture::make(Picture(4, 4, {}));
    }
    std::vector<std::shared_ptr<Mesh>> meshes;
    for (int i = 0; i < 40; ++i) meshes.push_back(Shapes::sphere(0.5f, 1, 6 + i, 4));

    // 540 things of one mesh and some plain nodes, and 60 bodies with bones: 3,000 nodes, 600 of them seen.
    for (int i = 0; i < 540; ++i) {
        Node3D& thing = scene.root().make<Node3D>();
        thing.set_position({random.real(-15, 15), 0, random.real(-15, 15)});
        for (int part = 0; part < 3; ++part) thing.make<Node3D>();
        thing.make<MeshNode>(random.pick(meshes), random.pick(materials));
    }
    Surface skin = meshes.front()->surfaces()[0];
    skin.bones.assign(skin.positions.size() * 4, 1);
    skin.weights.assign(skin.positions.size() * 4, 0.25f);
    const auto skinned = Mesh::make(skin);
    for (int i = 0; i < BODIES; ++i) {
        Puppet& body = scene.root().make<Puppet>();
        for (int part = 0; part < 3; ++part) body.make<Node3D>();
        body.make<MeshNode>(skinned, random.pick(materials)).pose = &body;
    }
    std::vector<MeshSwarm*> sparks;
    for (int i = 0; i < 50; ++i)
        sparks.push_back(&scene.root().make<MeshSwarm>(Shapes::quad({0.1f, 0.1f}), 40, materials[0]));

    const auto frame = [&](int number) {
        for (MeshSwarm* swarm : sparks)
            for (std::size_t i = 0; i < 40; ++i)
                swarm->place(i, {static_cast<float>(i) * 0.1f, static_cast<float>(number % 60) * 0.05f, 0}, 0.5f);
        scene.frame(1.0 / 60);
    };
    for (int i = 0; i < 30; ++i) frame(i);
    allocations = 0;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < FRAMES; ++i) frame(i);
    const double ms = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    std::printf("%.3f ms a frame, %.2f allocations, %d calls for %d things\n", ms / FRAMES,
                static_cast<double>(allocations) / FRAMES, renderer.counts().draw_calls, renderer.counts().visuals);
}
