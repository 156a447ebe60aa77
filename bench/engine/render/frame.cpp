// A busy area, drawn to a device that draws nothing: what a frame costs before the graphics card has its turn.
#include <chrono>
#include <cmath>
#include <cstdio>

#include "allocations.h"
#include "core/random.h"
#include "render/renderer.h"
#include "scene/particles.h"
#include "scene/shapes.h"
#include "scene/skeleton.h"

namespace {

constexpr int BODIES = 60;
constexpr int BONES = 50;
constexpr int FRAMES = 600;

// A chain of bones, and a clip that turns each of them all the time.
std::shared_ptr<const Rig> chain() {
    std::vector<Rig::Bone> bones;
    // The parent is i / 2, so the bones branch: 49 hangs on 24, then 12, 6, 3, 1 and 0, the root.
    // A parent has a lower number than its children and so comes before them.
    for (int i = 0; i < BONES; ++i)
        bones.push_back({"bone " + std::to_string(i), i == 0 ? -1 : i / 2, {{0, 0.04f, 0}, {1, 0, 0, 0}}});
    return std::make_shared<const Rig>(std::move(bones));
}

// The tracks find their bones by name, so the names here must be those that chain() gives. The
// bone's number shifts its phase, so that the bones do not turn in step.
std::shared_ptr<const Clip> sway() {
    auto clip = std::make_shared<Clip>();
    clip->name = "sway";
    clip->length = 1;
    for (int bone = 0; bone < BONES; ++bone) {
        Clip::Track track{"bone " + std::to_string(bone), Clip::Track::TURN, false, {}, {}};
        // 31 keys, from 0 to 1 second. The sine has gone once around by the last, which therefore
        // equals the first but for rounding, and the loop shows no jump.
        for (int key = 0; key <= 30; ++key) {
            const float time = static_cast<float>(key) / 30;
            const glm::quat turn =
                glm::angleAxis(0.2f * std::sin(time * 6.2832f + static_cast<float>(bone)), glm::vec3(1, 0, 0));
            track.times.push_back(time);
            track.values.emplace_back(turn.x, turn.y, turn.z, turn.w);
        }
        clip->tracks.push_back(std::move(track));
    }
    return clip;
}

}  // namespace

int main() {
    Renderer renderer(Device::open_nothing());
    Scene scene;
    scene.set_drawer(&renderer);
    scene.root().set_size(1280, 720);
    Camera& camera = scene.root().make<Camera>();
    camera.set_position({0, 25, 30});
    camera.look_at({0, 0, 0});
    scene.root().make<DirectionalLight>();

    // A fixed seed, so that each run draws the same area and figures can be compared.
    Random random(1);
    std::vector<std::shared_ptr<PlainMaterial>> materials;
    for (int i = 0; i < 60; ++i) {
        materials.push_back(PlainMaterial::lit({static_cast<float>(random.real()), 0.5f, 0.5f, 1}));
        // Of the 60 materials 6 are blended and 15 have a texture of their own; numbers 0, 20 and
        // 40 are both.
        if (i % 10 == 0) materials.back()->blending = Blending::ALPHA;
        if (i % 4 == 0) materials.back()->texture = Texture::make(Picture(4, 4, {}));
    }
    std::vector<std::shared_ptr<Mesh>> meshes;
    // The third argument differs for each, so no two of the 40 meshes are made alike.
    for (int i = 0; i < 40; ++i) meshes.push_back(Shapes::sphere(0.5f, 1, 6 + i, 4));

    // 540 things of one mesh and some plain nodes, and 60 bodies with bones: 3,000 nodes, 600 of them seen.
    for (int i = 0; i < 540; ++i) {
        // Five nodes for each thing: itself, three plain ones and the mesh, 2,700 in all.
        Node3D& thing = scene.root().make<Node3D>();
        thing.set_position({random.real(-15, 15), 0, random.real(-15, 15)});
        for (int part = 0; part < 3; ++part) thing.make<Node3D>();
        thing.make<MeshNode>(random.pick(meshes), random.pick(materials));
    }
    // A copy of the first sphere's surface, given four bones and four weights for each vertex. The
    // weights must add up to 1, here 4 x 0.25; the four bones are all number 1, which costs as
    // much as four different ones would in the same arrays.
    Surface surface = meshes.front()->surfaces()[0];
    surface.bones.assign(surface.positions.size() * 4, 1);
    surface.weights.assign(surface.positions.size() * 4, 0.25f);
    const auto skinned = Mesh::make(surface);
    const auto rig = chain();
    // One matrix for each bone of the rig, all identity. Skin, rig, mesh and clips are shared by
    // the 60 bodies.
    const auto skin = std::make_shared<const Skin>(Skin{std::vector<glm::mat4>(BONES, glm::mat4(1))});
    const ClipLibrary clips = {sway()};
    for (int i = 0; i < BODIES; ++i) {
        Skeleton& body = scene.root().make<Skeleton>(rig);
        body.set_position({random.real(-15, 15), 0, random.real(-15, 15)});
        body.clips.add_library("", clips);
        body.clips.play("sway", {.loops = true});
        for (int part = 0; part < 2; ++part) body.make<Node3D>();
        body.hold("bone 49");
        // The mesh node takes its pose from its own body, so that bodies with the same mesh can
        // still be posed apart.
        body.make<MeshNode>(skinned, random.pick(materials)).pose = body.pose_of(skin);
    }
    // 50 sources with a count of 40 are up to 2,000 sparks. They use material 0, which is both
    // blended and textured.
    for (int i = 0; i < 50; ++i) {
        Particles& sparks = scene.root().make<Particles>(Shapes::quad({0.1f, 0.1f}), materials[0]);
        sparks.count = 40;
        sparks.spread = 1;
        sparks.speed = {1, 2};
        sparks.gravity = {0, -1, 0};
    }

    // One and a half seconds that are not measured: work done once, at first sight, falls in here,
    // and the clip of one second comes around.
    for (int i = 0; i < 90; ++i) scene.frame(1.0 / 60);
    // Set back after the warm-up, so that building the scene is not counted as a cost of its
    // frames.
    allocations = 0;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < FRAMES; ++i) scene.frame(1.0 / 60);
    const double ms = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    std::printf("%.3f ms a frame, %.2f allocations, %d calls for %d things\n", ms / FRAMES,
                static_cast<double>(allocations) / FRAMES, renderer.counts().draw_calls, renderer.counts().visuals);
}
